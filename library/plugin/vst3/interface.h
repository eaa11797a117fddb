#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The binary interface between a VST 3 host and a plug-in: objects in the manner of COM. Each class below is
// a table of virtual functions in binary order, so nothing may be added to it, least of all a virtual
// destructor. Only what we use is declared.
namespace Vst3 {

enum Result : int32_t {
    kNoInterface = -1,
    kResultOk = 0,
    kResultTrue = 0,
    kResultFalse = 1,
    kInvalidArgument = 2,
    kNotImplemented = 3,
    kInternalError = 4,
};

// Identifies an interface or a class: four big-endian words.
struct Identifier {
    constexpr Identifier() = default;
    constexpr Identifier(uint32_t first, uint32_t second, uint32_t third, uint32_t fourth) {
        const uint32_t words[] = {first, second, third, fourth};
        for (int i = 0; i < 16; ++i) bytes[i] = static_cast<uint8_t>(words[i / 4] >> (24 - i % 4 * 8));
    }
    bool operator==(const Identifier&) const = default;

    std::array<uint8_t, 16> bytes{};
};

using Text = char16_t[128];

class FUnknown {
public:
    static constexpr Identifier Id{0x00000000, 0x00000000, 0xC0000000, 0x00000046};
    virtual Result queryInterface(const Identifier& iid, void** object) = 0;
    virtual uint32_t addRef() = 0;
    virtual uint32_t release() = 0;

protected:
    ~FUnknown() = default;
};

// The factory, by which a host makes plug-ins.

struct PFactoryInfo {
    static constexpr int32_t Unicode = 0x10;

    char vendor[64];
    char url[256];
    char email[128];
    int32_t flags;
};
static_assert(sizeof(PFactoryInfo) == 452);

struct PClassInfo {
    static constexpr int32_t ManyInstances = 0x7FFFFFFF;
    static constexpr const char* AudioModule = "Audio Module Class";

    Identifier cid;
    int32_t cardinality;
    char category[32];
    char name[64];
};
static_assert(sizeof(PClassInfo) == 116);

struct PClassInfo2 : PClassInfo {
    uint32_t classFlags;
    char subCategories[128];
    char vendor[64];
    char version[64];
    char sdkVersion[64];
};
static_assert(sizeof(PClassInfo2) == 440);

class IPluginFactory : public FUnknown {
public:
    static constexpr Identifier Id{0x7A4D811C, 0x52114A1F, 0xAED9D2EE, 0x0B43BF9F};
    virtual Result getFactoryInfo(PFactoryInfo* info) = 0;
    virtual int32_t countClasses() = 0;
    virtual Result getClassInfo(int32_t index, PClassInfo* info) = 0;
    virtual Result createInstance(const Identifier& cid, const Identifier& iid, void** object) = 0;

protected:
    ~IPluginFactory() = default;
};

class IPluginFactory2 : public IPluginFactory {
public:
    static constexpr Identifier Id{0x0007B650, 0xF24B4C0B, 0xA464EDB9, 0xF00B2ABB};
    virtual Result getClassInfo2(int32_t index, PClassInfo2* info) = 0;

protected:
    ~IPluginFactory2() = default;
};

// Interfaces of the host.

class IBStream : public FUnknown {
public:
    static constexpr Identifier Id{0xC3BF6EA2, 0x30994752, 0x9B6BF990, 0x1EE33E9B};
    virtual Result read(void* buffer, int32_t count, int32_t* countRead) = 0;
    virtual Result write(const void* buffer, int32_t count, int32_t* countWritten) = 0;
    virtual Result seek(int64_t position, int32_t mode, int64_t* result) = 0;
    virtual Result tell(int64_t* position) = 0;

protected:
    ~IBStream() = default;
};

class IHostApplication : public FUnknown {
public:
    static constexpr Identifier Id{0x58E595CC, 0xDB2D4969, 0x8B6AAF8C, 0x36A664E5};
    // Writes the host's name into a Text.
    virtual Result getName(char16_t* name) = 0;
    virtual Result createInstance(Identifier* cid, Identifier* iid, void** object) = 0;

protected:
    ~IHostApplication() = default;
};

class IComponentHandler : public FUnknown {
public:
    static constexpr Identifier Id{0x93A0BEA3, 0x0BD045DB, 0x8E890B0C, 0xC1E46AC6};
    enum RestartFlags : int32_t { kParamValuesChanged = 0x4, kLatencyChanged = 0x8 };

    virtual Result beginEdit(uint32_t id) = 0;
    virtual Result performEdit(uint32_t id, double value) = 0;
    virtual Result endEdit(uint32_t id) = 0;
    virtual Result restartComponent(int32_t flags) = 0;

protected:
    ~IComponentHandler() = default;
};

class IComponentHandler2 : public FUnknown {
public:
    static constexpr Identifier Id{0xF040B4B3, 0xA36045EC, 0xABCDC045, 0xB4D5A2CC};
    virtual Result setDirty(uint8_t state) = 0;
    virtual Result requestOpenEditor(const char* name) = 0;
    virtual Result startGroupEdit() = 0;
    virtual Result finishGroupEdit() = 0;

protected:
    ~IComponentHandler2() = default;
};

// Parameters and notes of one block.

class IParamValueQueue : public FUnknown {
public:
    static constexpr Identifier Id{0x01263A18, 0xED074F6F, 0x98C9D356, 0x4686F9BA};
    virtual uint32_t getParameterId() = 0;
    virtual int32_t getPointCount() = 0;
    virtual Result getPoint(int32_t index, int32_t* sampleOffset, double* value) = 0;
    virtual Result addPoint(int32_t sampleOffset, double value, int32_t* index) = 0;

protected:
    ~IParamValueQueue() = default;
};

class IParameterChanges : public FUnknown {
public:
    static constexpr Identifier Id{0xA4779663, 0x0BB64A56, 0xB44384A8, 0x466FEB9D};
    virtual int32_t getParameterCount() = 0;
    virtual IParamValueQueue* getParameterData(int32_t index) = 0;
    virtual IParamValueQueue* addParameterData(const uint32_t* id, int32_t* index) = 0;

protected:
    ~IParameterChanges() = default;
};

struct Event {
    enum Type : uint16_t { kNoteOnEvent = 0, kNoteOffEvent = 1, kDataEvent = 2 };
    struct NoteOn {
        int16_t channel;
        int16_t pitch;
        float tuning;
        float velocity;
        int32_t length;
        int32_t noteId;
    };
    struct NoteOff {
        int16_t channel;
        int16_t pitch;
        float velocity;
        int32_t noteId;
        float tuning;
    };
    struct Data {
        uint32_t size;
        uint32_t type;
        const uint8_t* bytes;
    };

    int32_t busIndex;
    int32_t sampleOffset;
    double ppqPosition;
    uint16_t flags;
    uint16_t type;
    union {
        NoteOn noteOn;
        NoteOff noteOff;
        Data data;
        char room[24];
    };
};
static_assert(sizeof(Event) == 48 && offsetof(Event, noteOn) == 24);

class IEventList : public FUnknown {
public:
    static constexpr Identifier Id{0x3A2C4214, 0x346349FE, 0xB2C4F397, 0xB9695A44};
    virtual int32_t getEventCount() = 0;
    virtual Result getEvent(int32_t index, Event* event) = 0;
    virtual Result addEvent(Event* event) = 0;

protected:
    ~IEventList() = default;
};

// The plug-in: the component and its processor.

enum MediaType : int32_t { kAudio = 0, kEvent = 1 };
enum BusDirection : int32_t { kInput = 0, kOutput = 1 };
enum SymbolicSampleSize : int32_t { kSample32 = 0, kSample64 = 1 };

// One bit for each channel.
constexpr uint64_t kStereo = 0x3;
constexpr uint64_t k80Music = 0x737;

struct BusInfo {
    enum Type : int32_t { kMain = 0, kAux = 1 };
    static constexpr uint32_t kDefaultActive = 1;

    int32_t mediaType;
    int32_t direction;
    int32_t channelCount;
    Text name;
    int32_t busType;
    uint32_t flags;
};
static_assert(sizeof(BusInfo) == 276);

struct RoutingInfo;

struct ProcessSetup {
    enum Mode : int32_t { kRealtime, kPrefetch, kOffline };
    int32_t processMode;
    int32_t symbolicSampleSize;
    int32_t maxSamplesPerBlock;
    double sampleRate;
};
static_assert(sizeof(ProcessSetup) == 24);

struct AudioBusBuffers {
    int32_t numChannels;
    uint64_t silenceFlags;
    float** channelBuffers32;
};
static_assert(sizeof(AudioBusBuffers) == 24);

struct ProcessContext {
    enum Flags : uint32_t {
        kPlaying = 0x2,
        kCycleActive = 0x4,
        kProjectTimeMusicValid = 0x200,
        kTempoValid = 0x400,
        kBarPositionValid = 0x800,
        kTimeSigValid = 0x2000,
    };

    uint32_t state;
    double sampleRate;
    int64_t projectTimeSamples;
    int64_t systemTime;
    int64_t continousTimeSamples;
    double projectTimeMusic;
    double barPositionMusic;
    double cycleStartMusic;
    double cycleEndMusic;
    double tempo;
    int32_t timeSigNumerator;
    int32_t timeSigDenominator;
    char unused[24];
};
static_assert(sizeof(ProcessContext) == 112);

struct ProcessData {
    int32_t processMode;
    int32_t symbolicSampleSize;
    int32_t numSamples;
    int32_t numInputs;
    int32_t numOutputs;
    AudioBusBuffers* inputs;
    AudioBusBuffers* outputs;
    IParameterChanges* inputParameterChanges;
    IParameterChanges* outputParameterChanges;
    IEventList* inputEvents;
    IEventList* outputEvents;
    ProcessContext* processContext;
};
static_assert(sizeof(ProcessData) == 80);

class IPluginBase : public FUnknown {
public:
    static constexpr Identifier Id{0x22888DDB, 0x156E45AE, 0x8358B348, 0x08190625};
    virtual Result initialize(FUnknown* context) = 0;
    virtual Result terminate() = 0;

protected:
    ~IPluginBase() = default;
};

class IComponent : public IPluginBase {
public:
    static constexpr Identifier Id{0xE831FF31, 0xF2D54301, 0x928EBBEE, 0x25697802};
    virtual Result getControllerClassId(Identifier* classId) = 0;
    virtual Result setIoMode(int32_t mode) = 0;
    virtual int32_t getBusCount(int32_t media, int32_t direction) = 0;
    virtual Result getBusInfo(int32_t media, int32_t direction, int32_t index, BusInfo* info) = 0;
    virtual Result getRoutingInfo(RoutingInfo* input, RoutingInfo* output) = 0;
    virtual Result activateBus(int32_t media, int32_t direction, int32_t index, uint8_t state) = 0;
    virtual Result setActive(uint8_t state) = 0;
    virtual Result setState(IBStream* stream) = 0;
    virtual Result getState(IBStream* stream) = 0;

protected:
    ~IComponent() = default;
};

class IAudioProcessor : public FUnknown {
public:
    static constexpr Identifier Id{0x42043F99, 0xB7DA453C, 0xA569E79D, 0x9AAEC33D};
    static constexpr uint32_t kInfiniteTail = 0xFFFFFFFF;

    virtual Result setBusArrangements(uint64_t* inputs, int32_t inputCount, uint64_t* outputs,
                                      int32_t outputCount) = 0;
    virtual Result getBusArrangement(int32_t direction, int32_t index, uint64_t* arrangement) = 0;
    virtual Result canProcessSampleSize(int32_t size) = 0;
    virtual uint32_t getLatencySamples() = 0;
    virtual Result setupProcessing(ProcessSetup* setup) = 0;
    virtual Result setProcessing(uint8_t state) = 0;
    virtual Result process(ProcessData* data) = 0;
    virtual uint32_t getTailSamples() = 0;

protected:
    ~IAudioProcessor() = default;
};

class IConnectionPoint : public FUnknown {
public:
    static constexpr Identifier Id{0x70A4156F, 0x6E6E4026, 0x989148BF, 0xAA60D8D1};
    virtual Result connect(IConnectionPoint* other) = 0;
    virtual Result disconnect(IConnectionPoint* other) = 0;
    virtual Result notify(FUnknown* message) = 0;

protected:
    ~IConnectionPoint() = default;
};

// The plug-in: parameters and editor.

struct ParameterInfo {
    enum Flags : int32_t { kCanAutomate = 0x1, kIsHidden = 0x10, kIsBypass = 0x10000 };

    uint32_t id;
    Text title;
    Text shortTitle;
    Text units;
    int32_t stepCount;
    double defaultNormalizedValue;
    int32_t unitId;
    int32_t flags;
};
static_assert(sizeof(ParameterInfo) == 792);

// The editor's window.

struct ViewRect {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
};

class IPlugView;

// The host's side of the window.
class IPlugFrame : public FUnknown {
public:
    static constexpr Identifier Id{0x367FAF01, 0xAFA94693, 0x8D4DA2A0, 0xED0882A3};
    virtual Result resizeView(IPlugView* view, ViewRect* newSize) = 0;

protected:
    ~IPlugFrame() = default;
};

class IPlugView : public FUnknown {
public:
    static constexpr Identifier Id{0x5BC32507, 0xD06049EA, 0xA6151B52, 0x2B755B29};
    static constexpr const char* X11Window = "X11EmbedWindowID";
    virtual Result isPlatformTypeSupported(const char* type) = 0;
    virtual Result attached(void* parent, const char* type) = 0;
    virtual Result removed() = 0;
    virtual Result onWheel(float distance) = 0;
    virtual Result onKeyDown(char16_t key, int16_t keyCode, int16_t modifiers) = 0;
    virtual Result onKeyUp(char16_t key, int16_t keyCode, int16_t modifiers) = 0;
    virtual Result getSize(ViewRect* size) = 0;
    virtual Result onSize(ViewRect* newSize) = 0;
    virtual Result onFocus(uint8_t state) = 0;
    virtual Result setFrame(IPlugFrame* frame) = 0;
    virtual Result canResize() = 0;
    virtual Result checkSizeConstraint(ViewRect* rect) = 0;

protected:
    ~IPlugView() = default;
};

class IEventHandler : public FUnknown {
public:
    static constexpr Identifier Id{0x561E65C9, 0x13A0496F, 0x813A2C35, 0x654D7983};
    virtual void onFDIsSet(int32_t descriptor) = 0;

protected:
    ~IEventHandler() = default;
};

class ITimerHandler : public FUnknown {
public:
    static constexpr Identifier Id{0x10BDD94F, 0x41424774, 0x821FAD8F, 0xECA72CA9};
    virtual void onTimer() = 0;

protected:
    ~ITimerHandler() = default;
};

// Provided by the IPlugFrame. It calls the plug-in on the host's GUI thread.
class IRunLoop : public FUnknown {
public:
    static constexpr Identifier Id{0x18C35366, 0x97764F1A, 0x9C5B8385, 0x7A871389};
    virtual Result registerEventHandler(IEventHandler* handler, int32_t descriptor) = 0;
    virtual Result unregisterEventHandler(IEventHandler* handler) = 0;
    virtual Result registerTimer(ITimerHandler* handler, uint64_t milliseconds) = 0;
    virtual Result unregisterTimer(ITimerHandler* handler) = 0;

protected:
    ~IRunLoop() = default;
};

class IEditController : public IPluginBase {
public:
    static constexpr Identifier Id{0xDCD7BBE3, 0x7742448D, 0xA874AACC, 0x979C759E};
    virtual Result setComponentState(IBStream* stream) = 0;
    virtual Result setState(IBStream* stream) = 0;
    virtual Result getState(IBStream* stream) = 0;
    virtual int32_t getParameterCount() = 0;
    virtual Result getParameterInfo(int32_t index, ParameterInfo* info) = 0;
    virtual Result getParamStringByValue(uint32_t id, double value, char16_t* text) = 0;
    virtual Result getParamValueByString(uint32_t id, const char16_t* text, double* value) = 0;
    virtual double normalizedParamToPlain(uint32_t id, double value) = 0;
    virtual double plainParamToNormalized(uint32_t id, double value) = 0;
    virtual double getParamNormalized(uint32_t id) = 0;
    virtual Result setParamNormalized(uint32_t id, double value) = 0;
    virtual Result setComponentHandler(IComponentHandler* handler) = 0;
    virtual IPlugView* createView(const char* name) = 0;

protected:
    ~IEditController() = default;
};

class IMidiMapping : public FUnknown {
public:
    static constexpr Identifier Id{0xDF0FF9F7, 0x49B74669, 0xB63AB732, 0x7ADBF5E5};
    enum Controllers : int16_t { kAftertouch = 128, kPitchBend = 129, kControllerCount = 130 };

    virtual Result getMidiControllerAssignment(int32_t busIndex, int16_t channel, int16_t controller,
                                               uint32_t* id) = 0;

protected:
    ~IMidiMapping() = default;
};

}  // namespace Vst3
