#include "editor/modulators/pages/modulator_page.h"

namespace {

class RandomPage final : public ZModulatorPage {
public:
    RandomPage(ZControl* parentControl, ZLFO& modulator)
        : ZModulatorPage(parentControl, "Random", modulator,
                         "<name>Random panel</name> configures the random mode, in which the modulator "
                         "wanders from one random value to the next. The values depend on the position in "
                         "the song, so the song sounds the same every time you play it.") {
        ZLFORandomizer& randomizer = lfo.randomizer;
        rows.AddSlider("Speed", "Speed", randomizer.speed,
                       "<name>Speed</name> defines speed of the random changes proportional to the current "
                       "tempo. With 0% a new value comes with each beat. Each 100% more doubles the speed, "
                       "each 100% less halves it.");
        rows.AddSlider("Smoothness", "Smoothness", randomizer.smoothness,
                       "<name>Smoothness</name> defines amount of smoothing of the randomizer curve in order "
                       "to minimize abrupt edges.");
        AddModulation(randomizer, "randomizer");
        AddProjection(randomizer, "randomizer");
    }
};

}  // namespace

ZModulatorPage& ZAddRandomPage(ZLayout& pages, ZLFO& lfo) {
    return pages.Add<RandomPage>(lfo);
}
