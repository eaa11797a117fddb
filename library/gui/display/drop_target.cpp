#include "gui/display/drop_target.h"

#include <algorithm>
#include <charconv>

#include "gui/display/display.h"

namespace {

std::string DecodeURL(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        uint8_t byte = 0;
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(&text[i + 1], &text[i] + 3, byte, 16).ptr == &text[i] + 3) {
            result += static_cast<char>(byte);
            i += 2;
        } else {
            result += text[i];
        }
    }
    return result;
}

// Reads a text/uri-list, and leaves out what is not a file.
ZStringList ReadPaths(std::string_view text) {
    constexpr std::string_view scheme = "file://";
    ZStringList paths;
    while (!text.empty()) {
        const size_t end = std::min(text.find_first_of("\r\n"), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (!line.starts_with(scheme)) continue;
        line.remove_prefix(scheme.size());
        const size_t start = line.find('/');
        if (start == line.npos) continue;
        std::string path = DecodeURL(line.substr(start));
        if (path.size() > 1 && path.ends_with('/')) path.pop_back();
        paths.Add(ZString::FromUTF8(path));
    }
    return paths;
}

}  // namespace

bool ZDropTarget::HandleMessage(const xcb_client_message_event_t& message) {
    const ZConnection& connection = display.connection;
    const auto& words = message.data.data32;
    if (message.type == connection[ZAtom::DropEnter]) {
        OnEnter(message);
    } else if (message.type == connection[ZAtom::DropPosition]) {
        Reply(ZAtom::DropStatus, message.window, hasFiles);
    } else if (message.type == connection[ZAtom::DropLeave]) {
        source = XCB_NONE;
    } else if (message.type == connection[ZAtom::Drop]) {
        target = message.window;
        time = words[2];
        ZSystemWindow* const window = display.FindWindow(target);
        if (window && hasFiles)
            display.queue.Post({window, ZMessage::FilesDropped});
        else
            Finish(false);
    } else {
        return false;
    }
    return true;
}

void ZDropTarget::OnEnter(const xcb_client_message_event_t& message) {
    const ZConnection& connection = display.connection;
    const auto& words = message.data.data32;
    source = words[0];
    const bool hasManyTypes = words[1] & 1;
    const std::vector<uint32_t> types =
        hasManyTypes ? connection.GetProperty(source, connection[ZAtom::DropTypeList]).Words()
                     : std::vector<uint32_t>(words + 2, words + 5);
    hasFiles = std::ranges::count(types, connection[ZAtom::URIList]) > 0;
}

void ZDropTarget::Reply(ZAtom type, xcb_window_t window, uint32_t isAccepted) const {
    const ZConnection& connection = display.connection;
    const uint32_t action = isAccepted ? connection[ZAtom::DropActionCopy] : XCB_NONE;
    // XdndFinished has the action in another place than XdndStatus.
    const bool isEnd = type == ZAtom::DropFinished;
    connection.SendMessage(source, XCB_EVENT_MASK_NO_EVENT, source, type,
                           {window, isAccepted, isEnd ? action : 0, 0, isEnd ? 0 : action});
}

ZStringList ZDropTarget::ReadFiles() {
    const ZConnection& connection = display.connection;
    const auto text =
        display.selections.Read(connection[ZAtom::DropSelection], connection[ZAtom::URIList], time);
    if (!text) return {};
    return ReadPaths({reinterpret_cast<const char*>(text->Data()), static_cast<size_t>(text->Size())});
}

void ZDropTarget::Finish(bool isTaken) {
    if (source) Reply(ZAtom::DropFinished, target, isTaken);
    source = XCB_NONE;
}
