#pragma once

#include <array>

#include "core/text/string.h"

// The functions that a module built on this library offers, by name, to the program that has loaded it.
class ZServiceProvider {
public:
    using Arguments = std::array<intptr_t, 4>;
    // The case of the name does not matter. -1 when there is no such service.
    virtual intptr_t CallService(const ZString& name, const Arguments& arguments) = 0;

protected:
    ~ZServiceProvider() = default;
};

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

    // Throws when `module` is null.
    intptr_t CallService(const ZString& name, const ZServiceProvider::Arguments& arguments = {}) const;

    // The services of a module that is built on our class library, once ZModule::DLLLoaded has started it.
    ZServiceProvider* module = nullptr;

private:
    void CheckLoaded() const;
    void* FindSymbol(const ZString& name) const;

    ZString path;
    void* handle = nullptr;
};
