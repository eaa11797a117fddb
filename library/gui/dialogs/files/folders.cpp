#include "gui/dialogs/files/folders.h"

#include "core/text/formatter.h"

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

}  // namespace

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
