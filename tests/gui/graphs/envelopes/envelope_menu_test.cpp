#include "gui/controls/values/selector.h"
#include "gui/controls/widgets/button.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/graphs/steps/step_sequencer_editor.h"
#include "tests/gui/graphs/envelopes/envelope_fixture.h"

namespace {

struct EnvelopeMenu : EnvelopeTestT<GraphTest> {
    // Opens the menu for the answer. If the answer does not end it, "Ok" does.
    void InMenuAt(Spot spot, const Answer& answer) {
        WhenDialogOpens([&](ZControl& menu) {
            EXPECT_EQ(lock.depth, 0);
            answer(menu);
            if (!menu.modalResult) Click(menu, "okbutton");
        });
        hand.Click(spot, Hand::Right);
    }
    void Click(ZControl& root, const char* id) { hand.Click(GetControl(root, id)); }
    Spot Nowhere() const { return At(0.5, 0.9); }
};
using EnvelopeMenuOnScreen = EnvelopeTestT<GraphWindowTest>;

}  // namespace

TEST_F(EnvelopeMenu, ItIsAboutWhatLiesUnderTheMouse) {
    const auto expect = [&](Spot spot, const char* title, bool canInsert, bool canDistribute) {
        InMenuAt(spot, [&](ZControl& menu) {
            EXPECT_EQ(menu.caption, title);
            EXPECT_EQ(FindControl(menu, "Insert") != nullptr, canInsert) << title;
            EXPECT_EQ(FindControl(menu, "Distribute") != nullptr, canDistribute) << title;
        });
    };
    expect(Nowhere(), "Properties of all points", true, true);
    expect(At(0.25, 0.5), "Point properties", false, false);
    expect(At(0.5, 0.5), "Point properties", true, false);
    expect(At(0.4, 0.5), "Properties of 2 points", true, false);
    for (const int i : {0, 1, 3}) envelope.points[i].flags |= Flag::Selected;
    expect(At(0.25, 0.5), "Properties of 3 points", false, true);
}

TEST_F(EnvelopeMenu, ItsHelpTellsTheTypesOfSegmentAndOfSmoothingApart) {
    InMenuAt(Nowhere(), [&](ZControl& menu) {
        const auto says = [&](const char* id, const char* text) {
            return GetControl(menu, id).help.FindNoCase(text) >= 0;
        };
        EXPECT_TRUE(says("Value", "<name>Mode 3</name>: Very slow, very high curvature freedom."));
        EXPECT_TRUE(says("Value", "<name>Pulses</name>: Pulses, curvature controls number of pulses."));
        EXPECT_TRUE(says("FasterSmoothness", "<name>Mode 2</name>: Faster, but can give"));
    });
}

TEST_F(EnvelopeMenu, ItsSwitchesAndButtonsChangeTheListedPoints) {
    for (ZEnvelope::Point& point : envelope.points)
        point.cx = point.c = point.SmoothX1 = point.SmoothX2 = 0.1;
    InMenuAt(At(0.25, 0.5), [&](ZControl& menu) {
        for (const char* id : {"DrawingMode", "SnaptogridX", "SnaptogridY"}) Click(menu, id);
        EXPECT_EQ(changes.Take(), 0);
        for (const char* id : {"Locked", "LockSides", "Proportional", "FasterSmoothness"}) Click(menu, id);
        for (const char* panel : {"Curvature", "Smoothing"}) Click(GetControl(menu, panel), "Clear");
        auto& types = GetControl<ZSelector>(menu, "Value");
        hand.Click({types, types.GetItemRect(7).left + 5, 10});
        EXPECT_EQ(changes.Take(), 7);
    });
    EXPECT_TRUE(envelope.DrawingMode && envelope.SnapToGridX && envelope.SnapToGridY);
    const ZEnvelope::Point& point = envelope.points[1];
    EXPECT_EQ(point.flags, Flag::Locked);
    EXPECT_EQ(point.Type, ZControlPointType::Pulses);
    EXPECT_EQ(point.SmoothingType, ZControlPointSmoothingType::Mode2);
    EXPECT_EQ(point.cx + point.c + point.SmoothX1 + point.SmoothX2, 0);
    EXPECT_EQ(envelope.points[2].c, 0.1);
}

TEST_F(EnvelopeMenu, ItInsertsAtTheMouseAndClearsAllThatIsNotFixed) {
    InMenuAt(Nowhere(), [&](ZControl& menu) { Click(menu, "Insert"); });
    EXPECT_EQ(Points(), "0,0 0.25,0.5 0.5,0.9 0.75,0.5 1,1");
    envelope.points[1].flags |= Flag::Locked;
    InMenuAt(At(0.1, 0.9), [&](ZControl& menu) { Click(menu, "Clear"); });
    EXPECT_EQ(Points(), "0,0 1,1");
}

TEST_F(EnvelopeMenu, ItKeepsItsPointsWhenDistributingPassesOthers) {
    envelope.points[2] = {.x = 0.3, .y = 0.2};
    for (const int i : {0, 1, 3}) envelope.points[i].flags |= Flag::Selected;
    InMenuAt(Nowhere(), [&](ZControl& menu) {
        Click(menu, "Distribute");
        EXPECT_EQ(Points(), "0,0 0.3,0.2 0.5,0.5 1,1");
        Click(menu, "Randomize");
    });
    EXPECT_EQ(envelope.points[1].y, 0.2);
    EXPECT_NEAR(envelope.points[2].y, 0.5, 0.1);
    EXPECT_NE(envelope.points[2].y, 0.5);
}

TEST_F(EnvelopeMenu, ItLeavesAloneWhatAStateHasBroughtMeanwhile) {
    InMenuAt(At(0.25, 0.5), [&](ZControl& menu) {
        LoadTwoPoints(envelope);
        Click(menu, "Randomize");
        Click(menu, "Clear");
    });
    EXPECT_EQ(Points(), "0,0.1 1,0.9");
}

TEST_F(EnvelopeMenu, TheEditorMayEndWhileItIsOpen) {
    InMenuAt(Nowhere(), [&](ZControl& menu) {
        delete editor;
        Click(menu, "Randomize");
        Click(menu, "Insert");
    });
    EXPECT_EQ(Points(), "0,0 0.25,0.5 0.75,0.5 1,1");
}

TEST_F(EnvelopeMenu, TheStepSequencerMakesStairs) {
    graph.baseValue = 0.5;
    const auto runSequencer = [&](const Answer& answer) {
        InMenuAt(Nowhere(), [&](ZControl& menu) {
            WhenDialogOpens(answer);
            Click(menu, "StepSequencer");
        });
    };
    runSequencer([&](ZControl& dialog) { Click(dialog, "cancelbutton"); });
    EXPECT_EQ(envelope.points.Count(), 4);

    runSequencer([&](ZControl& dialog) {
        auto& bars = GetControl<ZGraphEditor>(dialog);
        hand.Click({bars, bars.GetGraphArea().left + 1, bars.GetGraphArea().top});
        Click(dialog, "okbutton");
    });
    EXPECT_EQ(Points(), "0,1 0.125,0.5 0.25,0.5 0.375,0.5 0.5,0.5 0.625,0.5 0.75,0.5 0.875,0.5");
    EXPECT_EQ(envelope.points[7].Type, ZControlPointType::Stairs);
    EXPECT_EQ(graph.steps->values[0], 1);
}

TEST_F(EnvelopeMenuOnScreen, ItFitsOnTheScreenAndEndsByAPressElsewhere) {
    WhenDialogOpens([&](ZControl& menu) {
        KeepPicture(PhotographScreen(), "envelope_menu");
        const ZRect place = ZRect::At(menu.ToScreen({}), menu.GetSize());
        EXPECT_EQ(ZRect().Intersect(place, menu.GetWindowWorkArea()), place);
        Inject(GetControl(menu, "Locked"), "click 1");
        Inject("mousemove 0 0 click 1");
    });
    Inject(At(0.5, 0.9), "click 3");
    EXPECT_TRUE(envelope.points[1].Has(Flag::Locked));
}
