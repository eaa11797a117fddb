#pragma once

#include "core/exception.h"

// The message of the exception that a call throws; empty when it throws none.
template <typename Call>
ZString ThrownMessage(Call&& call) {
    try {
        call();
    } catch (const ZException& exception) {
        return exception.message;
    }
    return {};
}
