#pragma once

#include "gui/inputs/text/edit.h"

// An edit with a button that offers a menu of usual texts. Choosing one posts no notifyEvent.
class ZComboEdit : public ZEdit {
public:
    explicit ZComboEdit(ZControl* parentControl, const ZString& controlId = {},
                        const ZString& initialText = {});
    ~ZComboEdit() override;

    const ZStringList& GetItems() const { return items; }
    void SetItems(const ZStringList& texts) { items = texts; }

    void LoadFromXml(const ZXMLItem& item) override;
    bool OnEvent(const ZSystemEvent& event) override;
    void DescribeUsage(ZXMLItem& item) override;

private:
    void ShowMenu();
    void OnMenuItem();

    ZStringList items;
    std::unique_ptr<ZMenu> menu;
};
