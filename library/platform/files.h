#pragma once

#include <string>

// Folders and files as the system itself knows them. Paths are UTF-8; a failure leaves its reason in errno.
namespace ZPlatform {

// Where programs keep the user's settings; empty when the user has no home.
std::string GetUserDataFolder();
// Where the user's desktop environment has put them; empty when the user has no home.
std::string GetDocumentsFolder();
std::string GetDesktopFolder();
// The file that holds this code: the plug-in's own module, not the host's program.
std::string GetModulePath();
// Renames a file or folder, and fails when the new name is taken.
bool RenameWithoutReplacing(const std::string& from, const std::string& to);

// While it lives, whoever else asks for the same folder waits, in this process or in another. That is for
// reading a file, changing it and writing it back: between the two, nobody else may have written it.
// After a second it goes on without the lock, as it does where there are none. A program that hangs must not
// keep the user from saving.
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
