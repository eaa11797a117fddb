#include "tests/support/empty_home.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace {

constexpr const char* HomeVariable = "XDG_CONFIG_HOME";

// In memory, if possible: instances wait a second at most for a shared file, and a busy disk takes longer.
std::string MakeFolder() {
    const std::filesystem::path memory = "/dev/shm";
    const bool hasMemory = access(memory.c_str(), W_OK) == 0;
    std::string folder = (hasMemory ? memory : std::filesystem::temp_directory_path()) / "home-XXXXXX";
    if (!mkdtemp(folder.data())) throw std::runtime_error("Cannot make " + folder);
    return folder;
}

}  // namespace

EmptyHome::EmptyHome() : folder(MakeFolder()), before(getenv(HomeVariable)) {
    setenv(HomeVariable, folder.c_str(), 1);
}

EmptyHome::~EmptyHome() {
    setenv(HomeVariable, before.c_str(), 1);
    std::filesystem::remove_all(folder);
}

void EmptyHome::Write(const std::string& name, const std::string& text) const {
    const std::filesystem::path path = folder + "/" + name;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path) << text;
}
