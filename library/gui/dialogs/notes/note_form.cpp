#include "gui/dialogs/notes/note_form.h"

#include "core/streams/md5_stream.h"
#include "core/text/formatter.h"
#include "gui/dialogs/web_request.h"

namespace {

ZString GetHash(const ZNoteForm& form) {
    const ZString text = form.verification + form.subject + form.email;
    const ZByteArrayRef bytes = text.To8Bit();
    ZMD5Stream digest;
    digest.Write(bytes.Data(), bytes.Size());
    digest.Finish();
    return digest.GetDigestHex();
}

ZList<ZAttribute> GetFields(const ZNoteForm& form) {
    ZList<ZAttribute> fields{
        {"email", form.email}, {"text", form.text}, {"subject", form.subject}, {"hash", GetHash(form)}};
    if (form.attachmentName.IsEmpty()) return fields;
    fields.Add({"attachementname", form.attachmentName});
    fields.Add({form.isAttachmentHex ? "attachementhex" : "attachement", form.attachment});
    return fields;
}

}  // namespace

bool ZPostNoteForm(const ZNoteForm& form, ZControl& owner) {
    const auto reply = ZSendWebRequest(
        {.method = ZWebRequest::Method::Post, .address = form.address, .fields = GetFields(form)}, owner);
    if (!reply) return false;
    if (const ZString complaint = reply->body.Trim(); !complaint.IsEmpty()) throw ZException(complaint);
    if (!reply->IsSuccess()) throw ZException(ZFormat("{0} {1}", reply->status, reply->reason));
    return true;
}
