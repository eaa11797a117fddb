#pragma once

#include "core/files/files.h"

// How the file controls read the disk. They never use a relative path, whose meaning would depend on the
// host's current directory. The empty path is the place above "/".

inline bool ZIsAbsolutePath(const ZString& path) {
    return !path.IsEmpty() && path[0] == u'/';
}

// Where file dialogs begin: the user's documents, or else "/".
ZString ZGetFirstFolder();
// The user's documents and settings, and all that holds them, such as his home: what a slip must never
// delete.
bool ZHoldsUserData(const ZString& path);

// Whether the folder can be listed.
bool ZDirectoryIsAccessible(const ZString& path);

// Whatever lists a folder throws when that is impossible, and leaves out names that could not be used again.
bool ZHasFolders(const ZString& path);
// Sorted. A link to a folder counts as one.
ZStringList ZListFolders(const ZString& path);
// Sorted. Without filters, all files.
ZStringList ZListFiles(const ZString& path, ZList<ZFileFilter> filters = {});
