#include "tests/support/editor_fixture.h"

#include "core/streams/memory_stream.h"
#include "values/store_context.h"

OpenedEditor::OpenedEditor(const ZProduct& product)
    : shell(product), ownedFrame(CreateFrame()), frame(*ownedFrame) {
    frame.changeEditorSize = [this](ZControl::Size size) { shell.ChangeEditorSize(size.x, size.y); };
    for (int index = 0; index < shell.GetParameterCount(); ++index) known[index] = shell.GetParameter(index);
    Open();
}

OpenedEditor::~OpenedEditor() = default;

std::unique_ptr<ZEditorFrame> OpenedEditor::CreateFrame() {
    shell.SetHostAdapter(this);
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
        // Whole periods, so that the blocks join.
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

void OpenedEditor::SendAutomation(int index, double value) {
    toldNews |= std::exchange(known[index], value) != value;
    const std::string id = shell.GetParameterID(index).ToStdString();
    if (std::ranges::find(automated, id) == automated.end()) automated.push_back(id);
}
