#include "presets/preset_manager.h"

#include "core/date_time.h"
#include "core/files/files.h"
#include "gui/controls/widgets/forms.h"
#include "gui/inputs/boxes/ask_for_text.h"
#include "gui/inputs/boxes/failure.h"
#include "gui/lists/menu/menu.h"
#include "presets/preset_exchange.h"
#include "presets/preset_window.h"

namespace {

// The index comes from a host's state, and may be any number.
int GetSteppedIndex(int current, int step, int count) {
    int64_t index = int64_t{current} + step;
    if (index < 0) index = std::max<int64_t>(index + int64_t{100} * count, 0);
    return static_cast<int>(index % count);
}

}  // namespace

ZPresetManagerBase::ZPresetManagerBase(const ZString& managerName, ZObject* sender)
    : name(managerName), changeSender(sender ? *sender : *this) {}

ZPresetManagerBase::~ZPresetManagerBase() = default;

ZString ZPresetManagerBase::GetPresetFilePath() const {
    try {
        return ZCombinePath(ZGetSystemPath(ZSystemPath::UserData), name + "presets.xml");
    } catch (const ZException&) {
        throw ZException(ZTranslate("Presets cannot be kept, since there is no home folder for this user."));
    }
}

void ZPresetManagerBase::AddPresetButtons(ZControl& captioned, bool showText, bool menu) {
    const auto add = [&](const char* id, const ZContent& face, const char* help, auto onClick) -> auto& {
        ZCaptionButton& button = ZAddCaptionButton(captioned, id, face, help);
        button.onClick.AddHandler(this, [&captioned, onClick] { ZRunAndTellFailure(captioned, onClick); });
        return button;
    };
    add("presetbutton", showText ? ZContent(ZTranslate("Presets"), ZStdIcon::Process) : ZStdIcon::Process,
        "<name>Presets button</name> displays a window where you can load and manage available presets.",
        [this, &captioned, menu] { menu ? ShowPresetMenu(captioned) : ShowPresetWindow(captioned); });
    add("presetprevious", ZStdIcon::Left, "<name><img icon=left> button</name> loads previous preset.",
        [this, &captioned] { StepPreset(captioned, -1); });
    ZCaptionButton& next =
        add("presetnext", ZStdIcon::Right, "<name><img icon=right> button</name> loads next preset.",
            [this, &captioned] { StepPreset(captioned, 1); });
    next.gap = true;
}

// ---- Presets and the target

bool ZPresetManagerBase::CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl&) {
    const ZString* const presetName = preset.FindAttribute(ZPresetDocument::PresetName);
    if (presetName) item = presetName->IsEmpty() ? "Unnamed preset" : *presetName;
    return presetName != nullptr;
}

bool ZPresetManagerBase::AskNewPresetName(ZXMLItem& preset, int presetCount, ZControl& window,
                                          bool replacing) {
    if (replacing) return true;
    const ZControlPointer alive(&window);
    ZString answer = ZTranslate("Preset ") + ZString::FromInteger(presetCount + 1);
    do {
        if (!ZAskForText(ZTranslate("Enter name of the new preset"), answer, true, &window) || !alive)
            return false;
    } while (answer.IsEmpty());
    preset.SetAttribute(ZPresetDocument::PresetName, answer);
    return true;
}

bool ZPresetManagerBase::LoadPreset(ZXMLItem& preset, ZControl& window) {
    // Always a copy, since loading adds the elements that it misses.
    ZXMLItem content;
    if (preset.FindAttribute(ZPresetDocument::Packed))
        ZUnpackPreset(preset, content);
    else
        content.Assign(preset);
    if (!LoadIntoTarget(content, window)) return false;

    ZPostFrom(changeSender, changeEvent);
    if (refreshControl) refreshControl->UpdateLayout();
    return true;
}

bool ZPresetManagerBase::StepPreset(ZControl& owner, int step) {
    ZPresetDocument document(GetPresetFilePath());
    const ZList<ZXMLItem*> presets = document.CollectPresets();
    int index = currentPresetIndex.Get();
    ZContent shown;
    for (int passed = 0; passed < presets.Count(); ++passed) {
        index = GetSteppedIndex(index, step, presets.Count());
        // Skips presets that lists leave out too, such as envelopes with other ranges than the target.
        if (!CreatePresetItem(*presets[index], shown, owner)) continue;

        // A damaged preset counts as loaded, so that the arrows can step past it.
        const std::weak_ptr manager = lifetime;
        const bool isDone = ZBoundary("ZPresetManagerBase::StepPreset", true,
                                      [&] { return LoadPreset(*presets[index], owner); });
        if (!isDone || manager.expired()) return false;
        // Set only now: loading may have changed the index to one that the preset holds.
        currentPresetIndex.Set(index);
        return true;
    }
    return false;
}

// ---- The menu

bool ZPresetManagerBase::ExecutePresetMenu(ZControl& owner) {
    constexpr int edit = 100000;
    constexpr int close = -1;
    const ZString path = ZBoundary("GetPresetFilePath", ZString(), [this] { return GetPresetFilePath(); });
    if (path.IsEmpty()) return true;
    ZPresetDocument document(path);
    if (!document.WasRead()) return true;

    ZMenu menu;
    ZList<ZXMLItem*> presets;
    for (ZXmlChildIterator walk(document.root, ZPresetDocument::Preset);
         ZXMLItem* const preset = walk.Next();) {
        ZContent content;
        if (!CreatePresetItem(*preset, content, owner)) continue;
        menu.NewItem(content, presets.Count());
        presets.Add(preset);
    }
    menu.NewItem(ZTranslate("Edit"), ZTranslate("Shows a preset editor providing additional features."),
                 ZStdIcon::Process, edit);
    menu.NewItem(ZTranslate("Close"), ZTranslate("Closes this menu."), ZStdIcon::Close, close);

    const std::weak_ptr manager = lifetime;
    const ZControlPointer window(&owner);
    if (!menu.Choose(&owner) || manager.expired() || !window || menu.chosenValue == close) return false;
    if (menu.chosenValue == edit) return true;
    LoadPreset(*presets[menu.chosenValue], owner);
    return false;
}

void ZPresetManagerBase::ShowPresetMenu(ZControl& owner) {
    if (ExecutePresetMenu(owner)) ShowPresetWindow(owner);
}

// ---- The window and the exchange

void ZPresetManagerBase::ShowPresetWindow(ZControl& owner) {
    DropWindow();
    if (presetWindow) return presetWindow->ActivateWindow();
    if (isExchanging || !PrepareFile(owner)) return;
    presetWindow = std::make_unique<ZPresetWindow>(*this, owner);
    presetWindow->Show(&owner);
}

// Keeps the window while one of its handlers waits for the user's answer.
void ZPresetManagerBase::DropWindow() {
    if (presetWindow && !presetWindow->IsBusy()) presetWindow.reset();
}

// The user has asked neither for compression nor for an exchange, so their failures are not shown.
bool ZPresetManagerBase::PrepareFile(ZControl& owner) {
    ZPresetDocument document(GetPresetFilePath());
    if (document.CompressPresets() > 0) ZBoundary("ZPresetDocument::Save", [&] { document.Save(); });

    const ZString address = getExchangeAddress ? getExchangeAddress() : ZString();
    if (address.IsEmpty() || !ZIsPresetExchangeDue(document.root, ZDateTime::GetCurrentLocal())) return true;
    const std::weak_ptr manager = lifetime;
    const ZControlPointer window(&owner);
    const bool hasEnded = ZBoundary("ZPresetManagerBase::ExchangePresetsOnline", true,
                                    [&] { return ExchangePresetsOnline(address, owner).has_value(); });
    return hasEnded && !manager.expired() && window;
}

std::optional<int> ZPresetManagerBase::ExchangePresetsOnline(const ZString& address, ZControl& owner) {
    if (std::exchange(isExchanging, true)) return {};
    const struct Ending {
        ~Ending() {
            if (!manager.expired()) flag = false;
        }
        std::weak_ptr<void> manager;
        bool& flag;
    } ending{lifetime, isExchanging};

    // An open window would go on showing the presets from before the exchange.
    DropWindow();
    ZPresetDocument document(GetPresetFilePath());
    return ZExchangePresets(document, name, address, owner);
}
