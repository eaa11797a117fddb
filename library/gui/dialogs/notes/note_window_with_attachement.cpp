#include "gui/dialogs/notes/note_window_with_attachement.h"

#include "core/streams/memory_stream.h"
#include "core/xml/xml_item.h"
#include "gui/controls/layouts/layout_grid.h"
#include "gui/controls/layouts/layout_occupy_border.h"
#include "gui/controls/widgets/button_bars.h"
#include "gui/controls/widgets/static.h"
#include "gui/dialogs/notes/note_form.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/inputs/text/edit.h"

namespace {

ZContent MakeInfo() {
    ZContent info(ZTranslate("If you click Ok, current settings will be sent to Tarvick. We can then make "
                             "them public in the next version or even create a template from them. You can "
                             "specify info about yourself, which may be seen by all users of the preset. "
                             "Creators of good presets may also be awarded free software."),
                  ZStdBitmap::Notice);
    info.Edit().textOptions = ZTextLayoutBits::Justified | ZTextLayoutBits::VerticalCentre;
    return info;
}

}  // namespace

ZNoteWindowWithAttachement::ZNoteWindowWithAttachement(const ZString& windowId, const ZString& title)
    : ZWindow(nullptr, windowId, ZTitleOr(title, "Submit preset")) {
    auto& info = AddLayout<ZLayoutTop>().Add<ZStaticMultiLine>("info", MakeInfo());
    info.layoutRatioX = info.layoutRatioY = 100;
    info.minimalClientWidth = 300;
    info.plasticAdaptSize = true;

    AddLayout<ZLayoutOccupyBorder>(0, 8, 0, 8);
    AddLayout<ZLayoutGrid>(2);
    nameEdit = AddField("name", "Name");
    emailEdit = AddField("email", "E-mail");
    websiteEdit = AddField("www", "Website");
    noteEdit = AddField("note", "Notes");

    // Made last, so that the focus begins in the fields.
    ZOkCancelButtonBar(*this, true).layout->MoveToFront();
}

ZEdit* ZNoteWindowWithAttachement::AddField(const ZString& fieldId, const char* label) {
    auto& edit = Add<ZEdit>(fieldId);
    edit.hintText = ZTranslate("Not required");
    AddLabeledControl(ZTranslate(label), edit);
    return &edit;
}

void ZNoteWindowWithAttachement::StoreSenderInfo(ZXMLItem& item) const {
    const std::pair<const char*, ZEdit*> fields[] = {
        {"Name", nameEdit}, {"Email", emailEdit}, {"WWW", websiteEdit}};
    for (const auto& [attribute, edit] : fields)
        if (!edit->GetText().IsEmpty()) item.SetAttribute(attribute, edit->GetText());
    if (!noteEdit->GetText().IsEmpty()) item.SetText(noteEdit->GetText());
}

ZString ZNoteWindowWithAttachement::DescribeSender() const {
    const std::pair<const char*, ZEdit*> fields[] = {
        {"Name: ", nameEdit}, {"E-mail: ", emailEdit}, {"WWW: ", websiteEdit}, {"Notes: ", noteEdit}};
    ZString text = "TESTING PRESET\n";
    for (const auto& [label, edit] : fields)
        if (!edit->GetText().IsEmpty()) text += label + edit->GetText() + "\n";
    return text;
}

bool ZNoteWindowWithAttachement::SendItem(const ZXMLItem& document, const ZString& address,
                                          const ZString& subject, const ZString& verification,
                                          const ZString& fileName) {
    ZMemoryStream attachment;
    document.Save(attachment, ZXMLFormat::Indented);
    return Submit(attachment, address, subject, verification, fileName);
}

bool ZNoteWindowWithAttachement::Submit(ZStream& attachment, const ZString& address, const ZString& subject,
                                        const ZString& verification, const ZString& fileName) {
    return ZPostNoteForm({.address = address,
                          .subject = subject,
                          .verification = verification,
                          .text = DescribeSender(),
                          .email = emailEdit->GetText(),
                          .attachmentName = fileName,
                          .attachment = attachment.ReadAllAsHex(true),
                          .isAttachmentHex = true},
                         *this);
}
