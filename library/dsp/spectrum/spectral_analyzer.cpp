#include "dsp/spectrum/spectral_analyzer.h"

#include <algorithm>
#include <cmath>

#include "dsp/curves/envelope_computer.h"
#include "dsp/filters.h"
#include "dsp/spectrum/fft.h"
#include "dsp/spectrum/windows.h"
#include "dsp/vector.h"

namespace {

constexpr int MaxLevelCount = 5;
constexpr int OwnChannelCount = 2;  // left and right
constexpr int SuperResolutionSize = 2048;
constexpr int MaxBinCount = 8192;
constexpr float SmallestMagnitude = 1e-10f;  // its logarithm is ZBlockProcessor::Silence

using Bins = std::array<float, MaxBinCount>;

// Takes every n-th sample and keeps count across blocks.
struct Decimator {
    int Process(const ZAudioFilters::Filter& lowPass, int factor, float* samples, int count) {
        lowPass.Process(state, samples, samples, count);
        int kept = 0;
        for (; next < count; next += factor) samples[kept++] = samples[next];
        next -= count;
        return kept;
    }

    ZAudioFilters::FilterState state;
    int next = 0;
};

// The samples and the spectra at one sample rate. Super-resolution has a level for each of its rates.
struct Level {
    ZList<float> samples;
    int fill = 0;
    std::array<std::unique_ptr<ZBlockProcessor>, ZBlockProcessor::KindCount> processors;
    Decimator toNextLevel;
};

struct Channel {
    void TakeHistory(Channel& former) {
        std::swap(input, former.input);
        for (int i = 0; i < MaxLevelCount; ++i) {
            Level& level = levels[i];
            Level& formerLevel = former.levels[i];
            if (level.samples.size() == formerLevel.samples.size()) {
                level.samples.swap(formerLevel.samples);
                level.fill = formerLevel.fill;
                std::swap(level.toNextLevel, formerLevel.toNextLevel);
            }
            for (int kind = 0; kind < ZBlockProcessor::KindCount; ++kind) {
                if (level.processors[kind] && formerLevel.processors[kind])
                    level.processors[kind]->TakeHistory(*formerLevel.processors[kind]);
            }
        }
    }

    Decimator input;
    std::array<Level, MaxLevelCount> levels;
};

// High sample rates are divided by this factor, which leaves 50 to 100 kHz.
int GetDecimationFactor(double sampleRate) {
    if (sampleRate <= 100000) return 1;
    int factor = 2;
    while (sampleRate / (2 * factor) >= 50000) factor *= 2;
    return factor;
}

// The part of the spectrum that one point of the display stands for, in bins.
struct Cell {
    Cell Scaled(int scale) const { return {from * scale, middle * scale, to * scale}; }

    double from;
    double middle;
    double to;
};

// The level of a cell: interpolated between two bins where these lie wide apart, else the maximum in it. Bins
// and result are logarithms.
float ReadBins(const float* bins, int binCount, const Cell& cell) {
    const double end = binCount - 1;
    if (cell.from >= end) return -INFINITY;
    const auto read = [&](double place) {
        const int index = std::min(static_cast<int>(place), binCount - 2);
        const float fraction = static_cast<float>(std::min(place, end) - index);
        return bins[index] * (1 - fraction) + bins[index + 1] * fraction;
    };
    if (cell.to - cell.from <= 1) return read(cell.middle);

    float loudest = std::max(read(cell.from), read(cell.to));
    const double last = std::min(cell.to, end);
    for (int i = static_cast<int>(std::ceil(cell.from)); i <= last; ++i) loudest = std::max(loudest, bins[i]);
    return loudest;
}

// Reads the bins of super-resolution, stored level after level. Towards low frequencies it cross-fades to the
// next level over each 205 points, about two octaves.
float ReadLevels(const float* bins, int binCount, int point, const Cell& cell) {
    const auto read = [&](int level) {
        return std::max(ReadBins(bins + level * binCount, binCount, cell.Scaled(1 << level)),
                        ZBlockProcessor::Silence);
    };
    const double place = std::clamp((818 - point) / 205.0, 0.0, MaxLevelCount - 1.0);
    const int level = std::min(static_cast<int>(place), MaxLevelCount - 2);
    const float weight = static_cast<float>(place - level);
    return read(level) * (1 - weight) + read(level + 1) * weight;
}

// Weakens each bin by how quiet the bins at its multiples are, and keeps the level of the loudest one.
void Deharmonize(float* bins, int binCount, double amount) {
    Bins magnitudes;
    std::transform(bins, bins + binCount, magnitudes.begin(), [](float value) { return std::exp(value); });
    const float peak = ZVectorMaxAbs(magnitudes.data(), binCount);
    if (peak <= 1e-5f) return;

    const float rest = static_cast<float>(std::pow(1 - amount, 16));
    for (int i = 0; i < binCount; ++i) {
        float gain = 1;
        for (int ratio = 2; ratio <= 4; ++ratio) {
            const int multiple = 1 + (i - 1) * ratio;
            gain *= rest + (i > 0 && multiple < binCount ? (1 - rest) * magnitudes[multiple] : 0);
        }
        bins[i] = magnitudes[i] * gain;
    }
    const float newPeak = ZVectorMaxAbs(bins, binCount);
    const float scale = newPeak > 1e-20f ? peak / newPeak : 1;
    for (int i = 0; i < binCount; ++i) bins[i] = std::log(std::max(bins[i] * scale, 1e-30f));
}

}  // namespace

// Everything that is made for one set of settings and replaced as a whole.
struct ZSpectralAnalyzer::Engine {
    using Kinds = std::array<bool, ZBlockProcessor::KindCount>;

    Engine(ZSpectralAnalyzer& owner, const ZSpectralAnalyzerSettings& settings,
           const FurtherChannels& further, double hostRate);

    std::unique_ptr<Channel> CreateChannel(const ZSpectralAnalyzerSettings& settings,
                                           const Kinds& kinds) const;
    // Null when the channel is not analyzed.
    Channel* FindChannel(int number) const {
        return number >= 0 && number < channels.Count() ? channels[number].get() : nullptr;
    }

    // Feeds one signal, the mean of two, or silence when both are null.
    void Feed(int channel, const float* first, const float* second, int count);
    void Append(int channel, int level, float* samples, int count);
    void Analyze(Level& level);

    ZSpectralAnalyzer& analyzer;
    const double hostSampleRate;
    const ZSignalWindowType windowType;
    const ZSpectralAnalyzerChannelMode channelMode;
    const int decimationFactor;
    const double sampleRate;
    const int size;
    const int binCount;
    const int levelCount;
    const int retained;  // samples that stay for the next transform

    ZAudioFilters::Filter inputLowPass;
    ZAudioFilters::Filter levelLowPass;
    ZSignalWindow window;
    ZRealFFT fft;
    ZList<float> work;
    ZList<float> magnitudes;

    ZList<std::unique_ptr<Channel>> channels;
};

ZSpectralAnalyzer::Engine::Engine(ZSpectralAnalyzer& owner, const ZSpectralAnalyzerSettings& settings,
                                  const FurtherChannels& further, double hostRate)
    : analyzer(owner),
      hostSampleRate(hostRate),
      windowType(settings.windowType),
      channelMode(settings.channelMode),
      decimationFactor(GetDecimationFactor(hostRate)),
      sampleRate(hostRate / decimationFactor),
      size(settings.superResolution ? SuperResolutionSize : 1024 << static_cast<int>(settings.fftSize)),
      binCount(size / 2),
      levelCount(settings.superResolution ? MaxLevelCount : 1),
      retained((size * (settings.overlap - 1) / settings.overlap) & ~3),
      work(size),
      magnitudes(binCount) {
    channels.SetCount(OwnChannelCount + further.Count());
    inputLowPass.SetLowPass(24900, hostRate, 3);
    // The next level shows only frequencies far below this cut-off; only those far above it alias into them.
    levelLowPass.SetLowPass(0.18 * hostRate, hostRate, 4);
    window.Compute(size, windowType, false);
    fft.SetSize(size);

    Kinds shownKinds;
    for (int kind = 0; kind < ZBlockProcessor::KindCount; ++kind)
        shownKinds[kind] = settings.enabled && settings.processorEnabled[kind];
    // The sonogram draws averages.
    if (settings.sonogramEnabled) shownKinds[ZBlockProcessor::Average] = true;
    channels[0] = CreateChannel(settings, shownKinds);
    if (channelMode == ZSpectralAnalyzerChannelMode::LeftAndRight)
        channels[1] = CreateChannel(settings, shownKinds);

    for (int i = 0; i < further.Count(); ++i) {
        Kinds kinds;
        for (int kind = 0; kind < ZBlockProcessor::KindCount; ++kind)
            kinds[kind] = !further[i] || *further[i] == kind;
        channels[OwnChannelCount + i] = CreateChannel(settings, kinds);
    }
}

std::unique_ptr<Channel> ZSpectralAnalyzer::Engine::CreateChannel(const ZSpectralAnalyzerSettings& settings,
                                                                  const Kinds& kinds) const {
    auto channel = std::make_unique<Channel>();
    for (int i = 0; i < levelCount; ++i) {
        Level& level = channel->levels[i];
        level.samples.SetCount(size);
        const double framesPerSecond = sampleRate / (1 << i) * settings.overlap / size;
        const int frameCount = std::max(static_cast<int>(framesPerSecond * settings.averageLength), 1);
        for (int kind = 0; kind < ZBlockProcessor::KindCount; ++kind) {
            if (kinds[kind])
                level.processors[kind] = ZBlockProcessor::Create(kind, binCount, frameCount, framesPerSecond);
        }
    }
    return channel;
}

void ZSpectralAnalyzer::Engine::Feed(int channel, const float* first, const float* second, int count) {
    std::array<float, 512> block;
    while (count > 0) {
        int length = std::min<int>(count, block.size());
        count -= length;
        if (!first) {
            block.fill(0);
        } else if (second) {
            ZVectorMix(block.data(), first, 0.5f, second, 0.5f, length);
            second += length;
        } else {
            std::copy_n(first, length, block.begin());
        }
        if (first) first += length;
        std::replace_if(
            block.begin(), block.begin() + length, [](float sample) { return !std::isfinite(sample); }, 0);

        if (decimationFactor > 1)
            length = channels[channel]->input.Process(inputLowPass, decimationFactor, block.data(), length);
        Append(channel, 0, block.data(), length);
    }
}

void ZSpectralAnalyzer::Engine::Append(int channel, int index, float* samples, int count) {
    Level& level = channels[channel]->levels[index];
    for (int done = 0; done < count;) {
        const int length = std::min(count - done, size - level.fill);
        std::copy_n(samples + done, length, level.samples.begin() + level.fill);
        done += length;
        level.fill += length;
        if (level.fill < size) continue;
        Analyze(level);
        if (index > 0) continue;
        for (const Subscription& subscription : analyzer.subscriptions)
            if (subscription.channel == channel) subscription.listener->OnBlock(analyzer);
    }
    if (index + 1 < levelCount)
        Append(channel, index + 1, samples, level.toNextLevel.Process(levelLowPass, 2, samples, count));
}

void ZSpectralAnalyzer::Engine::Analyze(Level& level) {
    ZVectorMultiply(work.data(), level.samples.data(), window.values.data(), size);
    fft.Forward(work.data());
    work[1] = 0;  // the bin at half the sample rate, where the imaginary part of the first one would be
    ZVectorMagnitude(magnitudes.data(), work.data(), binCount);
    for (float& magnitude : magnitudes) {
        const float scaled = magnitude / window.sum;
        magnitude =
            scaled > SmallestMagnitude && std::isfinite(scaled) ? std::log(scaled) : ZBlockProcessor::Silence;
    }
    for (const auto& processor : level.processors) {
        if (processor) processor->Process(magnitudes.data());
    }
    std::copy(level.samples.end() - retained, level.samples.end(), level.samples.begin());
    level.fill = retained;
}

ZSpectralAnalyzer::ZSpectralAnalyzer() = default;
ZSpectralAnalyzer::~ZSpectralAnalyzer() = default;

int ZSpectralAnalyzer::AddChannel(std::optional<ZBlockProcessor::Kind> onlyProcessor) {
    ZLockGuard guard(lock);
    furtherChannels.Add(onlyProcessor);
    return OwnChannelCount + furtherChannels.Count() - 1;
}

void ZSpectralAnalyzer::AddListener(Listener& listener, int channel) {
    ZLockGuard guard(lock);
    subscriptions.Add({&listener, channel});
}

void ZSpectralAnalyzer::RemoveListener(Listener& listener) {
    ZLockGuard guard(lock);
    std::erase_if(subscriptions, [&](const Subscription& other) { return other.listener == &listener; });
}

void ZSpectralAnalyzer::ApplySettings(double sampleRate, bool rebuildChannels) {
    if (!(sampleRate > 0) || !std::isfinite(sampleRate)) return;
    hostSampleRate = sampleRate;

    ZSpectralAnalyzerSettings now;
    FurtherChannels further;
    {
        ZLockGuard guard(lock);
        now = settings;
        further = furtherChannels;
        if (!engine || engine->hostSampleRate != sampleRate || engine->windowType != now.windowType ||
            engine->channels.Count() != OwnChannelCount + further.Count())
            rebuildChannels = true;
    }
    const bool isOn = now.enabled || now.sonogramEnabled;
    // Everything slow happens without the lock, since the audio thread waits for it. While the analyzer is
    // off, the present engine is kept with its data.
    std::unique_ptr<Engine> newEngine;
    if (rebuildChannels && isOn) newEngine = std::make_unique<Engine>(*this, now, further, sampleRate);

    const auto& points = now.prefilter.points;
    const bool isFlat = std::all_of(points.begin(), points.end(),
                                    [](const auto& point) { return std::abs(point.y) < 1e-50; });
    ZSpectrum gain{};
    if (!isFlat) {
        const double step = (now.prefilter.xmax - now.prefilter.xmin) / ZSpectrum::PointCount;
        ZEnvelopeComputer(now.prefilter)
            .Render(gain.data(), now.prefilter.xmin + step / 2, step, ZSpectrum::PointCount);
        for (float& value : gain) value = static_cast<float>(std::pow(10, -now.prefilterDepth * value / 20));
    }

    ZLockGuard guard(lock);
    prefilterActive = !isFlat;
    prefilterGain = gain;
    if (rebuildChannels) isSwitchedOn = isOn;
    if (!newEngine) return;
    // At another rate the same bins stand for other frequencies.
    const bool fits = engine && engine->sampleRate == newEngine->sampleRate;
    for (int i = 0; fits && i < engine->channels.Count(); ++i) {
        if (newEngine->FindChannel(i) && engine->channels[i])
            newEngine->channels[i]->TakeHistory(*engine->channels[i]);
    }
    engine.swap(newEngine);
}

bool ZSpectralAnalyzer::IsRunning() const {
    return shown && isSwitchedOn && engine && !settings.freeze;
}

void ZSpectralAnalyzer::Process(const float* const* channels, int sampleCount, int channelCount) {
    if (channelCount < 1 || !IsRunning()) return;
    const float* left = channels[0];
    const float* right = channelCount > 1 ? channels[1] : nullptr;
    const ZSpectralAnalyzerChannelMode mode =
        right ? engine->channelMode : ZSpectralAnalyzerChannelMode::Left;
    switch (mode) {
        case ZSpectralAnalyzerChannelMode::Left:
            engine->Feed(0, left, nullptr, sampleCount);
            break;
        case ZSpectralAnalyzerChannelMode::Right:
            engine->Feed(0, right, nullptr, sampleCount);
            break;
        case ZSpectralAnalyzerChannelMode::Mix:
            engine->Feed(0, left, right, sampleCount);
            break;
        case ZSpectralAnalyzerChannelMode::LeftAndRight:
            engine->Feed(0, left, nullptr, sampleCount);
            engine->Feed(1, right, nullptr, sampleCount);
            break;
    }
}

void ZSpectralAnalyzer::ProcessChannel(int furtherChannel, const float* samples, int sampleCount) {
    if (IsRunning() && engine->FindChannel(furtherChannel))
        engine->Feed(furtherChannel, samples, nullptr, sampleCount);
}

void ZSpectralAnalyzer::FeedSilence(int sampleCount) {
    if (!IsRunning()) return;
    for (int i = 0; i < engine->channels.Count(); ++i) {
        if (engine->channels[i]) engine->Feed(i, nullptr, nullptr, sampleCount);
    }
}

void ZSpectralAnalyzer::ResetAll() {
    ZLockGuard guard(lock);
    if (!engine) return;
    for (const auto& channel : engine->channels) {
        if (!channel) continue;
        for (const Level& level : channel->levels) {
            for (const auto& processor : level.processors) {
                if (processor) processor->Reset();
            }
        }
    }
}

void ZSpectralAnalyzer::GetSpectrum(int channel, ZBlockProcessor::Kind processor, double deharmonize,
                                    ZSpectrum& out, bool countsPauses) {
    Bins bins;  // of all levels, one after the other
    int binCount, levelCount;
    double binsPerHertz;
    out.fill(0);
    {
        ZLockGuard guard(lock);
        if (!engine || !engine->FindChannel(channel) ||
            !engine->channels[channel]->levels[0].processors[processor])
            return;
        binCount = engine->binCount;
        levelCount = engine->levelCount;
        binsPerHertz = engine->size / engine->sampleRate;
        for (int i = 0; i < levelCount; ++i)
            engine->channels[channel]->levels[i].processors[processor]->Output(bins.data() + i * binCount,
                                                                               countsPauses);
    }
    if (deharmonize > 1e-10) {
        for (int i = 0; i < levelCount; ++i) Deharmonize(bins.data() + i * binCount, binCount, deharmonize);
    }

    const double halfStep = std::sqrt(ZSpectrum::GetFrequency(1) / ZSpectrum::GetFrequency(0));
    double from = ZSpectrum::GetFrequency(-0.5) * binsPerHertz;
    for (int i = 0; i < ZSpectrum::PointCount; ++i) {
        const Cell cell{from, from * halfStep, from * halfStep * halfStep};
        out[i] = std::exp(levelCount == 1 ? ReadBins(bins.data(), binCount, cell)
                                          : ReadLevels(bins.data(), binCount, i, cell));
        from = cell.to;
    }
}

void ZSpectralAnalyzer::ApplyPrefilter(ZSpectrum& spectrum) {
    ZLockGuard guard(lock);
    if (prefilterActive)
        ZVectorMultiply(spectrum.data(), spectrum.data(), prefilterGain.data(), ZSpectrum::PointCount);
}
