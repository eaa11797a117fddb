#pragma once

#include <cstddef>
#include <cstdint>

// The binary interface between a VST 2.4 host and a plug-in: one record with five functions, of which the
// dispatcher takes numbered requests, and one function of the host for the way back. Only what we use is
// declared.
namespace Vst2 {

struct AEffect;
using HostCallback = intptr_t(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* data,
                              float number);
using Dispatcher = HostCallback;
using Process = void(AEffect* effect, float** inputs, float** outputs, int32_t count);
using SetParameter = void(AEffect* effect, int32_t index, float value);
using GetParameter = float(AEffect* effect, int32_t index);

struct AEffect {
    static constexpr int32_t Magic = 0x56737450;

    int32_t magic = Magic;
    Dispatcher* dispatcher = nullptr;
    Process* process = nullptr;
    SetParameter* setParameter = nullptr;
    GetParameter* getParameter = nullptr;
    int32_t numPrograms = 0;
    int32_t numParams = 0;
    int32_t numInputs = 0;
    int32_t numOutputs = 0;
    int32_t flags = 0;
    intptr_t ofHost[2] = {};
    int32_t initialDelay = 0;
    int32_t unused[2] = {};
    float ioRatio = 1;
    void* object = nullptr;
    void* user = nullptr;
    int32_t uniqueID = 0;
    int32_t version = 0;
    Process* processReplacing = nullptr;
    void* processDoubleReplacing = nullptr;
    char future[56] = {};
};
static_assert(sizeof(AEffect) == 192 && offsetof(AEffect, initialDelay) == 80 &&
              offsetof(AEffect, uniqueID) == 112);

enum EffectFlags : int32_t {
    effFlagsHasEditor = 0x1,
    effFlagsCanReplacing = 0x10,
    effFlagsProgramChunks = 0x20,
    effFlagsIsSynth = 0x100,
};

// Host to plug-in.
enum Opcode : int32_t {
    effOpen = 0,
    effClose = 1,
    effGetProgramName = 5,
    effGetParamLabel = 6,
    effGetParamDisplay = 7,
    effGetParamName = 8,
    effSetSampleRate = 10,
    effSetBlockSize = 11,
    effMainsChanged = 12,
    effEditGetRect = 13,
    effEditOpen = 14,
    effEditClose = 15,
    effEditIdle = 19,
    effIdentify = 22,
    effGetChunk = 23,
    effSetChunk = 24,
    effProcessEvents = 25,
    effCanBeAutomated = 26,
    effString2Parameter = 27,
    effGetInputProperties = 33,
    effGetOutputProperties = 34,
    effGetPlugCategory = 35,
    effSetSpeakerArrangement = 42,
    effSetBlockSizeAndSampleRate = 43,
    effGetEffectName = 45,
    effGetVendorString = 47,
    effGetProductString = 48,
    effGetVendorVersion = 49,
    effCanDo = 51,
    effIdle = 53,
    effGetVstVersion = 58,
    effEditKeyDown = 59,
    effEditKeyUp = 60,
    effGetSpeakerArrangement = 69,
    effSetTotalSampleToProcess = 73,
};

// Plug-in to host.
enum HostOpcode : int32_t {
    audioMasterAutomate = 0,
    audioMasterVersion = 1,
    audioMasterWantMidi = 6,
    audioMasterGetTime = 7,
    audioMasterProcessEvents = 8,
    audioMasterTempoAt = 10,
    audioMasterIOChanged = 13,
    audioMasterSizeWindow = 15,
    audioMasterGetCurrentProcessLevel = 23,
    audioMasterUpdateDisplay = 42,
    audioMasterBeginEdit = 43,
    audioMasterEndEdit = 44,
};

constexpr intptr_t kVstProcessLevelOffline = 4;

constexpr int32_t IdentifyAnswer = 0x4E764566;
constexpr int32_t Version = 2400;
constexpr int32_t PlugCategorySynth = 2;

struct ERect {
    int16_t top = 0;
    int16_t left = 0;
    int16_t bottom = 0;
    int16_t right = 0;
};

struct VstTimeInfo {
    double samplePos = 0;
    double sampleRate = 0;
    double nanoSeconds = 0;
    double ppqPos = 0;
    double tempo = 0;
    double barStartPos = 0;
    double cycleStartPos = 0;
    double cycleEndPos = 0;
    int32_t timeSigNumerator = 0;
    int32_t timeSigDenominator = 0;
    int32_t smpteOffset = 0;
    int32_t smpteFrameRate = 0;
    int32_t samplesToNextClock = 0;
    int32_t flags = 0;
};
static_assert(sizeof(VstTimeInfo) == 88);

enum TimeFlags : int32_t {
    kVstTransportChanged = 0x1,
    kVstTransportPlaying = 0x2,
    kVstTransportCycleActive = 0x4,
    kVstAutomationWriting = 0x40,
    kVstAutomationReading = 0x80,
    kVstPpqPosValid = 0x200,
    kVstTempoValid = 0x400,
    kVstBarsValid = 0x800,
    kVstCyclePosValid = 0x1000,
    kVstTimeSigValid = 0x2000,
};

struct VstMidiEvent {
    static constexpr int32_t Type = 1;

    int32_t type = Type;
    int32_t byteSize = 32;
    int32_t deltaFrames = 0;
    int32_t flags = 0;
    int32_t noteLength = 0;
    int32_t noteOffset = 0;
    uint8_t midiData[4] = {};
    int8_t detune = 0;
    uint8_t noteOffVelocity = 0;
    uint8_t reserved[2] = {};
};
static_assert(sizeof(VstMidiEvent) == 32);

// The array really has numEvents elements.
template <int Room>
struct VstEventList {
    int32_t numEvents = 0;
    intptr_t reserved = 0;
    VstMidiEvent* events[Room] = {};
};
using VstEvents = VstEventList<2>;
static_assert(sizeof(VstEvents) == 32);

struct VstPinProperties {
    char label[64];
    int32_t flags;
    int32_t arrangementType;
    char shortLabel[8];
    char future[48];
};
static_assert(sizeof(VstPinProperties) == 128);

enum PinFlags : int32_t {
    kVstPinIsActive = 1,
    kVstPinIsStereo = 2,
    kVstPinUseSpeaker = 4,
};

// The descriptions of the speakers are not used here.
struct VstSpeakerArrangement {
    int32_t type = 0;
    int32_t numChannels = 0;
    char speakers[8][112] = {};
};
static_assert(sizeof(VstSpeakerArrangement) == 904);

enum SpeakerArrangement : int32_t {
    kSpeakerArrStereo = 1,
    kSpeakerArr80Music = 25,
};

}  // namespace Vst2
