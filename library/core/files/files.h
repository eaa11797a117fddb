#pragma once

#include <filesystem>
#include <functional>

#include "core/files/path.h"

// Folders, files and the programs that open them. Failures throw with the system's own reason at the end of
// the message.

// Makes a path absolute, with '/' as separator and none at the end. The empty path stays empty: it stands for
// the level above the root "/".
ZString ZNormalizePath(const ZString& path);
ZString ZGetCurrentDirectory();

enum class ZSystemPath {
    SharedData = 0,
    UserData = 1,
    SharedDocuments = 2,  // the system has no such folder, so these are the user's too
    Documents = 3,
    Desktop = 11,
    Fonts = 13,
    Temporary = 14,
};
ZString ZGetSystemPath(ZSystemPath kind);

bool ZFileExists(const ZString& path);
bool ZDirectoryExists(const ZString& path);
void ZCreateDirectory(const ZString& path);
// Also creates missing parent folders.
void ZCreatePath(const ZString& path);
// Never replaces an existing target.
void ZRenameFile(const ZString& from, const ZString& to);
void ZDeleteFile(const ZString& path);
void ZRemoveDirectory(const ZString& path);
// Calls back for everything below the path, a folder after its contents; links are not followed.
void ZWalkDirectoryTree(const ZString& path,
                        const std::function<void(const ZString& path, bool isDirectory)>& callback,
                        bool keepRoot);
void ZDeleteDirectoryTree(const ZString& path, bool keepRoot);
// A file or a whole folder. Links are copied as links.
void ZCopy(const ZString& from, const ZString& to);

// A file type: its description and its extensions, which must be sorted. Without any it accepts every file.
struct ZFileFilter {
    ZString description;
    ZStringList extensions;
};

struct ZDirectoryEntry {
    ZString name;
    bool isDirectory = false;
    // A symbolic link. A link to a folder also counts as a folder, but recursive functions do not enter it.
    bool isLink = false;
    // The name on the disk is not valid UTF-8. What is left of it in `name` may be the name of another file.
    bool isNameDamaged = false;
};

// Walks one folder, entry by entry, in no particular order.
class ZFileLister {
public:
    ZFileLister(const ZString& path, bool includeDirectories, bool includeFiles,
                const ZList<ZFileFilter>* filters = nullptr);
    // False at the end.
    bool Next(ZDirectoryEntry& entry);

private:
    std::filesystem::directory_iterator next;
    bool isAboveRoot;
    bool includeDirectories;
    bool includeFiles;
    const ZList<ZFileFilter>* filters;
};

struct ZFileListRequest {
    bool includeDirectories = false;
    bool includeFiles = true;
    // The folder that the results are relative to; empty = full paths.
    ZString base{};
    ZString path{};
    bool recursive = false;
    const ZList<ZFileFilter>* filters = nullptr;
    // Answers whether to list a folder; when empty, all are listed.
    std::function<bool(const ZString& path)> listDirectory{};
};
// Appends to the result; sorted unless recursive.
void ZGetFileList(const ZFileListRequest& request, ZStringList& result);

// Starts a program, or opens a document with the user's program for it. The exit code when waiting, else 0.
int ZRunFile(const ZString& file, const ZStringList* arguments, const ZString& workingDirectory, bool wait);
void ZOpenURL(const ZString& address);
void ZOpenMailClient(const ZString& address, const ZString& subject);
