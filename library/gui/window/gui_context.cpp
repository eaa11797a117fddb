#include "gui/window/gui_context.h"

#include <atomic>

namespace {
constinit std::atomic<ZGUIContext*> context = nullptr;
}

ZGUIContext::ZGUIContext() {
    context = this;
}

ZGUIContext::~ZGUIContext() {
    context = nullptr;
}

ZGUIContext* ZGUIContext::Get() {
    return context;
}
