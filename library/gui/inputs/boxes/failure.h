#pragma once

#include "gui/controls/control.h"
#include "gui/inputs/boxes/messages.h"

// Runs a command of the user. If it throws, this shows the message over the owner, unless that was destroyed,
// and answers false. After that, any control may have been destroyed.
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
