#include "core/exception.h"

#include "core/text/formatter.h"

ZString ZTranslate(const ZString& text, const ZString&) {
    return text;
}

void ZReportSystemException(const ZString&) {
    // A module has nobody to tell: the standard streams belong to the host.
}

void ZReportBoundaryException(const char* label) noexcept {
    try {
        ZReportSystemException(ZFormat("SYSTEM EXCEPTION! {0}", label));
    } catch (...) {
        // Out of memory while reporting: the boundary's fallback is all that is left.
    }
}
