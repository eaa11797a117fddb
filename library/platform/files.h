#pragma once

#include <string>

// Folders and files as the system itself knows them. Paths are UTF-8; a failure leaves its reason in errno.
namespace ZPlatform {

// Where programs keep the user's settings; empty when the user has no home.
std::string GetUserDataFolder();
// The user's folders as the desktop environment defines them; empty when the user has no home.
std::string GetDocumentsFolder();
std::string GetDesktopFolder();
// The file that holds this code: the plug-in's own module, not the host's program.
std::string GetModulePath();
// Renames a file or folder, and fails when the new name is taken.
bool RenameWithoutReplacing(const std::string& from, const std::string& to);

// Locks a folder while the object exists: others that lock it wait, in this process and in every other. Hold
// it while you read a file, change it and write it back, so that no other instance writes in between. After a
// second the constructor goes on without the lock, as it does on file systems without locks: a program that
// hangs must not keep the user from saving.
class FolderLock {
public:
    explicit FolderLock(const std::string& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    const int descriptor;
};

}  // namespace ZPlatform
