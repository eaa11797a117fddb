#pragma once

#include "values/enums.h"

// What the editor calls the channel modes, in their order. A state has other names for them.
struct ZChannelModeText {
    const char* shortName;
    const char* title;
    const char* description;  // may contain markup
};

inline constexpr std::array<ZChannelModeText, ZEnum<ZChannelMode>::Count> ZChannelModeTexts = {{
    {"L+R", "Left + Right", "Default setting for stereo (or mono) processing."},
    {"L", "Left", "Processes the left channel only."},
    {"R", "Right", "Processes the right channel only."},
    {"M", "Mid", "Processes mono content."},
    {"S", "Side", "Processes stereo content."},
    {"M+S", "Mid + Side", "Processes mono & stereo contents separately."},
    {"L+R-", "Left + Right (neg)", "Processes both channels, but inverts the right one."},
    {"7.1", "Surround", "Surround processing of up to 8 channels."},
}};
