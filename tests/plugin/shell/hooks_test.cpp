#include "tests/plugin/shell_fixture.h"
#include "tests/support/urgency.h"

namespace {

TEST(Shell, LetsASubclassTouchBothWaysOfTheAudio) {
    struct Shell : ZAudioEffectPluginToAudioPluginAdapter {
        Shell() : ZAudioEffectPluginToAudioPluginAdapter(ShellFixture::product) {}
        void StoreProduct(const ZStoreContext&) override {}
        void AfterProcess(float* const* outputs, int count) override { outputs[0][count - 1] += 10; }
        void OnPassThroughChannel(float* samples, int count) override { samples[count - 1] += 100; }
    } shell;
    shell.SetChannelCounts(2, 2);
    const struct {
        ZChannelMode mode;
        float left, right;
    } cases[] = {
        {ZChannelMode::LeftAndRight, 11, 2}, {ZChannelMode::Left, 11, 102}, {ZChannelMode::Right, 101, 12}};
    for (const auto& row : cases) {
        shell.SetChannelMode(row.mode);
        shell.InitProcessing();
        float left[] = {1, 1}, right[] = {2, 2};
        float* channels[2 * ZPorts::PlacesPerBus] = {left, right};
        shell.ProcessAudio(channels, channels, 2, true);
        EXPECT_EQ(left[1], row.left);
        EXPECT_EQ(right[1], row.right);
    }
}

TEST(Shell, NoOtherProgramComesBetweenABlockAndItsLock) {
    EXPECT_NE(InheritsPriority(*ShellFixture().effect.lock), false);
}

TEST(Shell, NamesAParameterWithItsSection) {
    ShellFixture fixture;
    EXPECT_EQ(fixture.shell.GetParameterName(fixture.Find("Gain")), "Gain");
    EXPECT_EQ(fixture.shell.GetParameterName(fixture.Find("Mode (Character)")), "Character Mode (Character)");
    EXPECT_EQ(fixture.shell.GetParameterName(-1), "");
}

}  // namespace
