#pragma once

#include "gui/controls/control.h"
#include "gui/inputs/boxes/messages.h"

// Does what the user has asked for. When that throws, it shows the message over the owner, if that is still
// there, and answers false; anything may be gone then.
template <typename Command>
bool ZRunAndTellFailure(ZControl& owner, const Command& command) {
    const ZControlPointer alive(&owner);
    try {
        command();
        return true;
    } catch (const ZException& failure) {
        if (alive) ZShowErrorMessage(failure.message, &owner);
        return false;
    }
}
