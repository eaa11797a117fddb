#pragma once

#include <filesystem>
#include <fstream>

#include "gui/dialogs/files/file_dialog.h"
#include "tests/gui/dialogs/answers.h"

using Texts = std::vector<std::string>;

// A new folder in the test program's own home. Names that end with '/' are folders.
class Folder {
public:
    Folder(std::initializer_list<std::string> names = {}) {
        root = std::filesystem::temp_directory_path() / "files-XXXXXX";
        if (!mkdtemp(root.data())) throw std::runtime_error("No folder for the test");
        for (const std::string& name : names) Make(name);
    }

    void Make(const std::string& name, const std::string& text = "") const {
        std::filesystem::create_directories((*this / name).parent_path());
        if (!name.ends_with('/')) std::ofstream(*this / name) << text;
    }
    void Remove(const std::string& name) const { std::filesystem::remove_all(*this / name); }
    // All paths below the folder, sorted.
    Texts List() const {
        Texts names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(root))
            names.push_back(entry.path().string().substr(root.size() + 1));
        std::ranges::sort(names);
        return names;
    }
    ZString Path(const std::string& name = {}) const {
        return ZString::FromUTF8(name.empty() ? root : root + "/" + name);
    }
    std::filesystem::path operator/(const std::string& name) const { return root + "/" + name; }

private:
    std::string root;
};

// Answers a dialog that opens or saves a file.
inline ControlTest::Answer ChooseFile(const Folder& folder, const ZString& name) {
    return [&folder, name](ZControl& window) {
        auto& dialog = dynamic_cast<ZFileDialog&>(window);
        dialog.GoToPath(folder.Path());
        dialog.SetFileName(name);
        dialog.EndModalOk();
    };
}

inline Texts GetRows(ZFileListBox& list) {
    Texts rows;
    for (int i = 0; i < list.GetItemCount(); ++i)
        rows.push_back(list.GetItem(i)->GetContent().GetText().ToStdString());
    return rows;
}

// The relative paths of all rows below the root.
inline Texts GetRows(ZDirectoryTreeControl& tree) {
    Texts rows;
    for (int i = 1; ZTreeItem* const item = tree.GetVisibleItem(i); ++i)
        rows.push_back(static_cast<ZDirectoryTreeDynamic*>(item)->GetRelativePath().ToStdString());
    return rows;
}

inline Spot Row(ZDirectoryTreeControl& tree, const ZString& relativePath) {
    const ZRect row = tree.GetItemRect(tree.FindItemByPath(relativePath, false));
    return {tree, row.right - 10, (row.top + row.bottom) / 2};
}

// A window that shows one control.
template <typename Control>
struct Shown : ZWindow {
    template <typename... Arguments>
    explicit Shown(Arguments&&... arguments)
        : ZWindow(nullptr, "", "Test"),
          control(Add<Control>("control", std::forward<Arguments>(arguments)...)) {
        if constexpr (requires { control.AddDirectoryButtons(); }) control.AddDirectoryButtons();
        if constexpr (requires { control.AddFileButtons(); }) control.AddFileButtons();
        SetClientControl(&control);
        SetSize({600, 400});
        ShowWindow();
    }
    void Press(const ZString& buttonId) { Hand().Click(GetControl<ZButton>(control, buttonId)); }

    Control& control;
};
