#pragma once

#include <functional>

#include "core/files/dynamic_library.h"
#include "core/files/resource_package.h"
#include "plugin/product.h"

// What a loader that is built on this library hands to a module's ZLibraryDLLInitialize. The lock outlives
// the module.
struct ZLibraryDLLParams {
    ZSynchronizer* lock = nullptr;
    ZString path;  // under which the module was loaded
};

// The loaded module itself: its resources, its folder for what the user stores, and the services that it
// offers to a loader.
class ZModule final : public ZServiceProvider {
public:
    using Service = std::function<intptr_t(ZModule& module, const Arguments& arguments)>;

    // Null when no plug-in of the module lives.
    static ZModule* Get();

    // Maker and product.
    const ZString& GetName() const { return name; }
    ZString GetDataPath() const;
    // The module's own file.
    const ZString& GetPath() const { return path; }
    ZResourcePackage& GetResources() { return resources; }

    // Adds a service, or replaces the one of that name. Not thread-safe: only before any service is called.
    void SetService(const ZString& serviceName, Service service);
    intptr_t CallService(const ZString& serviceName, const Arguments& arguments) override;
    // The loader's side: starts a library that is built on this one, so that its services can be called. Does
    // nothing to any other library.
    static void DLLLoaded(ZDynamicLibrary& library);

private:
    friend class ZModuleUse;
    friend ZModule* ZShareLibrary(const ZProduct& product, const ZLibraryDLLParams* params);
    struct NamedService {
        ZString name;
        Service call;
    };

    explicit ZModule(const ZProduct& product);
    void LoadResources(const ZProduct& product);

    ZString name;
    ZString path;
    ZResourcePackage resources;
    ZList<NamedService> services;
};

// Every plug-in holds one. The first starts the module, and the last ends it, so that nothing is left
// running. The next plug-in starts it again.
class ZModuleUse {
public:
    explicit ZModuleUse(const ZProduct& product);
    ~ZModuleUse();
    ZModuleUse(const ZModuleUse&) = delete;
    ZModuleUse& operator=(const ZModuleUse&) = delete;
};

// For a program that is built on this library itself and loads the module: both use the program's lock from
// then on. To be called before anything else; the module lives until the process ends.
ZModule* ZShareLibrary(const ZProduct& product, const ZLibraryDLLParams* params);

// The user's data folder of that name. A folder that an older version left elsewhere is moved there.
ZString ZGetDataFolder(const ZString& name);
