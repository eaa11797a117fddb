#include "gui/controls/usage.h"

#include "core/xml/xml_item.h"

void ZDescribeControl(ZXMLItem& item, const char* name, const char* description) {
    item.SetAttribute("controlname", ZTranslate(name));
    item.SetAttribute("control", ZTranslate(description));
}

void ZAddUsageLines(ZXMLItem& item, std::initializer_list<const char*> lines) {
    for (const char* line : lines) item.AddSubItem("controlitem")->SetText(ZTranslate(line));
}
