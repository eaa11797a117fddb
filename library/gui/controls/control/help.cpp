#include "core/xml/xml_item.h"
#include "gui/controls/control.h"
#include "gui/window/gui_context.h"

void ZControl::DescribeUsage(ZXMLItem& item) {
    if (!help.IsEmpty()) item.SetAttribute("info", help);
}

void ZControl::ShowHelp(int mode, ZControl& control) {
    if (!IsWindow()) return window->ShowHelp(mode, control);
    const ZGUIContext* const context = ZGUIContext::Get();
    if (context && context->showHelp) context->showHelp(mode, control);
}

void ZControl::OnHelpButton() {
    constexpr uint8_t AllKeys = ZModifier::Control | ZModifier::Alt | ZModifier::Shift;
    const auto& generateDocumentation = ZGUIContext::Get()->generateDocumentation;
    if ((GetKeyModifiers() & AllKeys) == AllKeys && generateDocumentation)
        return generateDocumentation(*this);
    ShowHelp(1, *this);
}
