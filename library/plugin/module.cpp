#include "plugin/module.h"

#include <memory>
#include <mutex>

#include "core/files/files.h"
#include "core/globals.h"
#include "core/library_end.h"
#include "platform/files.h"

namespace {

std::mutex moduleMutex;
int useCount = 0;
// Never destroyed: hosts close plug-ins while the process ends, or not at all.
auto& module = *new std::unique_ptr<ZModule>;

// A folder that cannot be moved, because the new one exists already or lies on another disk, is copied; when
// that fails too, it stays.
void MoveFolder(const ZString& from, const ZString& to) {
    try {
        ZRenameFile(from, to);
        return;
    } catch (const ZException&) {
    }
    ZCopy(from, to);
    ZDeleteDirectoryTree(from, false);
}

}  // namespace

ZModule* ZModule::Get() {
    return module.get();
}

ZModule::ZModule(const ZProduct& product)
    : name(ZString(ZProduct::Maker) + " " + product.name),
      path(ZString::FromUTF8(ZPlatform::GetModulePath())) {
    // Loaders call these services in every module. Here they do nothing, since the module has windows of its
    // own, and offers neither styles nor further plug-ins.
    for (const char* service :
         {"ZRegisterAllPlugins", "ZWindowsConfiguration", "ZWindowsCreateStyle", "ZWindowsRegisterStyle"})
        SetService(service, [](ZModule&, const Arguments&) { return 0; });
    ZBoundary("ZModule::Initialize", [&] { LoadResources(product); });
}

void ZModule::LoadResources(const ZProduct& product) {
    if (!product.resources.empty()) {
        ZMemoryStream pack(product.resources.data(), static_cast<int>(product.resources.size()));
        resources.LoadFromMemory(pack);
    }
    if (!resources.IsEmpty()) return;
    const ZString file = ZChangeExtension(path, "zrf");
    if (ZFileExists(file)) resources.LoadFromFile(file);
}

ZString ZModule::GetDataPath() const {
    return ZGetDataFolder(name);
}

void ZModule::SetService(const ZString& serviceName, Service service) {
    if (const int index = services.FindByName(serviceName, &NamedService::name); index >= 0)
        services.RemoveAt(index);
    services.Add({serviceName, std::move(service)});
}

intptr_t ZModule::CallService(const ZString& serviceName, const Arguments& arguments) {
    return ZBoundary("ZModule::CallService", intptr_t{-1}, [&] {
        const int index = services.FindByName(serviceName, &NamedService::name);
        return index < 0 ? -1 : services[index].call(*this, arguments);
    });
}

void ZModule::DLLLoaded(ZDynamicLibrary& library) {
    ZBoundary("ZModule::DLLLoaded", [&] {
        const ZLibraryDLLParams params{&ZLibraryLock(), library.GetPath()};
        if (auto* initialize =
                library.GetFunction<ZModule*(const ZLibraryDLLParams*)>("ZLibraryDLLInitialize"))
            library.module = initialize(&params);
    });
}

ZModuleUse::ZModuleUse(const ZProduct& product) {
    std::lock_guard guard(moduleMutex);
    if (useCount == 0) module.reset(new ZModule(product));
    ++useCount;
}

ZModuleUse::~ZModuleUse() {
    std::lock_guard guard(moduleMutex);
    if (--useCount > 0) return;
    ZRunLibraryEnd();
    module.reset();
}

ZModule* ZShareLibrary(const ZProduct& product, const ZLibraryDLLParams* params) {
    if (!params) return nullptr;
    return ZBoundary("ZLibraryDLLInitialize", static_cast<ZModule*>(nullptr), [&] {
        if (params->lock) ZSetLibraryLock(*params->lock);
        static const ZModuleUse use(product);
        // The path that the system reports is more reliable than the loader's.
        if (module->path.IsEmpty()) module->path = params->path;
        return ZModule::Get();
    });
}

ZString ZGetDataFolder(const ZString& name) {
    const ZString userData = ZGetSystemPath(ZSystemPath::UserData);
    const ZString ownFolder = ZCombinePath(userData, ZProduct::Maker);
    const ZString folder = ZNormalizePath(ZCombinePath(ownFolder, name));
    const ZString oldFolder = ZNormalizePath(ZCombinePath(userData, name));
    // Without a name the old folder would be the one that all programs share.
    if (!name.IsEmpty() && ZFileExists(oldFolder))
        ZBoundary("ZModule::GetDataPath copy previous data", [&] {
            ZCreatePath(ownFolder);
            MoveFolder(oldFolder, folder);
        });
    ZBoundary("ZModule::GetDataPath", [&] { ZCreatePath(folder); });
    return folder;
}
