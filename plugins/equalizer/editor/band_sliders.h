#pragma once

#include "gui/inputs/values/tracker.h"
#include "plugins/equalizer/editor/edited_bands.h"

// The numbers of a band that have a slider, in the table as in the band's window.
enum class ZBandSlider { Frequency, Q, Gain, HarmonicsDepth, HarmonicsMaxCount, HarmonicsSemitones };

// Makes a child that edits the band. Its default is what a new equalizer has.
ZTracker& ZAddBandSlider(ZControl& parent, const ZString& id, ZBandSlider kind, ZEditedBands& bands,
                         int index);

// "0.71"
ZString ZFormatQ(double bandwidth);
