#include "core/system_error.h"

#include <cerrno>
#include <cstring>

ZString ZGetLastErrorText() {
    // Unlike strerror, its texts don't follow the host's locale, and they live for ever.
    const char* text = strerrordesc_np(errno);
    return text ? text : "No error description available.";
}
