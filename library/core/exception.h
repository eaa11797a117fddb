#pragma once

#include <utility>

#include "core/text/string.h"
#include "core/text/translate.h"

// What kind of failure an exception reports.
namespace ZError {
inline constexpr int General = 0;
inline constexpr int NotImplemented = 1;
inline constexpr int InvalidValue = 2;
inline constexpr int BadData = 0x100;
inline constexpr int CannotOpen = 0x101;
inline constexpr int NotInitialized = 0x102;
inline constexpr int Network = 0x200;
inline constexpr int HTTP = 0x201;
inline constexpr int Graphics = 0x300;
}  // namespace ZError

// What the library throws; its message can be shown to the user. Thrown by value, caught by reference.
class ZException {
public:
    ZException(ZString contextText, ZString messageText, int errorCode)
        : context(std::move(contextText)), message(std::move(messageText)), code(errorCode) {}
    explicit ZException(ZString messageText, int errorCode = ZError::General)
        : message(std::move(messageText)), code(errorCode) {}
    virtual ~ZException() = default;

    ZString context;
    ZString message;
    int code;
};

// A boundary calls this while it handles any exception but a ZException: such an exception is a bug. Nothing
// is printed, since the standard streams belong to the host.
void ZReportUnexpectedException(const char* boundary) noexcept;
// A program can export this function, as the tests do, to be told of such exceptions, also of those in
// modules that it has loaded. Null in every other program.
extern "C" [[gnu::weak, gnu::visibility("default")]] void ZOnUnexpectedException(const char* boundary);

// Runs the body of a function that is entered from outside the library: the host, the window system, a
// thread. No exception passes: a ZException is dropped, anything else is reported under the label, and the
// caller gets the fallback.
template <typename Result, typename Body>
Result ZBoundary(const char* label, Result fallback, Body&& body) noexcept {
    try {
        return body();
    } catch (const ZException&) {
    } catch (...) {
        ZReportUnexpectedException(label);
    }
    return fallback;
}

template <typename Body>
void ZBoundary(const char* label, Body&& body) noexcept {
    ZBoundary(label, 0, [&] {
        body();
        return 0;
    });
}
