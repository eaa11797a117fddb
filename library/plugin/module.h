#pragma once

#include "core/files/resource_package.h"
#include "plugin/product.h"

// The loaded module itself: its resources, and its folder for what the user stores.
class ZModule {
public:
    // Null when no plug-in of the module lives.
    static ZModule* Get();

    // Maker and product.
    const ZString& GetName() const { return name; }
    ZString GetDataPath() const;
    ZResourcePackage& GetResources() { return resources; }

private:
    friend class ZModuleUse;
    explicit ZModule(const ZProduct& product);
    void LoadResources(const ZProduct& product);

    ZString name;
    ZResourcePackage resources;
};

// Every plug-in holds one. The first starts the module, and the last ends it: nothing is left running then,
// and the next one starts it anew.
class ZModuleUse {
public:
    explicit ZModuleUse(const ZProduct& product);
    ~ZModuleUse();
    ZModuleUse(const ZModuleUse&) = delete;
    ZModuleUse& operator=(const ZModuleUse&) = delete;
};

// For a program that is built on this library itself and loads the module: both use its lock from then on. To
// be called before anything else; the module lives until the process ends.
ZModule* ZShareLibrary(const ZProduct& product, ZSynchronizer* lock);

// The user's folder for something of that name. A folder that an older version left elsewhere is moved there.
ZString ZGetDataFolder(const ZString& name);
