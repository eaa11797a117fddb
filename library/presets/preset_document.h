#pragma once

#include <string>

#include "core/xml/xml_item.h"

// The presets of one manager, as they were in its file when this object was made. The root is the top folder;
// a folder holds presets and further folders:
//
//     <presets>
//         <preset name="Wide" compressed="1">78DA…</preset>
//         <Directory Name="Bass"> … </Directory>
//     </presets>
//
// Make a new document whenever you need the presets. Save writes the whole file, but first takes over what
// other instances have changed in it meanwhile.
class ZPresetDocument {
public:
    static constexpr const char* Preset = "preset";
    static constexpr const char* PresetName = "name";
    static constexpr const char* Packed = "compressed";
    static constexpr const char* Folder = "Directory";
    static constexpr const char* FolderName = "Name";
    static constexpr const char* ExchangeIndex = "ExchangeIndex";

    // Without a file that can be read it is empty, and its root has the given name.
    explicit ZPresetDocument(const ZString& filePath, const ZString& rootName = "presets");

    bool WasRead() const { return state == State::Read; }
    // There is a file, but it cannot be read. It may be all that the user has, so it is never overwritten.
    bool IsDamaged() const { return state == State::Damaged; }
    // Throws an error that names the file.
    void RefuseIfDamaged() const {
        if (IsDamaged()) Refuse();
    }
    // Pointers to elements below the root may be invalid afterwards, even when it throws.
    void Save();

    // The presets of all folders, depth first: the order in which the manager's index counts them.
    ZList<ZXMLItem*> CollectPresets();
    // Compresses the contents of each preset, since lists need only its name. Answers how many it compressed.
    // Stops with 0 at a preset without a name: such presets are shown as pictures of their contents.
    int CompressPresets();

    ZXMLItem root;

private:
    enum class State { Missing, Read, Damaged };
    State Read(std::string& bytes, ZXMLItem& document) const;
    void TakeOverChanges();
    [[noreturn]] void Refuse() const;

    ZString path;
    std::string knownBytes;  // the file as last read or written, to find what other instances change
    State state;
};

// Restores a preset that CompressPresets has packed. Throws when it is damaged.
void ZUnpackPreset(const ZXMLItem& packed, ZXMLItem& preset);
