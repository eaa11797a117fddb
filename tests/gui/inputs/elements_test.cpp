#include "gui/inputs/elements.h"

#include "gui/controls/values/control_value.h"
#include "gui/inputs/tab_set.h"
#include "tests/gui/controls/values/stage.h"

namespace {

using InputElementsTest = ControlTest;

const char* const EveryElement = R"(
    <window>
      <tracker id="Tracker"/>
      <tracker id="Interval tracker">
        <value type="percents" min="0" max="1" value="0.25"/><maxvalue type="percents" min="0" max="1" value="0.5"/>
      </tracker>
      <rotator id="Knob"><value type="int" min="3" max="3"/></rotator>
      <switcher id="Switcher"><value type="unknown"/></switcher>
      <edit id="Edit" text="one line"/>
      <multilineedit id="Edit" text="two&#10;lines"/>
      <comboedit id="Combo-edit"/>
      <tabset id="Tab-set"><items><item text="A" size="-7"/><item text="B"/></items></tabset>
      <tabset id="Tab-set" fitallbuttons="1"/>
      <splitter id="Splitter" columns="3" rows="-1"/>
      <progressbar id="Progress-bar"/>
      <vector2deditor id="Vector editor"/>
    </window>)";

TEST_F(InputElementsTest, MarkupMakesThemAndEachDescribesItself) {
    ZRegisterInputElements();
    Stage stage;
    auto& all = stage.Place<ZControl>({400, 300});
    all.LoadFromXml(Markup(EveryElement));
    ASSERT_EQ(all.children.Count(), 12);
    for (ZControl* control : all.children) {
        ZXMLItem usage;
        control->DescribeUsage(usage);
        EXPECT_EQ(usage.GetAttribute("controlname"), control->GetId());
    }
    EXPECT_EQ(GetControl<ZControlValue>(all, "Interval tracker").GetContent().GetText(), "25.0% .. 50.0%");
    EXPECT_EQ(GetControl<ZTabSet>(all).GetItemCount(), 2);
}

TEST_F(InputElementsTest, SqueezedOrEmptyTheyTakeEveryInput) {
    ZRegisterInputElements();
    Stage stage;
    auto& all = stage.Place<ZControl>({400, 300});
    all.LoadFromXml(Markup(EveryElement));
    const uint8_t keys[] = {ZKey::Left, ZKey::Right,    ZKey::Up,     ZKey::Down,      ZKey::Home,
                            ZKey::End,  ZKey::PageDown, ZKey::Delete, ZKey::Backspace, ZKey::Enter};
    for (ZControl* control : all.children) {
        for (const int size : {0, 1, 9}) {
            stage.Resize(*control, {size, size});
            const auto send = [&](ZSystemEvent::Type type, uint8_t key = 0) {
                control->OnEvent({.type = type,
                                  .x = control->originX,
                                  .y = control->originY,
                                  .keyCode = key,
                                  .character = 'x',
                                  .wheelDelta = 120});
                if (ZControl* menu = FindShownWindow(); menu != &stage) menu->Close();
            };
            for (uint32_t type = ZSystemEvent::LeftDown; type <= ZSystemEvent::Character; ++type)
                send(static_cast<ZSystemEvent::Type>(type));
            for (const uint8_t key : keys) send(ZSystemEvent::KeyDown, key);
            Photograph(stage);
        }
    }
    ZValue& limit = *GetControl<ZControlValue>(all, "Interval tracker").GetValue();
    EXPECT_TRUE(std::isfinite(limit.GetNormalized()));
}

}  // namespace
