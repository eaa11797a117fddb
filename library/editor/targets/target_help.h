#pragma once

// The help of the controls that the targets of multiparameters, modulators and MIDI controllers share.
namespace ZTargetHelp {

inline constexpr const char* Parameter =
    "<name>Parameter</name> defines target parameter being controlled. The set contains all automatable "
    "parameters.";
inline constexpr const char* Value =
    "<name>Value</name> defines the center or the beginning of the modulation, depending on <reference>Range "
    "mode</reference>.";
inline constexpr const char* Depth =
    "<name>Depth</name> defines modulation range, size of the interval from which the values are used. "
    "Higher depth causes higher modulation and more audible effect.";
inline constexpr const char* RangeMode =
    "<name>Range mode</name> defines from which range the values are taken. "
    "<p><value>Up and down</value> mode keeps the value in the center and compresses the interval when it "
    "does not fit: value 10% and depth 100% give 0% to 20%."
    "<p><value>Full range</value> mode never compresses the interval and moves it instead: value 10% and "
    "depth 50% give 0% to 50%, value 50% gives 25% to 75%."
    "<p><value>Up only</value> mode goes from the value upwards: value 10% and depth 50% give 10% to 60%."
    "<p><value>Down only</value> mode goes from the value downwards: value 60% and depth 50% give 60% to 10%."
    "<p><value>Interval</value> mode goes from the value to the maximal value.";
inline constexpr const char* Invert =
    "<name>Invert</name> checkbox inverts the modulation, so minimum becomes maximum etc.";

}  // namespace ZTargetHelp
