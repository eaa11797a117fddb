#include "core/xml/xml_item.h"
#include "tests/gui/graphs/envelopes/envelope_fixture.h"

using EnvelopeGraph = EnvelopeTestT<GraphTest>;

TEST_F(EnvelopeGraph, APointIsDraggedAsFarAsItMay) {
    const ZEnvelope before = envelope;
    const struct {
        int flags;
        uint8_t keys;
        double x, y;
        const char* points;
    } cases[] = {
        {0, 0, 0.5, 0.8, "0,0 0.5,0.8 0.75,0.5 1,1"},
        {0, 0, 0.9, -2, "0,0 0.75,0 0.75,0.5 1,1"},
        {0, ZModifier::Shift, 0.5, 1, "0,0 0.26,0.51 0.75,0.5 1,1"},
        {Flag::FixedX, 0, 0.5, 0.8, "0,0 0.25,0.8 0.75,0.5 1,1"},
        {Flag::FixedY, 0, 0.5, 0.8, "0,0 0.5,0.5 0.75,0.5 1,1"},
        {Flag::Locked, 0, 0.5, 0.8, "0,0 0.25,0.5 0.75,0.5 1,1"},
    };
    for (const auto& [flags, keys, x, y, points] : cases) {
        envelope = before;
        envelope.points[1].flags |= flags;
        hand.modifiers = keys;
        hand.Drag(At(0.25, 0.5), At(x, y));
        EXPECT_EQ(Points(), points);
    }
}

TEST_F(EnvelopeGraph, DraggedBackEveryPointIsWhereItWas) {
    const std::string before = Points();
    const auto drag = [&](Spot from, Spot to, const std::string& there) {
        hand.Press(from);
        for (int i = 0; i < 3; ++i) hand.Move(to);
        EXPECT_EQ(Points(), there);
        hand.Move(from);
        hand.Release(from);
        EXPECT_EQ(Points(), before);
    };
    drag(At(0.75, 0.5), At(0.1, 0.5), "0,0 0.25,0.5 0.25,0.5 1,1");
    drag(At(0.1, 0.2), At(0.1, 0.9), "0,0.7 0.25,1 0.75,0.5 1,1");
    drag(At(0.4, 0.5), At(0.9, 0.5), before);
    envelope.SelectAll();
    drag(At(0.25, 0.5), At(0.25, 0.9), "0,0.4 0.25,0.9 0.75,0.9 1,1");
}

TEST_F(EnvelopeGraph, ARectangleSelectsWhatThenMovesAndIsDeletedTogether) {
    hand.Press(At(0.1, 0.9));
    hand.Move(At(0.8, 0.3));
    KeepPicture(*editor, "envelope_selecting");
    hand.Release(At(0.8, 0.3));
    EXPECT_EQ(envelope.CountSelected(), 2);
    EXPECT_LT(GetPixel(At(0.25, 0.5)).red, 5) << "It is green";

    hand.Drag(At(0.25, 0.5), At(0.3, 0.25));
    EXPECT_EQ(Points(), "0,0 0.3,0.25 0.8,0.25 1,1");
    hand.Wheel(At(0.8, 0.25), 2);
    EXPECT_DOUBLE_EQ(envelope.points[1].SmoothX2, 0.1);

    hand.Click(At(0.1, 0.9));
    EXPECT_EQ(envelope.CountSelected(), 0);
    hand.modifiers = ZModifier::Control;
    EXPECT_TRUE(hand.KeyDown(*editor, 'A'));
    hand.modifiers = 0;
    EXPECT_TRUE(hand.KeyUp(*editor, 'A')) << "Whichever key is let go first";
    EXPECT_FALSE(hand.Key(*editor, 'A'));
    changes.Take();
    EXPECT_TRUE(hand.Key(*editor, ZKey::Delete));
    EXPECT_EQ(Points(), "0,0 1,1");
    EXPECT_EQ(changes.Take(), 1);
}

TEST_F(EnvelopeGraph, TheCursorTellsWhatADragWouldTake) {
    EXPECT_EQ(GetCursor(At(0.25, 0.5, 3)), ZStdCursor::Move);
    EXPECT_EQ(GetCursor(At(0.25, 0.5, 7)), ZStdCursor::ArrowLR);
    EXPECT_EQ(GetCursor(At(0.5, 0.5)), ZStdCursor::Link);
    EXPECT_EQ(GetCursor(At(0.4, 0.5)), ZStdCursor::ArrowUD);
    EXPECT_EQ(GetCursor(At(0.4, 0.8)), ZStdCursor::Arrow);
    envelope.DrawingMode = true;
    EXPECT_EQ(GetCursor(At(0.25, 0.5)), ZStdCursor::Pen);
}

TEST_F(EnvelopeGraph, ASegmentIsDraggedByItsLine) {
    hand.Drag(At(0.4, 0.5), At(0.45, 0.7));
    EXPECT_EQ(Points(), "0,0 0.25,0.7 0.75,0.7 1,1");
}

TEST_F(EnvelopeGraph, ACurvatureFollowsItsHandleAndADoubleClickResetsIt) {
    hand.Drag(At(0.125, 0.25), At(0.125, 0.25, 0, -40));
    EXPECT_NEAR(envelope.points[0].c, -0.2, 1e-9);
    const double raised = envelope.GetValue(0.125);
    EXPECT_GT(raised, 0.26);
    hand.DoubleClick(At(0.125, raised));
    EXPECT_EQ(envelope.points[0].c, 0);

    envelope.points[0].Type = envelope.points[1].Type = ZControlPointType::Free1;
    hand.Drag(At(0.125, 0.25), At(0.2, 0.9));
    EXPECT_NEAR(envelope.points[0].cx, 0.6, 1e-9);
    EXPECT_EQ(envelope.points[0].c, 1);

    hand.Drag(At(0.5, 0.5), At(0.375, 0.9));
    EXPECT_NEAR(envelope.points[1].cx, -0.5, 1e-9);
    EXPECT_EQ(envelope.points[1].c, 0) << "A flat segment has no height to divide";
}

TEST_F(EnvelopeGraph, SmoothingIsDraggedOnEitherSide) {
    ZEnvelope::Point& point = envelope.points[1];
    hand.Drag(At(0.25, 0.5, 7), At(0.35, 0.5));
    EXPECT_NEAR(point.SmoothX1, 0.8, 1e-9);
    EXPECT_NEAR(point.SmoothX2, 0.8, 1e-9);

    point.flags &= ~Flag::LockSides;
    hand.Press(At(0.2, 0.5));
    hand.Move(At(0.225, 0.5));
    KeepPicture(*editor, "envelope_smoothing");
    hand.Release(At(0.225, 0.5));
    EXPECT_NEAR(point.SmoothX1, 0.2, 1e-9);
    EXPECT_NEAR(point.SmoothX2, 0.8, 1e-9);

    hand.DoubleClick(At(0.3, 0.5));
    EXPECT_EQ(point.SmoothX1 + point.SmoothX2, 0);
}

TEST_F(EnvelopeGraph, ADoubleClickInsertsOrDeletesWithinTheLimits) {
    envelope.points[1].Type = ZControlPointType::Stairs;
    graph.minimumPointCount = 4;
    graph.maximumPointCount = 5;
    hand.DoubleClick(At(0.4, 0.9));
    hand.DoubleClick(At(0.6, 0.9));
    EXPECT_EQ(Points(), "0,0 0.25,0.5 0.403,0.9 0.75,0.5 1,1");
    EXPECT_EQ(envelope.points[2].Type, ZControlPointType::Stairs);

    hand.DoubleClick(At(0, 0));
    hand.DoubleClick(At(0.25, 0.5));
    hand.DoubleClick(At(0.75, 0.5));
    EXPECT_EQ(Points(), "0,0 0.403,0.9 0.75,0.5 1,1");
}

TEST_F(EnvelopeGraph, ADoubleClickWithAltOnlyZooms) {
    hand.modifiers = ZModifier::Alt;
    for (const Hand::Button button : {Hand::Right, Hand::Left}) hand.DoubleClick(At(0.25, 0.5), button);
    EXPECT_EQ(Points(), "0,0 0.25,0.5 0.75,0.5 1,1");
    EXPECT_EQ(changes.Take(), 0);
}

TEST_F(EnvelopeGraph, ADragEndsWhenItsPointIsGone) {
    hand.Press(At(0.25, 0.5));
    hand.Move(At(-0.1, 0.5));
    hand.Move(At(-0.1, 0.6));
    hand.Release(At(-0.1, 0.6));
    for (int i = 1; i < envelope.points.Count(); ++i)
        EXPECT_LT(envelope.points[i - 1].x, envelope.points[i].x);

    hand.Press(At(0.75, 0.5));
    LoadTwoPoints(envelope);
    Photograph(*editor);
    hand.Move(At(0.5, 0.5));
    hand.Move(At(0.6, 0.5));
    EXPECT_EQ(Points(), "0,0.1 1,0.9");
}

TEST_F(EnvelopeGraph, PointsSnapToTheGrid) {
    editor->xAxis.renderer = editor->yAxis.renderer =
        std::make_shared<ZAxisRendererVolumedBValues>(0, 20, 10);
    Photograph(*editor);
    envelope.SnapToGridX = envelope.SnapToGridY = true;
    hand.Drag(At(0.25, 0.5), At(0.36, 0.85));
    EXPECT_EQ(Points(), "0,0 0.375,0.875 0.75,0.5 1,1");

    hand.Drag(At(0.49, 0.1), At(0.51, 0.24), Hand::Middle);
    EXPECT_EQ(Points(), "0,0 0.375,0.875 0.5,0.25 0.75,0.5 1,1");
}

TEST_F(EnvelopeGraph, AFreehandLineReplacesWhatItPassesAndKeepsOnlyItsCorners) {
    for (const auto& [leftwards, points] :
         {std::pair{false, "0,0 0.1,0.2 0.3,0.7 0.74,0.7 0.75,0.7 0.9,0.7 1,1"},
          {true, "0,0 0.1,0.2 0.3,0.7 0.75,0.7 0.76,0.7 0.9,0.7 1,1"}}) {
        const ZEnvelope before = envelope;
        envelope.points[2].flags |= Flag::Locked;
        const auto at = [&](int step) {
            const int way = leftwards ? 40 - step : step;
            return At(0.1 + way * 0.02, std::min(0.2 + way * 0.05, 0.7));
        };
        hand.modifiers = ZModifier::Control;
        hand.Press(at(0));
        for (int step = 1; step <= 40; ++step) hand.Move(at(step));
        hand.Release(at(40));
        EXPECT_EQ(Points(), points);
        envelope = before;
    }
}

TEST_F(EnvelopeGraph, TheEraserTakesFreePointsWhateverTheirHeight) {
    envelope.points[2].flags |= Flag::Locked;
    hand.modifiers = ZModifier::Control;
    hand.Drag(At(0, 0.9), At(1, 0.9), Hand::Right);
    EXPECT_EQ(Points(), "0,0 0.75,0.5 1,1");
    EXPECT_EQ(changes.Take(), 1);
}

TEST_F(EnvelopeGraph, ChangesCanWaitForTheRelease) {
    graph.notifyAtOnce = false;
    hand.Press(At(0.25, 0.5));
    hand.Move(At(0.3, 0.5));
    hand.Move(At(0.4, 0.5));
    EXPECT_EQ(changes.Take(), 0);
    hand.Release(At(0.4, 0.5));
    EXPECT_EQ(changes.Take(), 1);
}

TEST_F(EnvelopeGraph, AWindowsStateHoldsNoPoints) {
    ZXMLItem state;
    editor->SaveState(state);
    LoadTwoPoints(envelope);
    editor->LoadState(state);
    EXPECT_EQ(Points(), "0,0.1 1,0.9");
}

TEST_F(EnvelopeGraph, SwitchedOffItShowsOnlyTheCurve) {
    envelope.points[1].flags |= Flag::Locked;
    EXPECT_LT(GetPixel(At(0.25, 0.5)).green, 5) << "It is red";
    graph.enabled = false;
    EXPECT_GT(GetPixel(At(0.25, 0.5)).green, 100);
}
