#pragma once

#include "core/content/content.h"

class ZControl;
class ZGUIContext;

// Boxes that tell or ask something over the owner's window, and wait for the answer. The host goes on
// meanwhile and may load a state or close the editor: hold no lock, and look again afterwards. The owner may
// be null; an empty title gives the usual one.

void ZShowInformationMessage(const ZContent& message, ZControl* owner, const ZString& title = {});
void ZShowErrorMessage(const ZContent& message, ZControl* owner, const ZString& title = {});
// True only for "Yes". The default is what Enter answers.
bool ZAskYesNoQuestion(const ZContent& message, ZControl* owner, bool defaultIsYes = true,
                       const ZString& title = {});

// For every window whose title may be left empty. The usual one is translated.
ZString ZTitleOr(const ZString& title, const char* usual);

// Lets the layers below ask their questions in such a box: see ZControl::confirmClose.
void ZInstallQuestionBox(ZGUIContext& context);
