#include "tests/gui/style/test_skin.h"

namespace {

// Adds its colour to what lies behind it.
struct Patch : ZControl {
    Patch(ZControl* parentControl, int left, int patchWidth, ZColor added,
          ZControlType type = ZControlType::NoBackground)
        : ZControl(parentControl), color(added) {
        controlType = type;
        x = left;
        width = patchWidth;
        height = 1;
    }
    void Draw(ZDrawer& drawer) override {
        ++paints;
        drawer.FillRectangle({0, 0, 99, 99}, color, ZColorOp::Add);
    }

    ZColor color;
    int paints = 0;
};

class RendererTest : public StyleTest {
protected:
    void SetUp() override {
        StyleTest::SetUp();
        root = std::make_unique<Patch>(nullptr, 0, 8, ZColor(255, 0, 0));
        group = &root->Add<Patch>(2, 5, ZColor(255, 255, 255), ZControlType::Empty);
        leaf = &group->Add<Patch>(1, 3, ZColor(0, 255, 0));
        root->shown = true;
        root->PlaceRecursive();
        root->MarkAllDirty();
    }
    // What reaches the window.
    std::string Paint() {
        root->PreparePaint();
        return Spell(Drawn(8, 1, [&](ZDrawer& drawer, const ZRect&) { root->PaintTree(drawer); }));
    }

    std::unique_ptr<Patch> root;
    Patch* group = nullptr;
    Patch* leaf = nullptr;
};

TEST_F(RendererTest, AControlIsPaintedOverItsAncestorAndOnlyWhereItIsInvalid) {
    EXPECT_EQ(Paint(), "rrryyyrr");
    EXPECT_EQ(Paint(), "........");
    leaf->color = ZColor(0, 0, 255);
    leaf->InvalidateRect({1, 0, 2, 0});
    EXPECT_EQ(Paint(), "....mm..");
    EXPECT_EQ(root->paints, 1);
    EXPECT_EQ(group->paints, 0);

    root->color = ZColor(0, 255, 0);
    root->InvalidateRect({2, 0, 3, 0});
    EXPECT_EQ(Paint(), "..gc....");
}

TEST_F(RendererTest, AnEmptyControlPassesItsAreaOn) {
    Paint();
    ZRenderer& renderer = GetStyle().GetRenderer();
    EXPECT_TRUE(renderer.Invalidate(*group, {0, 0, 20, 0}));
    EXPECT_EQ(root->pendingRect, (ZRect{2, 0, 7, 0}));
    EXPECT_FALSE(renderer.Invalidate(*group, {1, 0, 2, 0}));
    EXPECT_EQ(Paint(), "..ryyyrr");
}

TEST_F(RendererTest, ADrawerAnswersForItsControlAndState) {
    leaf->font = ZStdFont::Large2;
    const ZControlDrawerGuard drawer(*leaf);
    EXPECT_EQ(drawer->GetFont(-1), GetStyle().GetFont(ZStdFont::Large2));
    EXPECT_EQ(drawer->GetOpacity(), GetStyle().GetMetric(ZStdMetric::AlphaEnabled));
    drawer->SetState(0);
    EXPECT_EQ(drawer->GetOpacity(), GetStyle().GetMetric(ZStdMetric::AlphaDisabled));
    EXPECT_LT(drawer->GetStateColor(ZStdColor::Text).alpha, 255);
}

}  // namespace
