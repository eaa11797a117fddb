#include "host/play.h"

#include <algorithm>
#include <chrono>
#include <ctime>

namespace {

double GetThreadSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// A whole sound on the main inputs of a plug-in, and buffers for its output. The side-chain gets silence.
class Track {
public:
    Track(ZHostedPlugin& hostedPlugin, const ZAudio& sound, size_t trackLength)
        : length(trackLength),
          output(hostedPlugin.GetOutputCount(), std::vector<float>(length)),
          plugin(hostedPlugin),
          input(plugin.GetInputCount(), std::vector<float>(length)),
          inputs(input.size()),
          outputs(output.size()) {
        for (int channel = 0; channel < plugin.GetMainInputCount(); ++channel)
            std::ranges::copy(sound[std::min<size_t>(channel, sound.size() - 1)], input[channel].begin());
    }

    // Answers the number of samples, which is smaller at the end.
    size_t ProcessBlock(size_t start, size_t blockSize) {
        const size_t count = std::min(blockSize, length - start);
        for (size_t channel = 0; channel < inputs.size(); ++channel) inputs[channel] = &input[channel][start];
        for (size_t channel = 0; channel < outputs.size(); ++channel)
            outputs[channel] = &output[channel][start];
        plugin.Process(inputs.data(), outputs.data(), static_cast<int>(count));
        return count;
    }

    const size_t length;
    ZAudio output;

private:
    ZHostedPlugin& plugin;
    ZAudio input;
    std::vector<const float*> inputs;
    std::vector<float*> outputs;
};

}  // namespace

ZPlayed ZPlay(ZHostedPlugin& plugin, const ZAudio& input, const ZPlaySettings& settings) {
    plugin.SetTempo(settings.tempo);
    plugin.Start(settings.sampleRate, settings.blockSize);
    const int latency = plugin.GetLatency();
    Track track(plugin, input, input[0].size() + latency);

    const double start = GetThreadSeconds();
    for (size_t done = 0; done < track.length;) done += track.ProcessBlock(done, settings.blockSize);
    const double seconds = GetThreadSeconds() - start;
    plugin.Stop();

    for (std::vector<float>& channel : track.output)
        channel.erase(channel.begin(), channel.begin() + latency);
    return {std::move(track.output), seconds * settings.sampleRate / static_cast<double>(track.length)};
}

ZEndlessPlay::ZEndlessPlay(ZHostedPlugin& hostedPlugin, const ZAudio& sound, const ZPlaySettings& settings,
                           const Listener& listener)
    : plugin(hostedPlugin) {
    plugin.SetTempo(settings.tempo);
    plugin.Start(settings.sampleRate, settings.blockSize);
    thread = std::jthread(
        [track = Track(plugin, sound, sound[0].size()), settings, listener](std::stop_token stop) mutable {
            const auto start = std::chrono::steady_clock::now();
            for (size_t done = 0; !stop.stop_requested();) {
                const size_t first = done % track.length;
                const size_t count = track.ProcessBlock(first, settings.blockSize);
                if (listener)
                    for (const std::vector<float>& channel : track.output) listener({&channel[first], count});
                done += count;
                const std::chrono::duration<double> played(static_cast<double>(done) / settings.sampleRate);
                std::this_thread::sleep_until(start + played);
            }
        });
}

ZEndlessPlay::~ZEndlessPlay() {
    thread = {};
    plugin.Stop();
}
