#include "host/play.h"

#include <algorithm>
#include <ctime>

static double GetThreadSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

ZPlayed ZPlay(ZHostedPlugin& plugin, const ZAudio& input, const ZPlaySettings& settings) {
    plugin.SetTempo(settings.tempo);
    plugin.Start(settings.sampleRate, settings.blockSize);
    const size_t length = input[0].size();
    const auto latency = static_cast<size_t>(plugin.GetLatency());

    // The side-chain hears nothing.
    ZAudio given(plugin.GetInputCount(), std::vector<float>(length + latency));
    for (int channel = 0; channel < plugin.GetMainInputCount(); ++channel)
        std::ranges::copy(input[std::min<size_t>(channel, input.size() - 1)], given[channel].begin());
    ZPlayed played{ZAudio(plugin.GetOutputCount(), std::vector<float>(length + latency))};

    std::vector<const float*> inputs(given.size());
    std::vector<float*> outputs(played.audio.size());
    const double start = GetThreadSeconds();
    for (size_t done = 0; done < length + latency;) {
        const size_t count = std::min<size_t>(settings.blockSize, length + latency - done);
        for (size_t channel = 0; channel < inputs.size(); ++channel) inputs[channel] = &given[channel][done];
        for (size_t channel = 0; channel < outputs.size(); ++channel)
            outputs[channel] = &played.audio[channel][done];
        plugin.Process(inputs.data(), outputs.data(), static_cast<int>(count));
        done += count;
    }
    played.secondsPerSecond =
        (GetThreadSeconds() - start) * settings.sampleRate / static_cast<double>(length + latency);
    plugin.Stop();

    for (std::vector<float>& channel : played.audio)
        channel.erase(channel.begin(), channel.begin() + static_cast<std::ptrdiff_t>(latency));
    return played;
}
