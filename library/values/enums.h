#pragma once

#include "core/content/std_enums.h"
#include "core/threads/thread.h"
#include "values/enum.h"

// The enumerations of the library with the names under which files and markup know their members. Those that
// a lower or a higher layer declares only get their names here.

// Plug-in framework

enum class ZChannelMode {
    LeftAndRight,
    Left,
    Right,
    Mono,
    Stereo,
    MonoAndStereo,
    LeftAndRightNegative,
    Surround
};
template <>
inline constexpr auto ZEnumNames<ZChannelMode> = std::array{
    "Left + Right", "Left", "Right", "Mono", "Stereo", "Mono + Stereo", "Left + Right (neg)", "Surround"};

// How a modulation moves a parameter.
enum class ZRangeMode { UpAndDown, FullRange, UpOnly, DownOnly, Interval };
template <>
inline constexpr auto ZEnumNames<ZRangeMode> =
    std::array{"Up and down", "Full range", "Up only", "Down only", "Interval"};

enum class ZMultiParameterMode { Normal, Switch, Trigger };
template <>
inline constexpr auto ZEnumNames<ZMultiParameterMode> = std::array{"Normal", "Switch", "Trigger"};

enum class ZMultiParameterValueMode { Percents, ByFirstParameter };
template <>
inline constexpr auto ZEnumNames<ZMultiParameterValueMode> = std::array{"Percent", "By first parameter"};

enum class ZLFOFollowerMode { Linear, Squared, Logarithmic };
template <>
inline constexpr auto ZEnumNames<ZLFOFollowerMode> = std::array{"Linear", "Squared", "Logarithmic"};

enum class ZLFOEnvelopeMode { MIDI, Audio };
template <>
inline constexpr auto ZEnumNames<ZLFOEnvelopeMode> = std::array{"MIDI", "Audio"};

// Signals

enum class ZSignalWindowType {
    Rectangular,
    Hamming,
    Hann,
    Blackman,
    Cosine,
    Lanczos,
    Bartlett,
    Gauss,
    Kaiser
};
template <>
inline constexpr auto ZEnumNames<ZSignalWindowType> = std::array{
    "Rectangular", "Hamming", "Hann", "Blackman", "Cosine", "Lanczos", "Bartlett", "Gauss", "Kaiser"};

enum class ZSpectralAnalyzerChannelMode { Left, Right, Mix, LeftAndRight };
template <>
inline constexpr auto ZEnumNames<ZSpectralAnalyzerChannelMode> =
    std::array{"Left", "Right", "Mix", "Left and right"};
template <>
inline constexpr auto ZEnumFallback<ZSpectralAnalyzerChannelMode> = ZSpectralAnalyzerChannelMode::Mix;

// 1024 << value
enum class ZSpectralAnalyzerFFTSize { Size1024, Size2048, Size4096, Size8192, Size16384 };
template <>
inline constexpr auto ZEnumNames<ZSpectralAnalyzerFFTSize> =
    std::array{"1024", "2048", "4096", "8192", "16384"};
template <>
inline constexpr auto ZEnumFallback<ZSpectralAnalyzerFFTSize> = ZSpectralAnalyzerFFTSize::Size4096;

enum class ZFilterType { Peak, LowShelf, HighShelf, LowPass, HighPass, LowPass6, HighPass6, BandPass, Notch };
template <>
inline constexpr auto ZEnumNames<ZFilterType> = std::array{
    "Peak", "LowShelf", "HighShelf", "LowPass", "HighPass", "LowPass6", "HighPass6", "BandPass", "Notch"};

// The slope in decibels per octave.
enum class ZLowPassType { LP6, LP12, LP24, LP36, LP48, LP60, LP72, LP84, LP96, LP108, LP120 };
template <>
inline constexpr auto ZEnumNames<ZLowPassType> = std::array{
    "LP 6", "LP 12", "LP 24", "LP 36", "LP 48", "LP 60", "LP 72", "LP 84", "LP 96", "LP 108", "LP 120"};

enum class ZHighPassType { HP6, HP12, HP24, HP36, HP48, HP60, HP72, HP84, HP96, HP108, HP120 };
template <>
inline constexpr auto ZEnumNames<ZHighPassType> = std::array{
    "HP 6", "HP 12", "HP 24", "HP 36", "HP 48", "HP 60", "HP 72", "HP 84", "HP 96", "HP 108", "HP 120"};

// How a drawn curve runs from one point to the next.
enum class ZControlPointType { Mode1, Mode2, Mode3, Free1, Smooth1, Smooth2, Stairs, Pulses };
template <>
inline constexpr auto ZEnumNames<ZControlPointType> =
    std::array{"Mode 1", "Mode 2", "Mode 3", "Free 1", "Smooth 1", "Smooth 2", "Stairs", "Pulses"};

enum class ZControlPointSmoothingType { Mode1, Mode2 };
template <>
inline constexpr auto ZEnumNames<ZControlPointSmoothingType> = std::array{"Mode 1", "Mode 2"};

// Drawing and controls

enum class ZHorizontalObjectLayout { Left, Center, Right };
template <>
inline constexpr auto ZEnumNames<ZHorizontalObjectLayout> = std::array{"Left", "Center", "Right"};

enum class ZVerticalObjectLayout { Top, Center, Bottom };
template <>
inline constexpr auto ZEnumNames<ZVerticalObjectLayout> = std::array{"Top", "Center", "Bottom"};

// A horizontal choice in bits 0 and 1, a vertical one in bits 2 and 3. The values 3 and 7 have names, but no
// meaning.
enum class ZAlignment : uint8_t {
    Center = 0,
    Left = 1,
    Right = 2,
    Top = 4,
    LeftTop = 5,
    RightTop = 6,
    Bottom = 8,
    LeftBottom = 9,
    RightBottom = 10,
};
template <>
inline constexpr auto ZEnumNames<ZAlignment> =
    std::array{"center,center", "left,center", "right,center",  "yyy",         "center,top",  "left,top",
               "right,top",     "xxx",         "center,bottom", "left,bottom", "right,bottom"};
template <>
inline constexpr auto ZEnumStrictName<ZAlignment> = "ZAlignment";

enum class ZBitmapFill;
template <>
inline constexpr auto ZEnumNames<ZBitmapFill> = std::array{"Stretch", "HPattern", "VPattern", "Pattern"};
template <>
inline constexpr auto ZEnumStrictName<ZBitmapFill> = "ZBitmapFill";

enum class ZColorOp;
template <>
inline constexpr auto ZEnumNames<ZColorOp> = std::array{"None",
                                                        "Alphablend",
                                                        "Modulate",
                                                        "Copy",
                                                        "Overlay",
                                                        "Color",
                                                        "Invert",
                                                        "Add",
                                                        "Subtract",
                                                        "Lighten",
                                                        "Darken",
                                                        "Difference",
                                                        "IncContrast",
                                                        "DecContrast",
                                                        "LightenByContrast",
                                                        "DarkenByContrast",
                                                        "AddAndOverflow"};
template <>
inline constexpr auto ZEnumFallback<ZColorOp> = static_cast<ZColorOp>(1);
template <>
inline constexpr auto ZEnumStrictName<ZColorOp> = "ZColorOp";

enum class ZControlType {
    Empty,
    NoBackground,
    Window,
    Panel,
    Control,
    Static,
    Button,
    CaptionButton,
    CheckBox,
    Tracker,
    Rotator,
    HScrollBar,
    VScrollBar,
    Edit,
    Switcher,
    ProgressBar,
    ListBox,
    TreeControl,
    TabSet,
    Menu,
    MenuBar,
};
template <>
inline constexpr auto ZEnumNames<ZControlType> = std::array{
    "empty",         "nobackground", "window",  "panel",       "control",    "static",     "button",
    "captionbutton", "checkbox",     "tracker", "rotator",     "hscrollbar", "vscrollbar", "edit",
    "switcher",      "progressbar",  "listbox", "treecontrol", "tabset",     "menu",       "menubar"};

enum class ZCaptionType { None, Small, Normal, Large };
template <>
inline constexpr auto ZEnumNames<ZCaptionType> = std::array{"none", "small", "normal", "large"};

// How a modal window has ended; None while it is still open.
enum class ZModalValue { None, OK, Cancel, Yes, No };
template <>
inline constexpr auto ZEnumNames<ZModalValue> = std::array{"none", "ok", "cancel", "yes", "no"};

enum class ZCheckBoxState { Off, On, Grayed };
template <>
inline constexpr auto ZEnumNames<ZCheckBoxState> = std::array{"off", "on", "grayed"};

enum class ZStdCursor {
    Arrow,
    Wait,
    Cross,
    IBeam,
    Link,
    No,
    Pen,
    Eraser,
    Selection,
    Move,
    Size,
    ArrowUD,
    ArrowLR,
    Hollow,
};
template <>
inline constexpr auto ZEnumNames<ZStdCursor> =
    std::array{"arrow",  "wait",      "cross", "ibeam", "link",    "no",      "pen",
               "eraser", "selection", "move",  "size",  "arrowud", "arrowlr", "hollow"};

enum class ZStdColor { Text, Shape, Highlight, Light, Dark, Red, Green, Blue };
template <>
inline constexpr auto ZEnumNames<ZStdColor> =
    std::array{"text", "shape", "highlight", "light", "dark", "red", "green", "blue"};

enum class ZStdMetric {
    DefLayoutSpace,
    ScrollerLayoutSpace,
    XSpaceInZContent,
    YSpaceInZContent,
    XBorderInZContent,
    YBorderInZContent,
    DefaultListBoxItemHeight,
    ListBoxItemCheckBoxSize,
    DefaultTreeItemHeight,
    TreeItemCheckBoxSize,
    AlphaEnabled,
    AlphaDisabled,
    TabSetLeftSize,
    TabSetRightSize,
    TabSetOverlapSize,
    MenuBarLeftSize,
    MenuBarRightSize,
    MenuBarOverlapSize,
    CheckBoxIconSize,
    MaxStdIconSizeX,
    MaxStdIconSizeY,
    MaxStdBitmapSizeX,
    MaxStdBitmapSizeY,
    HSplitterSize,
    VSplitterSize,
    WindowBorderSizeX,
    WindowBorderSizeY,
};
template <>
inline constexpr auto ZEnumNames<ZStdMetric> = std::array{"deflayoutspace",
                                                          "scrollerlayoutspace",
                                                          "xspaceinzcontent",
                                                          "yspaceinzcontent",
                                                          "xborderinzcontent",
                                                          "yborderinzcontent",
                                                          "defaultlistboxitemheight",
                                                          "listboxitemcheckboxsize",
                                                          "defaulttreeitemheight",
                                                          "treeitemcheckboxsize",
                                                          "alphaenabled",
                                                          "alphadisabled",
                                                          "tabsetleftsize",
                                                          "tabsetrightsize",
                                                          "tabsetoverlapsize",
                                                          "menubarleftsize",
                                                          "menubarrightsize",
                                                          "menubaroverlapsize",
                                                          "checkboxiconsize",
                                                          "maxstdiconsizex",
                                                          "maxstdiconsizey",
                                                          "maxstdbitmapsizex",
                                                          "maxstdbitmapsizey",
                                                          "hsplittersize",
                                                          "vsplittersize",
                                                          "windowbordersizex",
                                                          "windowbordersizey"};

template <>
inline constexpr auto ZEnumNames<ZStdFont> =
    std::array{"normal", "bold", "italic", "small", "large1", "large2", "large3", "large4"};

template <>
inline constexpr auto ZEnumNames<ZStdBitmap> = std::array{"yes", "no", "notice", "question", "exclamation"};

template <>
inline constexpr auto ZEnumNames<ZStdIcon> =
    std::array{"left",          "right",          "up",        "down",        "add",     "delete",
               "moveup",        "movedown",       "duplicate", "report",      "list",    "eye",
               "plus",          "minus",          "mul",       "div",         "close",   "maximize",
               "unmaximize",    "minimize",       "help",      "collapse",    "load",    "save",
               "saveas",        "deletefile",     "directory", "directoryup", "cancel",  "ok",
               "default",       "enable",         "pencil",    "selector",    "eraser",  "arrow",
               "clipboardcopy", "clipboardpaste", "process",   "play",        "pause",   "zoomin",
               "zoomout",       "zoomdefault",    "bullet1",   "bullet2",     "bullet3", "checkboxoff",
               "checkboxon",    "checkboxgrayed", "www",       "mail",        "phone"};

template <>
inline constexpr auto ZEnumNames<ZThread::Priority> =
    std::array{"Idle", "Lowest", "Low", "Normal", "High", "Highest", "Critical"};
