#include "core/exception.h"

void ZReportUnexpectedException(const char* boundary) noexcept {
    if (ZOnUnexpectedException) ZOnUnexpectedException(boundary);
}
