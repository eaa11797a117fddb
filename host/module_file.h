#pragma once

#include <dlfcn.h>

#include <filesystem>
#include <memory>

// A plug-in's file, loaded as long as this object exists.
class ZModuleFile {
public:
    explicit ZModuleFile(const std::filesystem::path& path);
    ~ZModuleFile() { dlclose(handle); }
    ZModuleFile(const ZModuleFile&) = delete;
    ZModuleFile& operator=(const ZModuleFile&) = delete;

    // Null when the file exports no such function.
    template <typename Function>
    Function* Find(const char* name) const {
        return reinterpret_cast<Function*>(dlsym(handle, name));
    }
    void* GetHandle() const { return handle; }

private:
    void* handle;
};

// The file of a plug-in given by name or path, as ZLoadPlugin takes it.
std::filesystem::path ZFindModule(const std::string& nameOrPath);
