#include "editor/maker/maker_contact.h"

#include "core/date_time.h"
#include "core/files/files.h"
#include "core/scoped_value.h"
#include "core/text/formatter.h"
#include "editor/frame/editor_frame.h"
#include "editor/maker/maker_addresses.h"
#include "gui/dialogs/notes/note_window.h"
#include "gui/dialogs/notes/note_window_with_attachement.h"
#include "gui/dialogs/web_request.h"
#include "gui/inputs/boxes/failure.h"
#include "gui/inputs/boxes/messages.h"
#include "gui/inputs/text/edit.h"
#include "values/store_context.h"

namespace {

bool IsConfirmed(ZControl& form, ZControl& owner) {
    return form.ShowModal(&owner) == static_cast<int>(ZModalValue::OK);
}

ZString GetVerification(const ZMakerAddresses& maker) {
    return ZMakeFormVerification(maker.formKey, ZDateTime::GetCurrentUTC());
}

}  // namespace

ZMakerContact::ZMakerContact(ZEditorFrame& editorFrame)
    : frame(editorFrame), product(frame.shell.GetProduct().name) {}

void ZMakerContact::CheckForUpdates() {
    if (isCheckingForUpdates) return;
    const ZMakerAddresses maker;
    const std::optional<ZString> latest = AskLatestVersion(maker);
    if (!latest) return;
    if (latest->EqualsNoCase(ZProduct::Version))
        return ZShowInformationMessage(ZTranslate("No new updates have been found."), &frame);

    const ZString question =
        ZTranslate("There is a newer version {0} available. Would you like to proceed to the download page?");
    if (ZAskYesNoQuestion(ZFormat(question, *latest), &frame)) ZOpenURL(maker.GetDownloadPage(product));
}

std::optional<ZString> ZMakerContact::AskLatestVersion(const ZMakerAddresses& maker) {
    const ZScopedValue checking(isCheckingForUpdates, true);
    try {
        const auto reply = ZSendWebRequest(
            {.address = maker.GetUpdatePage(), .fields = {{"cmd", "check"}, {"product", product}}}, frame);
        if (!reply) return std::nullopt;
        if (reply->IsSuccess())
            return reply->GetLine(0).EqualsNoCase("OK") ? reply->GetLine(1) : ZString(ZProduct::Version);
    } catch (const ZException&) {
        // Reported below, like an error status.
    }
    throw ZException(
        ZTranslate("Couldn't connect to Tarvick server. Please check your internet connection."));
}

void ZMakerContact::OpenProductPage() {
    ZOpenURL(ZMakerAddresses().GetProductPage(product));
}

void ZMakerContact::OpenTutorials() {
    ZOpenURL(ZMakerAddresses().GetTutorialsPage());
}

void ZMakerContact::OpenMailClient() {
    try {
        ZOpenMailClient(ZMakerAddresses().supportAddress, product);
    } catch (const ZException&) {
        ZShowInformationMessage(
            ZTranslate("Could not open your mail client. There is probably none configured in your system."),
            &frame);
    }
}

void ZMakerContact::OpenContactForm() {
    const ZMakerAddresses maker;
    ZContent info(ZTranslate("You can use this form to contact Tarvick directly. You can present your notes, "
                             "opinions, ideas, bugs or just anything you want our people to know. This way "
                             "we would like to improve our software as much as possible!"),
                  ZStdBitmap::Notice);
    info.Edit().textOptions = ZTextLayoutBits::Justified | ZTextLayoutBits::VerticalCentre;
    ZNoteWindow form(&frame, "note", {}, &info);
    const ZControlPointer alive(&frame);
    // After a failure the form opens again with its text, so that the user need not write it twice.
    while (alive && IsConfirmed(form, frame)) {
        bool isPosted = false;
        const auto submit = [&] {
            isPosted = form.Submit(maker.GetSubmissionPage(), GetSubject("prog"), GetVerification(maker));
        };
        if (!ZRunAndTellFailure(frame, submit)) continue;
        if (isPosted) ZShowInformationMessage(ZTranslate("Your note has successfully been posted."), &frame);
        return;
    }
}

void ZMakerContact::OpenSendPresetForm() {
    const ZMakerAddresses maker;
    ZNoteWindowWithAttachement form("SendPreset");
    if (!IsConfirmed(form, frame)) return;

    ZXMLItem document("TESTINGPRESET");
    ZXMLItem& preset = *document.AddSubItem("preset");
    frame.shell.StoreSettings(ZStoreContext::Saving(preset));
    preset.SetAttribute("name", "TEST " + form.nameEdit->GetText());
    form.StoreSenderInfo(*document.AddSubItem("AUTHOR"));

    const ZString fileName = product + "presets" + ZDateTime::GetCurrentLocal().ToText() + ".xml";
    if (form.SendItem(document, maker.GetSubmissionPage(), GetSubject("preset"), GetVerification(maker),
                      fileName))
        ZShowInformationMessage(ZTranslate("Your preset has successfully been submitted."), &frame);
}

ZString ZMakerContact::GetSubject(const char* kind) const {
    return (product + " (" + kind + ")").ToUpper();
}
