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

}  // namespace ZPlatform
