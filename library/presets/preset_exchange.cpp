#include "presets/preset_exchange.h"

#include <algorithm>

#include "core/date_time.h"
#include "core/streams/memory_stream.h"
#include "core/text/string_list.h"
#include "gui/dialogs/progress_window.h"
#include "gui/dialogs/web_request.h"

namespace {

using Document = ZPresetDocument;

constexpr const char* LastExchange = "LastOnlineExchange";
constexpr int64_t IntervalSeconds = 7 * 24 * 60 * 60;
constexpr int StageCount = 5;

[[noreturn]] void ThrowNoAccess() {
    throw ZException(ZTranslate("Could not access the preset exchange server."));
}

// ---- Changes to the documents

bool IsEmpty(const ZXMLItem& element) {
    return element.GetAttributes().IsEmpty() && element.GetSubItemCount() == 0;
}

int GetExchangeIndex(const ZXMLItem& element, const char* absent) {
    const int64_t index = element.GetAttribute(Document::ExchangeIndex, absent).ToInt64();
    // The next index is one higher, and must not overflow.
    return static_cast<int>(std::clamp<int64_t>(index, INT_MIN, INT_MAX - 1));
}

// Removes matching elements at any depth.
template <typename Condition>
void RemoveElements(ZXMLItem& root, const char* name, Condition condition) {
    for (ZXmlTreeIterator walk(root); const ZXMLItem* const element = walk.Next();)
        if (element->GetName().EqualsNoCase(name) && condition(*element)) walk.RemoveCurrent();
}

// Removes the presets that earlier exchanges have brought, and answers the first index that will be new in
// the next one. Nothing when a preset has no name: the whole reply is ignored then.
std::optional<int> KeepNewPresets(ZXMLItem& received, int firstNew) {
    int highest = 0;
    bool areAllNamed = true;
    RemoveElements(received, Document::Preset, [&](const ZXMLItem& preset) {
        if (!preset.FindAttribute(Document::PresetName)) areAllNamed = false;
        const int index = GetExchangeIndex(preset, "-1");
        highest = std::max(highest, index);
        return index < firstNew;
    });
    if (!areAllNamed) return {};
    return highest + 1;
}

enum class Mark { All, Unmarked };

// Marks the presets of a folder and of all folders below it. Answers how many were marked.
int MarkExchangeIndex(const ZXMLItem& folder, Mark which, int index) {
    int count = 0;
    for (ZXmlChildIterator walk(folder, Document::Preset); ZXMLItem* const preset = walk.Next();) {
        if (which == Mark::Unmarked && preset->FindAttribute(Document::ExchangeIndex)) continue;
        preset->SetIntAttribute(Document::ExchangeIndex, index);
        ++count;
    }
    for (ZXmlChildIterator walk(folder, Document::Folder); const ZXMLItem* const below = walk.Next();)
        count += MarkExchangeIndex(*below, which, index);
    return count;
}

ZXMLItem& AddCopy(ZXMLItem& folder, const ZXMLItem& element) {
    ZXMLItem& copy = *folder.AddSubItem({});
    copy.Assign(element);
    return copy;
}

// Leaves out presets whose names the user's folder already has.
int AddMissingPresets(ZXMLItem& folder, const ZXMLItem& received, int index) {
    ZStringList names;
    for (ZXmlChildIterator walk(folder, Document::Preset); const ZXMLItem* const preset = walk.Next();)
        names.Add(preset->GetRequiredAttribute(Document::PresetName));
    names.Sort();

    int count = 0;
    for (ZXmlChildIterator walk(received, Document::Preset); const ZXMLItem* const preset = walk.Next();) {
        if (names.FindSorted(preset->GetAttribute(Document::PresetName)) >= 0) continue;
        AddCopy(folder, *preset).SetIntAttribute(Document::ExchangeIndex, index);
        ++count;
    }
    return count;
}

// Answers how many presets were added.
int MergeExchangePresets(ZXMLItem& folder, const ZXMLItem& received, int index) {
    int count = AddMissingPresets(folder, received, index);

    const auto getName = [](const ZXMLItem* element) { return element->GetAttribute(Document::FolderName); };
    ZList<ZXMLItem*> own;
    for (ZXmlChildIterator walk(folder, Document::Folder); ZXMLItem* const below = walk.Next();)
        own.Add(below);
    for (ZXmlChildIterator walk(received, Document::Folder); const ZXMLItem* const below = walk.Next();) {
        const int same = own.FindByName(getName(below), getName);
        count += same >= 0 ? MergeExchangePresets(*own[same], *below, index)
                           : MarkExchangeIndex(AddCopy(folder, *below), Mark::All, index);
    }
    return count;
}

// Keeps only presets that were never exchanged and whose names do not begin with "Preset", as proposed names
// do. False when none is left.
bool KeepPresetsToShare(ZXMLItem& root) {
    bool isAnyLeft = false;
    RemoveElements(root, Document::Preset, [&](const ZXMLItem& preset) {
        const bool isShared = !preset.FindAttribute(Document::ExchangeIndex) &&
                              preset.GetRequiredAttribute(Document::PresetName).FindNoCase("Preset") != 0;
        isAnyLeft |= isShared;
        return !isShared;
    });
    RemoveElements(root, Document::Folder, IsEmpty);
    return isAnyLeft;
}

// ---- The requests to the server

// Not a ZException, which would be taken for a failure of the server.
struct BrokenOff {};

class Exchange {
public:
    Exchange(const ZString& managerName, const ZString& pageAddress, ZControl& owner)
        : id(managerName),
          address(pageAddress),
          progress(ZTranslate("Searching for internet connection for online preset exchange"), &owner, 0,
                   StageCount, 0, false) {}

    int Run(Document& document) {
        ZXMLItem& root = document.root;
        progress.ShowImmediately();
        // Saved even when the server cannot be reached: the next automatic attempt comes only after a week.
        root.SetAttribute(LastExchange, ZDateTime::GetCurrentLocal().ToText());

        ZXMLItem received;
        if (!Receive(received)) {
            document.Save();
            ThrowNoAccess();
        }
        Advance();
        const std::optional<int> nextIndex = KeepNewPresets(received, GetExchangeIndex(root, "0"));
        if (!nextIndex) return 0;
        const int count = MergeExchangePresets(root, received, *nextIndex);
        Advance();
        ZXMLItem shared;
        shared.Assign(root);
        const bool hasAnyToShare = KeepPresetsToShare(shared);
        Advance();
        if (hasAnyToShare) {
            Send(shared);
            MarkExchangeIndex(root, Mark::Unmarked, 0);
        }
        root.SetIntAttribute(Document::ExchangeIndex, *nextIndex);
        document.Save();
        Advance();
        return count;
    }

private:
    ZWebRequest MakeRequest(const char* command) const {
        return {.method = ZWebRequest::Method::Post,
                .address = address,
                .fields = {{"id", id}, {"cmd", command}}};
    }

    // Throws for anything but success.
    ZWebReply Ask(const ZWebRequest& request) {
        const std::optional<ZWebReply> reply = ZSendWebRequest(request, progress);
        if (!reply) throw BrokenOff();
        if (!reply->IsSuccess()) ThrowNoAccess();
        return *reply;
    }

    bool Receive(ZXMLItem& received) {
        ZWebRequest request = MakeRequest("receive");
        request.onConnected = [this] {
            progress.AddProgress(1);
            progress.SetInfoText(ZTranslate("Performing online preset exchange"));
        };
        try {
            ZMemoryStream bytes;
            bytes.WriteHexText(Ask(request).body.Trim());
            bytes.Seek(0, ZSeekOrigin::Start);
            received.LoadCompressed(bytes);
        } catch (const ZException&) {
            return false;
        }
        return received.IsComplete() && !IsEmpty(received);
    }

    void Send(const ZXMLItem& shared) {
        ZMemoryStream bytes;
        shared.SaveCompressed(bytes);
        ZWebRequest request = MakeRequest("send");
        request.fields.Add({"data", bytes.ReadAllAsHex(true)});
        try {
            if (!Ask(request).GetLine(0).Trim().EqualsNoCase("OK")) ThrowNoAccess();
        } catch (const ZConnectException&) {
            throw;
        } catch (const ZException&) {
            ThrowNoAccess();
        }
    }

    // Throws when the editor closes, since AddProgress throws then, and when the owner closes, which hides
    // the progress window.
    void Advance() {
        const bool goesOn = ZBoundary("Exchange::Advance", false, [this] {
            progress.AddProgress(1);
            return progress.visible;
        });
        if (!goesOn) throw BrokenOff();
    }

    const ZString id;
    const ZString address;
    ZProgressWindow progress;
};

}  // namespace

bool ZIsPresetExchangeDue(const ZXMLItem& root, const ZDateTime& now) {
    // A stamp that cannot be read counts as missing.
    return ZBoundary("ZIsPresetExchangeDue", true, [&] {
        const ZString stamp = root.GetAttribute(LastExchange);
        const ZDateTime last = ZDateTime::Parse(stamp);
        return last.ToText() != stamp || now.ToSeconds() - last.ToSeconds() > IntervalSeconds;
    });
}

std::optional<int> ZExchangePresets(ZPresetDocument& document, const ZString& managerName,
                                    const ZString& address, ZControl& owner) {
    document.RefuseIfDamaged();
    if (address.IsEmpty()) ThrowNoAccess();
    try {
        return Exchange(managerName, address, owner).Run(document);
    } catch (const BrokenOff&) {
        return {};
    }
}
