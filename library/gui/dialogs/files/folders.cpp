#include "gui/dialogs/files/folders.h"

#include <algorithm>
#include <array>
#include <filesystem>

#include "core/text/formatter.h"

namespace fs = std::filesystem;

namespace {

enum class Kind { Folders, Files };

ZStringList List(const ZString& path, Kind kind, const ZList<ZFileFilter>* filters, int limit) {
    if (!path.IsEmpty() && !ZIsAbsolutePath(path))
        throw ZException(ZFormat(ZTranslate("Could not access path \"{0}\" to get file list."), path));
    ZFileLister lister(path, kind == Kind::Folders, kind == Kind::Files, filters);
    ZStringList names;
    for (ZDirectoryEntry entry; names.Count() < limit && lister.Next(entry);)
        if (!entry.isNameDamaged) names.Add(entry.name);
    names.Sort();
    return names;
}

// Compares folders by identity, so that symbolic links to them count too.
bool IsWithin(const fs::path& folder, const fs::path& top) {
    std::error_code error;
    return fs::equivalent(folder, top, error) ||
           (folder.has_relative_path() && IsWithin(folder.parent_path(), top));
}

// Answers "/" for a user without a home folder.
ZString GetUserFolder(ZSystemPath kind) {
    try {
        return ZGetSystemPath(kind);
    } catch (const ZException&) {
        return "/";
    }
}

}  // namespace

ZString ZGetFirstFolder() {
    return GetUserFolder(ZSystemPath::Documents);
}

bool ZHoldsUserData(const ZString& path) {
    const fs::path top = path.ToStdString();
    return std::ranges::any_of(std::array{ZSystemPath::Documents, ZSystemPath::UserData}, [&](auto kind) {
        std::error_code error;
        return IsWithin(fs::weakly_canonical(GetUserFolder(kind).ToStdString(), error), top);
    });
}

bool ZDirectoryIsAccessible(const ZString& path) {
    try {
        List(path, Kind::Folders, nullptr, 0);
        return true;
    } catch (const ZException&) {
        return false;
    }
}

bool ZHasFolders(const ZString& path) {
    return !List(path, Kind::Folders, nullptr, 1).IsEmpty();
}

ZStringList ZListFolders(const ZString& path) {
    return List(path, Kind::Folders, nullptr, INT_MAX);
}

ZStringList ZListFiles(const ZString& path, ZList<ZFileFilter> filters) {
    for (ZFileFilter& filter : filters) filter.extensions.Sort();
    return List(path, Kind::Files, filters.IsEmpty() ? nullptr : &filters, INT_MAX);
}
