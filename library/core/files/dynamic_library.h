#pragma once

#include "core/text/string.h"

// A shared library loaded while the program runs; released with the object.
class ZDynamicLibrary {
public:
    ZDynamicLibrary() = default;
    explicit ZDynamicLibrary(const ZString& libraryPath) { Load(libraryPath); }
    ~ZDynamicLibrary() { Release(); }
    ZDynamicLibrary(const ZDynamicLibrary&) = delete;
    ZDynamicLibrary& operator=(const ZDynamicLibrary&) = delete;

    void Load(const ZString& libraryPath);
    void Release();
    const ZString& GetPath() const { return path; }

    // The address of an exported function, null when there is none of that name.
    template <typename Function>
    Function* GetFunction(const ZString& name) const {
        return reinterpret_cast<Function*>(FindSymbol(name));
    }

private:
    void* FindSymbol(const ZString& name) const;

    ZString path;
    void* handle = nullptr;
};
