#include "editor/modulators/pages/modulator_page.h"
#include "editor/panel/record_values.h"
#include "gui/controls/widgets/check_box.h"
#include "gui/inputs/values/switcher.h"
#include "values/value_enum.h"

namespace {

class FollowerPage final : public ZModulatorPage {
public:
    FollowerPage(ZControl* parentControl, ZLFO& modulator)
        : ZModulatorPage(parentControl, "Follower", modulator,
                         "<name>Follower panel</name> configures the follower mode, in which the modulator "
                         "follows the level of the input signal: the louder the input, the higher the "
                         "modulation.<p><example>For example, let it control the level of a generator, and "
                         "you hear the generator only while the input plays.</example>") {
        AddLevels();
        if (lfo.HasSideChain()) AddSideChain();
        AddAdvanced();
        AddProjection(follower, "follower");
        AddBandPass();
    }

private:
    void AddLevels();
    void AddSideChain();
    void AddAdvanced();
    void AddBandPass();

    ZLFOFollower& follower = lfo.follower;
};

void FollowerPage::AddLevels() {
    rows.AddSlider("Attack", "Attack", follower.attack,
                   "<name>Attack</name> defines envelope follower attack time, thus how quickly the envelope "
                   "can increase its value.");
    rows.AddSlider("Release", "Release", follower.release,
                   "<name>Release</name> defines envelope follower release time, thus how quickly the "
                   "envelope can decrease its value.");
    rows.AddSlider(
        "LevelMin", "Level min", follower.levelMin,
        "<name>Level min</name> defines the input level at which the modulation has its minimum. Anything "
        "quieter makes no difference, so raise it to keep background noise from moving the parameters.");
    rows.AddSlider("LevelMax", "Level max", follower.levelMax,
                   "<name>Level max</name> defines the input level at which the modulation reaches its "
                   "maximum. Lower it to the peaks of your material to use the whole range. It always counts "
                   "as at least 1dB above <reference>Level min</reference>.");
    AddModulation(follower, "follower");
}

void FollowerPage::AddSideChain() {
    auto& box = rows.AddLayout<ZLayoutTop>().Add<ZCheckBox>("SideChain", ZTranslate("Use side-chain"),
                                                            &lfo.sideChain);
    box.SetHelp(
        ZTranslate("<name>Use side-chain</name> makes any detection in follower or envelope modes use "
                   "side-chain instead of regular input."));
}

void FollowerPage::AddAdvanced() {
    ZRowsPanel& panel = AddPanel("Advanced", "Advanced",
                                 "<name>Advanced panel</name> configures how the input level is measured.");
    auto scale = std::make_unique<ZValueEnum<ZLFOFollowerMode>>(&follower.mode);
    scale->defaultIndex = static_cast<int>(ZLFOFollowerMode::Logarithmic);
    panel.AddRow<ZSwitcher>(
        "Mode", "Mode", std::move(scale),
        "<name>Mode</name> defines how the level is turned into the modulation."
        "<p><value>Linear</value> follows the amplitude, so mostly the loud parts move the parameters."
        "<p><value>Squared</value> gives more room to the quiet parts."
        "<p><value>Logarithmic</value> follows the decibels, which is closest to how we hear.");

    const ZString maximizeHelp = ZTranslate(
        "<name>Maximize</name> makes the follower work like a gate: any input above the threshold, which is "
        "the slider next to it, counts as one fixed level, and anything below as silence. The modulation "
        "then depends on whether something plays rather than on how loud it is, and "
        "<reference>Attack</reference> and <reference>Release</reference> shape its edges.");
    auto& maximize = panel.grid.Add<ZCheckBox>("Maximize", ZTranslate("Maximize"), &follower.maximize);
    maximize.layoutRatioX = 0;
    maximize.SetHelp(maximizeHelp);
    auto threshold =
        std::make_unique<ZValueScaleSqr>(std::make_unique<ZRecordNumber<double>>(follower.threshold));
    panel.grid.Add<ZTracker>("Threshold", std::move(threshold)).SetHelp(maximizeHelp);
}

void FollowerPage::AddBandPass() {
    ZRowsPanel& panel = AddPanel("BandPass", "Bandpass",
                                 "<name>Bandpass panel</name> limits the frequencies that the follower "
                                 "listens to. The sound itself is not filtered.");
    panel.AddSlider("Minimum", "Minimum", follower.bandPassMin,
                    "<name>Minimum</name> defines the lowest frequency that the follower listens to. Raise "
                    "it to follow the cymbals of a drum track rather than its bass drum, for example.");
    panel.AddSlider("Maximum", "Maximum", follower.bandPassMax,
                    "<name>Maximum</name> defines the highest frequency that the follower listens to. With "
                    "both limits at their ends the filters are off and take no CPU.");
    panel.AddSlider("Q", "Q", follower.bandPassQ,
                    "<name>Q</name> defines resonance of both filters. Low values make the limits gentle, "
                    "high values make the follower most sensitive right at them.");
}

}  // namespace

ZModulatorPage& ZAddFollowerPage(ZLayout& pages, ZLFO& lfo) {
    return pages.Add<FollowerPage>(lfo);
}
