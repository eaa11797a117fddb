#include "host/module_file.h"

#include <stdexcept>
#include <vector>

namespace fs = std::filesystem;

namespace {

// Where our plug-ins are built, beside this program, and where they are installed.
std::vector<fs::path> GetFolders() {
    std::vector<fs::path> folders = {fs::read_symlink("/proc/self/exe").parent_path().parent_path() /
                                     "plugins"};
    if (const char* home = std::getenv("HOME")) folders.push_back(fs::path(home) / ".vst");
    return folders;
}

}  // namespace

ZModuleFile::ZModuleFile(const fs::path& path) : handle(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL)) {
    if (!handle) throw std::runtime_error("The plug-in cannot be loaded: " + std::string(dlerror()));
}

fs::path ZFindModule(const std::string& nameOrPath) {
    const fs::path path = nameOrPath;
    if (path.has_parent_path() || path.has_extension()) {
        if (!fs::exists(path)) throw std::runtime_error("There is no file \"" + nameOrPath + "\".");
        // Without the slash that shells add to a folder.
        const fs::path file = fs::canonical(path);
        if (!fs::is_directory(file)) return file;
        return file / "Contents" / "x86_64-linux" / file.stem().concat(".so");
    }
    for (const fs::path& folder : GetFolders()) {
        const fs::path file = folder / (nameOrPath + ".so");
        if (fs::exists(file)) return file;
    }
    throw std::runtime_error("There is no plug-in \"" + nameOrPath +
                             "\". The path of its file would do too.");
}
