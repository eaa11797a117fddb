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
// Whoever needs presets reads a document of their own, and whoever changes one writes the whole file back.
// What another instance has changed in the file meanwhile is taken over first.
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
    // There is a file, but not a document. It may be all that the user has, so it is never written.
    bool IsDamaged() const { return state == State::Damaged; }
    // Throws an error that names the file.
    void RefuseIfDamaged() const {
        if (IsDamaged()) Refuse();
    }
    // Elements below the root may be others afterwards, also when it throws.
    void Save();

    // The presets of all folders, depth first: the order in which the manager's index counts them.
    ZList<ZXMLItem*> CollectPresets();
    // Packs each preset into its own text, so that a list reads no more than names, and answers how many that
    // were. A preset without a name ends it with 0: such presets are shown as pictures of what they hold.
    int CompressPresets();

    ZXMLItem root;

private:
    enum class State { Missing, Read, Damaged };
    State Read(std::string& bytes, ZXMLItem& document) const;
    void TakeOverChanges();
    [[noreturn]] void Refuse() const;

    ZString path;
    std::string knownBytes;  // of the file, when the root last held all that is in them
    State state;
};

// Makes the second element what the packed one was. Throws when it is damaged.
void ZUnpackPreset(const ZXMLItem& packed, ZXMLItem& preset);
