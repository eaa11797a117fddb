#include "core/files/dynamic_library.h"

#include <dlfcn.h>

#include "core/exception.h"
#include "core/text/formatter.h"

void ZDynamicLibrary::Load(const ZString& libraryPath) {
    Release();
    handle = dlopen(libraryPath.ToStdString().c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!handle) {
        const ZString reason = ZString::FromUTF8(dlerror());
        throw ZException(ZFormat(ZTranslate("Could not load library \"{0}\"."), libraryPath) + " " + reason);
    }
    path = libraryPath;
}

void ZDynamicLibrary::Release() {
    if (handle) dlclose(handle);
    handle = nullptr;
    module = nullptr;
}

void ZDynamicLibrary::CheckLoaded() const {
    if (!handle) throw ZException("Dynamic link library has not been loaded.");
}

void* ZDynamicLibrary::FindSymbol(const ZString& name) const {
    CheckLoaded();
    return dlsym(handle, name.ToStdString().c_str());
}

intptr_t ZDynamicLibrary::CallService(const ZString& name,
                                      const ZServiceProvider::Arguments& arguments) const {
    CheckLoaded();
    if (!module) throw ZException("The library does not support Tarvick service access.");
    return module->CallService(name, arguments);
}
