#include "core/files/files.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "core/network/http.h"
#include "core/streams/file_stream.h"
#include "core/system_error.h"
#include "core/text/formatter.h"
#include "platform/files.h"
#include "platform/process.h"

namespace fs = std::filesystem;

namespace {

template <typename... Arguments>
[[noreturn]] void ThrowSystemError(const char* message, const Arguments&... arguments) {
    const ZString reason = ZGetLastErrorText();
    throw ZException(ZFormat(ZTranslate(message), arguments...) + " " + reason);
}

// The file type (S_IFMT) of the path itself: links are not followed. 0 when nothing is there.
mode_t GetFileType(const ZString& path) {
    std::string name = path.ToStdString();
    // With a '/' at the end, lstat would follow a link.
    while (name.size() > 1 && name.back() == '/') name.pop_back();
    struct stat status;
    return lstat(name.c_str(), &status) == 0 ? status.st_mode & S_IFMT : 0;
}

bool IsEmptyOrRoot(const ZString& path) {
    std::error_code ignored;
    return path.IsEmpty() ||
           (GetFileType(path) == S_IFDIR && fs::canonical(path.ToStdString(), ignored) == "/");
}

// The complete list, since callers may change the folder while they go through it. Throws for a name that is
// not valid UTF-8: what is left of it may be "..", which would lead out of the folder.
ZStringList ListNames(const ZString& path) {
    ZStringList names;
    ZFileLister lister(path, true, true);
    for (ZDirectoryEntry entry; lister.Next(entry);) {
        if (entry.isNameDamaged) {
            errno = EILSEQ;
            ThrowSystemError("Could not access path \"{0}\" to get file list.", path);
        }
        names.Add(entry.name);
    }
    return names;
}

bool IsAccepted(const ZString& name, const ZList<ZFileFilter>* filters) {
    if (!filters) return true;
    const ZString extension = ZGetExtension(name);
    return std::ranges::any_of(*filters, [&](const ZFileFilter& filter) {
        return filter.extensions.IsEmpty() || filter.extensions.FindSorted(extension) >= 0;
    });
}

}  // namespace

ZString ZNormalizePath(const ZString& path) {
    if (path.IsEmpty()) return path;
    ZString result = path;
    result.ReplaceChar(u'\\', "/");
    if (result[0] != u'/') result = ZCombinePath(ZGetCurrentDirectory(), result);
    if (result.Length() > 1 && result[result.Length() - 1] == u'/') result.Erase(result.Length() - 1, 1);
    return result;
}

ZString ZGetCurrentDirectory() {
    std::error_code error;
    const std::string path = fs::current_path(error).string();
    errno = error.value();
    if (error) ThrowSystemError("Could not retrieve system path.");
    return ZString::FromUTF8(path);
}

ZString ZGetSystemPath(ZSystemPath kind) {
    std::string path;
    std::error_code error;
    switch (kind) {
        case ZSystemPath::SharedData:
            path = "/usr/share";
            break;
        case ZSystemPath::UserData:
            path = ZPlatform::GetUserDataFolder();
            break;
        case ZSystemPath::SharedDocuments:
        case ZSystemPath::Documents:
            path = ZPlatform::GetDocumentsFolder();
            break;
        case ZSystemPath::Desktop:
            path = ZPlatform::GetDesktopFolder();
            break;
        case ZSystemPath::Fonts:
            path = "/usr/share/fonts";
            break;
        case ZSystemPath::Temporary:
            path = fs::temp_directory_path(error).string();
            if (error) path = "/tmp";
            break;
    }
    if (path.empty()) {
        errno = ENOENT;
        ThrowSystemError("Could not retrieve system path.");
    }
    return ZNormalizePath(ZString::FromUTF8(path));
}

bool ZFileExists(const ZString& path) {
    return path.IsEmpty() || access(path.ToStdString().c_str(), F_OK) == 0;
}

bool ZDirectoryExists(const ZString& path) {
    struct stat status;
    return path.IsEmpty() || (stat(path.ToStdString().c_str(), &status) == 0 && S_ISDIR(status.st_mode));
}

void ZCreateDirectory(const ZString& path) {
    if (ZDirectoryExists(path) || mkdir(path.ToStdString().c_str(), 0777) == 0) return;
    // Another instance may have created the folder meanwhile.
    const int error = errno;
    if (error == EEXIST && ZDirectoryExists(path)) return;
    errno = error;
    ThrowSystemError("Could not create path \"{0}\".", path);
}

void ZCreatePath(const ZString& path) {
    if (ZDirectoryExists(path)) return;
    for (int slash = path.FindChar(u'/'); slash >= 0; slash = path.FindChar(u'/', slash + 1))
        ZCreateDirectory(path.SubString(0, slash));
    ZCreateDirectory(path);
}

void ZRenameFile(const ZString& from, const ZString& to) {
    if (from == to) return;
    if (!ZPlatform::RenameWithoutReplacing(from.ToStdString(), to.ToStdString()))
        ThrowSystemError("Could not rename file \"{0}\" to \"{1}\".", from, to);
}

void ZDeleteFile(const ZString& path) {
    if (unlink(path.ToStdString().c_str()) != 0) ThrowSystemError("Could not delete file \"{0}\".", path);
}

void ZRemoveDirectory(const ZString& path) {
    if (rmdir(path.ToStdString().c_str()) != 0) ThrowSystemError("Could not remove directory \"{0}\".", path);
}

void ZWalkDirectoryTree(const ZString& path,
                        const std::function<void(const ZString& path, bool isDirectory)>& callback,
                        bool keepRoot) {
    if (GetFileType(path) != S_IFDIR) {
        callback(path, false);
        return;
    }
    for (const ZString& name : ListNames(path)) ZWalkDirectoryTree(ZCombinePath(path, name), callback, false);
    if (!keepRoot) callback(path, true);
}

void ZDeleteDirectoryTree(const ZString& path, bool keepRoot) {
    if (IsEmptyOrRoot(path)) {
        errno = EPERM;
        ThrowSystemError("Could not remove directory \"{0}\".", path);
    }
    const auto remove = [](const ZString& item, bool isDirectory) {
        isDirectory ? ZRemoveDirectory(item) : ZDeleteFile(item);
    };
    ZWalkDirectoryTree(path, remove, keepRoot);
}

namespace {

void CopyLink(const ZString& from, const ZString& to) {
    std::error_code error;
    if (GetFileType(to) == S_IFLNK) ZDeleteFile(to);
    fs::copy_symlink(from.ToStdString(), to.ToStdString(), error);
    errno = error.value();
    if (error) ThrowSystemError("Could not create path \"{0}\".", to);
}

void CopyAny(const ZString& from, const ZString& to) {
    const mode_t type = GetFileType(from);
    if (type == S_IFLNK) return CopyLink(from, to);
    if (type != S_IFDIR) return ZCopyFile(from, to);

    ZCreatePath(to);
    for (const ZString& name : ListNames(from)) CopyAny(ZCombinePath(from, name), ZCombinePath(to, name));
}

}  // namespace

void ZCopy(const ZString& from, const ZString& to) {
    std::error_code ignored;
    const std::string source = fs::weakly_canonical(from.ToStdString(), ignored).string();
    const std::string target = fs::weakly_canonical(to.ToStdString(), ignored).string();
    if (source == target && !source.empty()) return;
    // A folder copied into itself would never end.
    const bool isInside = GetFileType(from) == S_IFDIR && target.starts_with(source + "/");
    if (IsEmptyOrRoot(from) || IsEmptyOrRoot(to) || isInside) {
        errno = EPERM;
        ThrowSystemError("Could not create path \"{0}\".", to);
    }
    CopyAny(from, to);
}

ZFileLister::ZFileLister(const ZString& path, bool withDirectories, bool withFiles,
                         const ZList<ZFileFilter>* fileFilters)
    : isAboveRoot(path.IsEmpty()),
      includeDirectories(withDirectories),
      includeFiles(withFiles),
      filters(fileFilters) {
    if (isAboveRoot) return;
    std::error_code error;
    next = fs::directory_iterator(path.ToStdString(), error);
    errno = error.value();
    if (error) ThrowSystemError("Could not access path \"{0}\" to get file list.", path);
}

bool ZFileLister::Next(ZDirectoryEntry& entry) {
    if (isAboveRoot) {
        isAboveRoot = false;
        entry = {"/", true, false};
        return includeDirectories;
    }
    while (next != fs::directory_iterator()) {
        std::error_code ignored;
        const std::string name = next->path().filename().string();
        entry.name = ZString::FromUTF8(name);
        entry.isNameDamaged = entry.name.ToStdString() != name;
        entry.isDirectory = next->is_directory(ignored);
        entry.isLink = next->is_symlink(ignored);
        next.increment(ignored);
        if (entry.isDirectory ? includeDirectories : includeFiles && IsAccepted(entry.name, filters))
            return true;
    }
    return false;
}

namespace {

void ListDirectory(const ZFileListRequest& request, const ZString& path, const ZString& prefix,
                   ZStringList& result) {
    if (request.listDirectory && !request.listDirectory(path)) return;
    ZFileLister lister(path, request.includeDirectories || request.recursive, request.includeFiles,
                       request.filters);
    for (ZDirectoryEntry entry; lister.Next(entry);) {
        if (entry.isNameDamaged) continue;
        const ZString shown = ZCombinePath(prefix, entry.name);
        if (!entry.isDirectory || request.includeDirectories) result.Add(shown);
        if (entry.isDirectory && !entry.isLink && request.recursive)
            ListDirectory(request, ZCombinePath(path, entry.name), shown, result);
    }
}

}  // namespace

void ZGetFileList(const ZFileListRequest& request, ZStringList& result) {
    const ZString path = ZNormalizePath(request.path);
    const ZString prefix =
        request.base.IsEmpty() ? path : ZGetRelativePath(path, ZNormalizePath(request.base));
    if (ZDirectoryExists(path)) {
        ListDirectory(request, path, prefix, result);
        if (!request.recursive) result.Sort();
    } else if (request.includeFiles && ZFileExists(path) && IsAccepted(path, request.filters)) {
        result.Add(prefix);
    }
}

int ZRunFile(const ZString& file, const ZStringList* arguments, const ZString& workingDirectory, bool wait) {
    const std::string folder = workingDirectory.ToStdString();
    std::vector<std::string> command = {file.ToStdString()};
    if (arguments)
        for (const ZString& argument : *arguments) command.push_back(argument.ToStdString());
    if (const auto exitCode = ZPlatform::RunProgram(command, folder, wait)) return *exitCode;

    // The file could not be run, so it may be a document: open it with the user's program for that.
    std::error_code ignored;
    const fs::path document = fs::absolute(fs::path(folder) / command[0], ignored);
    if (!file.IsEmpty() && fs::exists(document, ignored))
        if (const auto exitCode = ZPlatform::RunProgram({"xdg-open", document.string()}, folder, wait))
            return *exitCode;
    ThrowSystemError("Could not execute file \"{0}\".", file);
}

void ZOpenURL(const ZString& address) {
    const ZString full = address.FindChar(u':') < 0 ? "http://" + address : address;
    if (!ZPlatform::RunProgram({"xdg-open", full.ToStdString()}, {}, false))
        ThrowSystemError("Could not execute file \"{0}\".", full);
}

void ZOpenMailClient(const ZString& address, const ZString& subject) {
    const ZString encoded = ZEncodeFormValue(subject);
    ZOpenURL("mailto:" + address + (encoded.IsEmpty() ? "" : "?subject=") + encoded);
}
