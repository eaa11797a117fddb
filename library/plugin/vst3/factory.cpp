#include "plugin/vst3/factory.h"

#include <atomic>

#include "plugin/shell/product_shell.h"
#include "plugin/vst3/adapter.h"
#include "plugin/vst3/text.h"

namespace Vst3 {

namespace {

// One for each module, and never destroyed: hosts may hold it until the process ends.
class Factory final : public IPluginFactory2 {
public:
    explicit Factory(const ZProduct& moduleProduct) : product(moduleProduct) {}

    Result queryInterface(const Identifier& iid, void** object) override {
        const bool isKnown = iid == FUnknown::Id || iid == IPluginFactory::Id || iid == IPluginFactory2::Id;
        *object = isKnown ? this : nullptr;
        if (!isKnown) return kNoInterface;
        addRef();
        return kResultOk;
    }
    uint32_t addRef() override { return ++references; }
    uint32_t release() override { return --references; }

    Result getFactoryInfo(PFactoryInfo* info) override {
        *info = {.flags = PFactoryInfo::Unicode};
        ZCopyText(ZProduct::Maker, info->vendor);
        return kResultOk;
    }

    int32_t countClasses() override { return 1; }

    Result getClassInfo(int32_t index, PClassInfo* info) override {
        if (index != 0) return kInvalidArgument;
        *info = {.cid = GetClassIdentifier(), .cardinality = PClassInfo::ManyInstances};
        ZCopyText(PClassInfo::AudioModule, info->category);
        ZCopyText(product.name, info->name);
        return kResultOk;
    }

    Result getClassInfo2(int32_t index, PClassInfo2* info) override {
        if (index != 0) return kInvalidArgument;
        *info = {};
        getClassInfo(index, info);
        ZCopyText(product.vst3Category, info->subCategories);
        ZCopyText(ZProduct::Maker, info->vendor);
        ZCopyText(ZProduct::Version, info->version);
        ZCopyText("VST 3.0.2", info->sdkVersion);
        return kResultOk;
    }

    Result createInstance(const Identifier& cid, const Identifier& iid, void** object) override {
        *object = nullptr;
        if (cid != GetClassIdentifier()) return kNoInterface;
        return ZBoundary("VST3 Plugin main", kInternalError, [&] {
            std::unique_ptr<ZAudioPlugin> plugin = ZCreateProductShell(product);
            if (!plugin) return kInternalError;
            auto* const adapter = new ZAudioPluginVST3Adapter(std::move(plugin));
            const Result result = adapter->queryInterface(iid, object);
            adapter->release();
            return result;
        });
    }

private:
    Identifier GetClassIdentifier() const {
        return {ZProduct::MakerIdentifier[0], ZProduct::MakerIdentifier[1], product.identifier,
                product.identifier};
    }

    const ZProduct& product;
    std::atomic<uint32_t> references = 0;
};

}  // namespace

IPluginFactory* ZGetPluginFactory(const ZProduct& product) {
    static auto& factory = *new Factory(product);
    factory.addRef();
    return &factory;
}

}  // namespace Vst3
