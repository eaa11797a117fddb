#pragma once

#include <functional>
#include <optional>

#include "gui/controls/control.h"
#include "values/value_ref.h"

class ZPresetWindow;

// Gives one object presets that a musician can name, file into folders, step through and apply again. All
// instances share them: they are in one file for each name of a manager. Use it through ZPresetManagerT.
class ZPresetManagerBase : public ZEventTarget {
public:
    // The sender is reported by changeEvent; without one it is the manager itself.
    explicit ZPresetManagerBase(const ZString& managerName, ZObject* sender = nullptr);
    ~ZPresetManagerBase() override;

    // Adds "Presets" and two arrows to the control's caption. "Presets" opens the window or the menu.
    void AddPresetButtons(ZControl& captioned, bool showText = true, bool menu = false);
    // Opens a non-modal window in place of an earlier one. An online exchange that is due runs first.
    void ShowPresetWindow(ZControl& owner);
    // The menu, and after "Edit" the window.
    void ShowPresetMenu(ZControl& owner);
    // Offers the presets of the top folder and loads the chosen one. True when the caller is to open its
    // editor: the user has chosen "Edit", or no file can be read. After false, owner and manager may be gone.
    bool ExecutePresetMenu(ZControl& owner);
    // Loads the next or previous preset of all folders, wrapping around at the ends. False when there is none
    // or the user has refused it; owner and manager may be gone then.
    bool StepPreset(ZControl& owner, int step);
    // Loads a preset, packed or not, into the target. Throws when it is damaged.
    bool LoadPreset(ZXMLItem& preset, ZControl& window);
    // Throws when the user has no home.
    ZString GetPresetFilePath() const;

    // Brings in other users' presets, shares the user's own, and answers how many were added. It answers
    // nothing while another exchange runs, and when the owner is closed meanwhile: the manager may be gone
    // then. Throws errors that are meant for the user.
    std::optional<int> ExchangePresetsOnline(const ZString& address, ZControl& owner);

    // For StorePreset: asks for the preset's name unless it is being replaced. False when the user has
    // cancelled: window and manager may be gone then.
    static bool AskNewPresetName(ZXMLItem& preset, int presetCount, ZControl& window, bool replacing);

    // What lists and menus show for a preset; false leaves it out of the list. The base shows the name.
    virtual bool CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl& window);
    // False when the user has cancelled.
    virtual bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& window, bool replacing) = 0;

    const ZString name;
    ZEvent<ZOnNotifyParams> changeEvent;  // posted after a preset was applied
    ZControlPointer<> refreshControl;     // laid out anew after a preset was applied
    // The index of the current preset among those of all folders; -1 = none. It may be bound to a variable.
    ZValueRef<int> currentPresetIndex;
    // Asked whenever the window opens. Without an address there is no online exchange.
    std::function<ZString()> getExchangeAddress;

protected:
    // The preset has been unpacked already.
    virtual bool LoadIntoTarget(ZXMLItem& preset, ZControl& window) = 0;

private:
    // Compresses presets and runs an exchange that is due. False when the window must not open after that.
    bool PrepareFile(ZControl& owner);
    void DropWindow();

    ZObject& changeSender;
    std::unique_ptr<ZPresetWindow> presetWindow;
    bool isExchanging = false;
    // Functions that wait for the user keep a weak pointer to it, to tell whether the manager still exists.
    const std::shared_ptr<void> lifetime = std::make_shared<bool>();
};

// The manager of any object that has these operations; without the last one, presets show as their names:
//
//     bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& window, bool replacing);
//     bool LoadPreset(ZXMLItem& preset, ZControl& window);
//     bool CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl& window);
//
// Make it a member of the object's editor: ZPresetManagerT<ZColorEditor> presets{"zcolor", *this};
template <typename Target>
class ZPresetManagerT : public ZPresetManagerBase {
public:
    ZPresetManagerT(const ZString& managerName, Target& presetTarget)
        : ZPresetManagerBase(managerName, AsSender(&presetTarget)), target(presetTarget) {}

    bool CreatePresetItem(const ZXMLItem& preset, ZContent& item, ZControl& window) override {
        if constexpr (requires { target.CreatePresetItem(preset, item, window); })
            return target.CreatePresetItem(preset, item, window);
        else
            return ZPresetManagerBase::CreatePresetItem(preset, item, window);
    }
    bool StorePreset(ZXMLItem& preset, int presetCount, ZControl& window, bool replacing) override {
        return target.StorePreset(preset, presetCount, window, replacing);
    }

private:
    static ZObject* AsSender(ZObject* object) { return object; }
    static ZObject* AsSender(void*) { return nullptr; }

    bool LoadIntoTarget(ZXMLItem& preset, ZControl& window) override {
        return target.LoadPreset(preset, window);
    }

    Target& target;
};
