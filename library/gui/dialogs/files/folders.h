#pragma once

#include "core/files/files.h"

// How the file controls read the disk. They never use a relative path, whose meaning would depend on the
// host's current directory. The empty path is the level above the root; its only entry is "/".

inline bool ZIsAbsolutePath(const ZString& path) {
    return !path.IsEmpty() && path[0] == u'/';
}

// Where file dialogs begin: the user's documents, or else "/".
ZString ZGetFirstFolder();
// Whether the path is the folder of the user's documents or settings, or contains one of them, as the home
// folder does. Such a folder must never be deleted by mistake.
bool ZHoldsUserData(const ZString& path);

// Whether the folder can be listed.
bool ZDirectoryIsAccessible(const ZString& path);

// These functions throw when the folder cannot be listed, and leave out names that are not valid UTF-8.
bool ZHasFolders(const ZString& path);
// Sorted. A symbolic link to a folder counts as a folder.
ZStringList ZListFolders(const ZString& path);
// Sorted. Without filters, all files.
ZStringList ZListFiles(const ZString& path, ZList<ZFileFilter> filters = {});
