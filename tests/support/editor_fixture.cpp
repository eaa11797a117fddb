#include "tests/support/editor_fixture.h"

#include "core/streams/memory_stream.h"
#include "plugin/host_messages.h"
#include "values/store_context.h"

class OpenedEditor::Host final : public ZHostMessages {
public:
    explicit Host(OpenedEditor& opened)
        : ZHostMessages(opened.shell.GetParameterCount()), editor(opened), shell(opened.shell) {
        LearnParameters();
    }
    std::string TakeTold() {
        TellHostEverything();
        return std::exchange(told, {});
    }

private:
    void SendAutomation(int index, double value) override {
        const std::string id = GetID(index);
        if (std::ranges::find(editor.automated, id) == editor.automated.end()) editor.automated.push_back(id);
        ZHostMessages::SendAutomation(index, value);
    }
    void SendBypassAutomation(bool bypassed) override {
        editor.toldBypass = bypassed;
        ZHostMessages::SendBypassAutomation(bypassed);
    }
    void SettingsReplaced() override {
        editor.toldReplacement = true;
        ZHostMessages::SettingsReplaced();
    }
    void ForgetAutomation() override {
        editor.automated.clear();
        ZHostMessages::ForgetAutomation();
    }
    void ChangeEditorSize(int width, int height) override { editor.toldSize = {width, height}; }

    double GetParameter(int index) const override { return shell.GetParameter(index); }
    void SetParameter(int index, double value) override { shell.SetParameter(index, value); }
    void TellLatency() override {}
    void TellSettingsChange() override {
        LearnParameters();
        told += "all ";
    }
    void TellBegin(int index) override { told += "(" + GetID(index) + " "; }
    void TellParameter(int index, double) override { told += GetID(index) + " "; }
    void TellEnd(int index) override { told += GetID(index) + ") "; }
    void TellBypass(bool) override { told += "bypass "; }
    void TellStateChange() override { told += "state "; }

    std::string GetID(int index) const { return shell.GetParameterID(index).ToStdString(); }

    OpenedEditor& editor;
    ZAudioPlugin& shell;
    std::string told;
};

OpenedEditor::OpenedEditor(const ZProduct& product)
    : shell(product), ownedFrame(CreateFrame()), frame(*ownedFrame) {
    frame.changeEditorSize = [this](ZControl::Size size) { shell.ChangeEditorSize(size.x, size.y); };
    Open();
}

OpenedEditor::~OpenedEditor() = default;

std::unique_ptr<ZEditorFrame> OpenedEditor::CreateFrame() {
    host = std::make_unique<Host>(*this);
    shell.SetHostAdapter(host.get());
    shell.SetSampleRate(SampleRate);
    shell.SetBlockSize(BlockSize);
    shell.SetChannelCounts(2, 2);
    shell.InitProcessing();
    ZGUIContext& context = *ZGUIContext::Get();
    if (context.controlWindows.IsEmpty()) context.defaultStyle.reset();
    return ZEditorFrame::Create(shell);
}

void OpenedEditor::Open() {
    frame.OnOpenChanged(true);
    frame.ShowWindow();
}

void OpenedEditor::Close() {
    frame.Close();
    frame.OnOpenChanged(false);
}

int OpenedEditor::FindParameter(const ZString& id) const {
    const int index = shell.FindParameterByID(id);
    EXPECT_EQ(shell.GetParameterID(index), id);
    return index;
}

void OpenedEditor::SetParameter(const ZString& id, double position) {
    shell.SetParameter(FindParameter(id), position);
}

double OpenedEditor::GetParameter(const ZString& id) const {
    return shell.GetParameter(FindParameter(id));
}

std::string OpenedEditor::SaveState() {
    ZXMLItem state("settings");
    shell.Store(ZStoreContext::Saving(state));
    ZMemoryStream text;
    state.Save(text, ZXMLFormat::Indented);
    return {reinterpret_cast<const char*>(text.Data()), static_cast<size_t>(text.GetSize())};
}

void OpenedEditor::LoadState(const std::string& state) {
    ZMemoryStream text(state.data(), static_cast<int>(state.size()));
    ZXMLItem item;
    item.Load(text);
    EXPECT_TRUE(shell.Store(ZStoreContext::Loading(item)));
}

Audio OpenedEditor::Process(const Audio& input) {
    Audio output = input;
    const auto count = static_cast<int>(input[0].size());
    for (int done = 0; done < count; done += BlockSize) {
        const float* inputs[2 * ZPorts::PlacesPerBus] = {&input[0][done], &input[1][done]};
        float* outputs[ZPorts::PlacesPerBus] = {&output[0][done], &output[1][done]};
        const size_t before = AllocationCount();
        shell.ProcessAudio(inputs, outputs, std::min(BlockSize, count - done), true);
        const size_t allocations = AllocationCount() - before;
        EXPECT_EQ(allocations, 0u);
    }
    return output;
}

std::jthread OpenedEditor::RunAudio(std::function<void()> beforeBlock) {
    return std::jthread([this, beforeBlock](const std::stop_token& stop) {
        // Whole periods, so that the tone goes on evenly from block to block.
        Samples tone(BlockSize);
        for (int i = 0; i < BlockSize; ++i)
            tone[i] = 0.5f * std::sin(8 * std::numbers::pi_v<float> * i / BlockSize);
        while (!stop.stop_requested()) {
            if (beforeBlock) beforeBlock();
            Process({tone, tone});
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    });
}

void OpenedEditor::Tick() {
    frame.OnTimer();
    ZControl::GetEventProcessor().ExecutePending();
}

std::string OpenedEditor::TakeTold() {
    return host->TakeTold();
}
