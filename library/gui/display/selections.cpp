#include "gui/display/selections.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "gui/display/display.h"

namespace {

constexpr int PieceSize = 1 << 18;
constexpr int Patience = 1000;

void Append(ZByteArrayRef& bytes, const std::vector<uint8_t>& piece) {
    const int size = bytes.Size();
    bytes.Resize(size + static_cast<int>(piece.size()));
    if (!piece.empty()) memcpy(bytes.WritableData() + size, piece.data(), piece.size());
}

// Our clipboard data when the last plug-in was closed, for desktops without a clipboard manager.
struct Remainder {
    xcb_atom_t format = XCB_NONE;
    ZByteArrayRef data;
};
auto& remainder = *new Remainder;

// For programs that know no UTF-8.
ZByteArrayRef ToLatin1(const ZByteArrayRef& utf8) {
    const auto text =
        ZString::FromUTF8({reinterpret_cast<const char*>(utf8.Data()), static_cast<size_t>(utf8.Size())});
    std::vector<uint8_t> bytes;
    for (int i = 0; i < text.Length(); ++i) {
        const bool isSecondHalf = 0xDC00 <= text[i] && text[i] < 0xE000;
        if (!isSecondHalf) bytes.push_back(text[i] <= 0xFF ? static_cast<uint8_t>(text[i]) : '?');
    }
    ZByteArrayRef latin1;
    Append(latin1, bytes);
    return latin1;
}

}  // namespace

ZSelections::ZSelections(ZDisplay& ownDisplay)
    : display(ownDisplay), window(xcb_generate_id(display.connection)) {
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_create_window(display.connection, XCB_COPY_FROM_PARENT, window, display.connection.GetRoot(), 0, 0, 1,
                      1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
    const Remainder copied = std::exchange(remainder, {});
    if (copied.format && !GetClipboardOwner()) SetClipboard(copied.format, copied.data);
}

bool ZSelections::SetClipboard(xcb_atom_t newFormat, const ZByteArrayRef& newData) {
    const ZConnection& connection = display.connection;
    const xcb_atom_t clipboard = connection[ZAtom::Clipboard];
    // Appends nothing: only the event that this causes is wanted, for the server's time in it.
    xcb_change_property(connection, XCB_PROP_MODE_APPEND, window, connection[ZAtom::Timestamp],
                        XCB_ATOM_INTEGER, 32, 0, nullptr);
    claim = xcb_set_selection_owner(connection, window, clipboard, XCB_CURRENT_TIME).sequence;
    if (!OwnsClipboard()) return false;
    format = newFormat;
    data = newData;
    return true;
}

xcb_window_t ZSelections::GetClipboardOwner() const {
    const ZConnection& connection = display.connection;
    const auto reply = connection.Ask(xcb_get_selection_owner_reply,
                                      xcb_get_selection_owner(connection, connection[ZAtom::Clipboard]));
    return reply ? reply->owner : XCB_NONE;
}

std::optional<ZByteArrayRef> ZSelections::GetClipboard(xcb_atom_t wanted) {
    // Another program may have copied something since, and the event about that may not have arrived yet.
    if (!format || !OwnsClipboard())
        return Read(display.connection[ZAtom::Clipboard], wanted, XCB_CURRENT_TIME);
    if (format == wanted) return data;
    return {};
}

std::optional<ZByteArrayRef> ZSelections::Read(xcb_atom_t selection, xcb_atom_t wanted,
                                               xcb_timestamp_t time) {
    // An earlier request still waits for its answer: this is a host's call that is served meanwhile.
    if (expected.selection) return {};
    const ZConnection& connection = display.connection;
    const xcb_atom_t property = connection[ZAtom::Transfer];
    xcb_delete_property(connection, window, property);
    xcb_convert_selection(connection, window, selection, wanted, property, time);

    expected = {.selection = selection, .target = wanted};
    std::optional<ZByteArrayRef> result;
    if (display.WaitUntil([this] { return expected.isAnswered; }, Patience) && expected.property) {
        expected.hasNewPiece = false;
        const ZConnection::Property answer = connection.GetProperty(window, expected.property, true);
        if (answer.type == connection[ZAtom::Incr])
            result = ReadPieces();
        else if (answer.type)
            Append(result.emplace(), answer.data);
    }
    expected = {};
    return result;
}

std::optional<ZByteArrayRef> ZSelections::ReadPieces() {
    ZByteArrayRef result;
    while (display.WaitUntil([this] { return expected.hasNewPiece; }, Patience)) {
        expected.hasNewPiece = false;
        const ZConnection::Property piece = display.connection.GetProperty(window, expected.property, true);
        if (piece.data.empty()) return result;
        Append(result, piece.data);
    }
    return {};
}

void ZSelections::HandOver() {
    if (format) remainder = {format, data};
    const ZConnection& connection = display.connection;
    const xcb_atom_t manager = connection[ZAtom::ClipboardManager];
    const auto reply =
        connection.Ask(xcb_get_selection_owner_reply, xcb_get_selection_owner(connection, manager));
    if (!format || !reply || !reply->owner) return;
    connection.SetProperty(window, connection[ZAtom::Transfer], XCB_ATOM_ATOM, GetTargets());
    xcb_convert_selection(connection, window, manager, connection[ZAtom::SaveTargets],
                          connection[ZAtom::Transfer], XCB_CURRENT_TIME);
    expected = {.selection = manager, .target = connection[ZAtom::SaveTargets]};
    display.WaitUntil([this] { return expected.isAnswered; }, Patience);
    expected = {};
}

bool ZSelections::HandleEvent(const xcb_generic_event_t& event) {
    switch (event.response_type & 0x7F) {
        case XCB_SELECTION_REQUEST:
            Answer(reinterpret_cast<const xcb_selection_request_event_t&>(event));
            return true;
        case XCB_SELECTION_CLEAR:
            // The event is out of date when we have taken the clipboard again since.
            if (ZConnection::IsBefore(event.full_sequence, claim)) return true;
            format = XCB_NONE;
            data = {};
            return true;
        case XCB_SELECTION_NOTIFY: {
            const auto& answer = reinterpret_cast<const xcb_selection_notify_event_t&>(event);
            // This may be a late answer to a request that has timed out.
            if (answer.selection != expected.selection || answer.target != expected.target) return true;
            expected.isAnswered = true;
            expected.property = answer.property;
            return true;
        }
        case XCB_PROPERTY_NOTIFY:
            OnProperty(reinterpret_cast<const xcb_property_notify_event_t&>(event));
            return false;
        case XCB_DESTROY_NOTIFY: {
            const auto& end = reinterpret_cast<const xcb_destroy_notify_event_t&>(event);
            std::erase_if(transfers, [&](const Transfer& item) { return item.receiver == end.window; });
            return false;
        }
        default:
            return false;
    }
}

void ZSelections::Answer(const xcb_selection_request_event_t& request) {
    // Old programs name no property; then the target's name is used.
    const xcb_atom_t property = request.property ? request.property : request.target;
    xcb_selection_notify_event_t answer{};
    answer.response_type = XCB_SELECTION_NOTIFY;
    answer.time = request.time;
    answer.requestor = request.requestor;
    answer.selection = request.selection;
    answer.target = request.target;
    if (Convert(request.requestor, request.target, property)) answer.property = property;
    // Events are always 32 bytes long.
    char bytes[32] = {};
    memcpy(bytes, &answer, sizeof answer);
    xcb_send_event(display.connection, false, request.requestor, XCB_EVENT_MASK_NO_EVENT, bytes);
}

std::vector<uint32_t> ZSelections::GetTargets() const {
    const ZConnection& connection = display.connection;
    std::vector<uint32_t> targets{connection[ZAtom::Targets], connection[ZAtom::Timestamp],
                                  connection[ZAtom::Multiple], format};
    if (format == connection[ZAtom::UTF8String])
        targets.insert(targets.end(), {connection[ZAtom::PlainTextUTF8], XCB_ATOM_STRING});
    return targets;
}

bool ZSelections::Convert(xcb_window_t receiver, xcb_atom_t target, xcb_atom_t property) {
    const ZConnection& connection = display.connection;
    if (!format) return false;
    if (target == connection[ZAtom::Multiple]) return ConvertMultiple(receiver, property);
    if (target == connection[ZAtom::Targets]) {
        connection.SetProperty(receiver, property, XCB_ATOM_ATOM, GetTargets());
        return true;
    }
    if (target == connection[ZAtom::Timestamp]) {
        connection.SetProperty(receiver, property, XCB_ATOM_INTEGER, {claimTime});
        return true;
    }
    if (!std::ranges::count(GetTargets(), target)) return false;
    const bool isConverted = target == XCB_ATOM_STRING && format != XCB_ATOM_STRING;
    Send(receiver, property, target, isConverted ? ToLatin1(data) : data);
    return true;
}

bool ZSelections::ConvertMultiple(xcb_window_t receiver, xcb_atom_t property) {
    const ZConnection& connection = display.connection;
    std::vector<uint32_t> pairs = connection.GetProperty(receiver, property).Words();
    for (size_t i = 0; i + 1 < pairs.size(); i += 2)
        if (pairs[i] == connection[ZAtom::Multiple] || !Convert(receiver, pairs[i], pairs[i + 1]))
            pairs[i + 1] = XCB_NONE;
    connection.SetProperty(receiver, property, connection[ZAtom::AtomPair], pairs);
    return true;
}

void ZSelections::Send(xcb_window_t receiver, xcb_atom_t property, xcb_atom_t type,
                       const ZByteArrayRef& bytes) {
    const ZConnection& connection = display.connection;
    if (bytes.Size() <= PieceSize) {
        connection.SetText(receiver, property, type,
                           {reinterpret_cast<const char*>(bytes.Data()), static_cast<size_t>(bytes.Size())});
        return;
    }
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    xcb_change_window_attributes(connection, receiver, XCB_CW_EVENT_MASK, &events);
    connection.SetProperty(receiver, property, connection[ZAtom::Incr],
                           {static_cast<uint32_t>(bytes.Size())});
    transfers.Add({receiver, property, type, bytes, 0});
}

void ZSelections::OnProperty(const xcb_property_notify_event_t& event) {
    if (event.window == window) {
        if (event.state == XCB_PROPERTY_NEW_VALUE && event.atom == expected.property)
            expected.hasNewPiece = true;
        if (event.atom == display.connection[ZAtom::Timestamp]) claimTime = event.time;
        return;
    }
    // The receiver has taken a piece when it deletes the property.
    const auto transfer = std::ranges::find_if(transfers, [&](const Transfer& item) {
        return item.receiver == event.window && item.property == event.atom;
    });
    if (event.state != XCB_PROPERTY_DELETE || transfer == transfers.end()) return;
    const int size = std::min(transfer->data.Size() - transfer->position, PieceSize);
    display.connection.SetText(transfer->receiver, transfer->property, transfer->type,
                               {reinterpret_cast<const char*>(transfer->data.Data()) + transfer->position,
                                static_cast<size_t>(size)});
    transfer->position += size;
    // The last piece is an empty one.
    if (size == 0) transfers.erase(transfer);
}
