#pragma once

#include <optional>

#include "gui/controls/widgets/panel.h"
#include "gui/lists/list_box/list_box.h"
#include "gui/lists/tree/tree_control.h"

class ZSplitter;

// Lets the user choose one of many texts, each of which has a number as its value. A tree shows the folders
// of the texts, and a list beside it the texts of the selected folder. Without folders there is only a list.
class ZStringListBoxWithTree : public ZContainer {
public:
    ZStringListBoxWithTree(ZControl* parentControl, const ZString& controlId, const ZString& rootText);

    // Creates the folders of the path that are missing. The empty path is the root.
    void AddString(const ZString& path, const ZString& separator, const ZString& text, int value);
    // Selects the first entry with this value. Throws when there is none.
    void SetSelectedValue(int value);
    // Empty while the selected folder holds only folders.
    std::optional<int> GetSelectedValue() const;

protected:
    ZStringListBox& GetShownList() const { return HasFolders() ? list : listSingle; }

    ZSplitter& splitter;
    ZTreeControl& tree;
    ZStringListBox& list;
    ZStringListBox& listSingle;

private:
    struct Entry {
        ZTreeControlItem* folder;
        ZString text;
        int value;
    };

    bool HasFolders() const { return tree.GetRoot()->HasChildren(); }
    ZTreeControlItem& GetOrAddFolder(const ZString& path, const ZString& separator);
    void ShowListOrBoth();
    void ShowSelectedFolder();
    // Ignores entries outside the folder that is shown.
    void AddRow(const Entry& entry);

    ZList<Entry> entries;
    const ZTreeControlItem* shownFolder;
};

// The chooser as a dialog. A double click on an entry has the same effect as OK.
//
//     ZStringListBoxWithTreeWindow chooser("ParameterSelector", "Select parameter", "Global");
//     chooser.AddString("Filter - Low", " - ", "Frequency", 3);
//     if (chooser.ShowModal(this) == static_cast<int>(ZModalValue::OK)) Use(chooser.GetSelectedValue());
class ZStringListBoxWithTreeWindow : public ZStringListBoxWithTree {
public:
    ZStringListBoxWithTreeWindow(const ZString& windowId, const ZString& title, const ZString& rootText);

private:
    void OnChoose(ZOnClickParams& click);
};
