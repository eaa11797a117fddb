#pragma once

#include "core/threads/synchronizer.h"
#include "gui/controls/control.h"
#include "values/store_context.h"

// Gives a window caption buttons that copy, paste, load and save the settings of one object. Incomplete data
// changes nothing. Use it through ZClipboardManagerT.
class ZClipboardManagerBase : public ZEventTarget {
public:
    struct Format {
        ZString name;         // of the clipboard's format and of the stored element
        ZString description;  // of the type of files
        ZString extensions;   // separated by ";"
        ZString loadTitle{};  // of the file dialogs; empty = "Load" and "Save"
        ZString saveTitle{};
    };

    explicit ZClipboardManagerBase(const Format& objectFormat) : format(objectFormat) {}

    // To be called once. The manager must last as long as the control: it is best a member of it.
    void AddCaptionButtons(ZControl& captioned, bool copyAndPaste = true, bool loadAndSave = true);

    ZEvent<ZOnNotifyParams> changeEvent;  // posted after pasting and loading
    bool updateLayout = false;            // whether the control is laid out again then

protected:
    virtual void StoreObject(ZXMLItem& element) = 0;
    virtual void LoadObject(ZXMLItem& element) = 0;

private:
    void OnCopy();
    void OnPaste();
    void OnLoad();
    void OnSave();
    void Apply(ZXMLItem& element);

    const Format format;
    ZControlPointer<> window;
};

// The manager of any object that can be copied and has Store(const ZStoreContext&). Store runs on a copy, so
// the lock that guards the object is held only for an assignment, and no other thread sees it half loaded.
//
//     ZClipboardManagerT<BandPoint> clipboard{band, &lock, {"EqBand", "Equalizer band", "eqband"}};
//     clipboard.AddCaptionButtons(*this);
//     clipboard.changeEvent.AddHandler(this, &ZBandWindow::OnBandPasted);
template <typename Object>
class ZClipboardManagerT : public ZClipboardManagerBase {
public:
    // An object that only the GUI thread knows needs no lock.
    ZClipboardManagerT(Object& managedObject, ZSynchronizer* objectLock, const Format& objectFormat)
        : ZClipboardManagerBase(objectFormat), object(managedObject), lock(objectLock) {}

private:
    Object Copy() const {
        const ZLockGuard guard(lock);
        return object;
    }
    void StoreObject(ZXMLItem& element) override { Copy().Store(ZStoreContext::Saving(element)); }
    void LoadObject(ZXMLItem& element) override {
        Object loaded = Copy();
        loaded.Store(ZStoreContext::Loading(element));
        const ZLockGuard guard(lock);
        object = loaded;
    }

    Object& object;
    ZSynchronizer* const lock;
};
