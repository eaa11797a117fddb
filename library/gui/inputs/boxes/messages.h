#pragma once

#include "core/content/content.h"

class ZControl;
class ZGUIContext;

// Boxes that tell or ask something over the owner's window, and wait for the answer. The host goes on
// meanwhile and may load a state or close the editor: hold no lock, and check afterwards what still exists.
// The owner may be null; an empty title gives the default title.

void ZShowInformationMessage(const ZContent& message, ZControl* owner, const ZString& title = {});
void ZShowErrorMessage(const ZContent& message, ZControl* owner, const ZString& title = {});
// True only for "Yes". The default is what Enter answers.
bool ZAskYesNoQuestion(const ZContent& message, ZControl* owner, bool defaultIsYes = true,
                       const ZString& title = {});

// The title, or the translation of `usual` if the title is empty.
ZString ZTitleOr(const ZString& title, const char* usual);

// Sets ZGUIContext::askQuestion, so that lower layers can ask questions in such a box too.
void ZInstallQuestionBox(ZGUIContext& context);
