#pragma once

#include "core/content/content.h"

class ZControl;

// The page that F1 and the help buttons show. It is put together from what the controls say about themselves:
// what one means, the help of all that it contains, and how it is used with mouse and keys.
//
// Help texts are markup. Besides its usual tags they may use <name>, <reference>, <example>, <control>,
// <value>, <range>, <symbol>, <shortcut>, and <shortcutnop> for a shortcut in the running text.

// For ZGUIContext::showHelp, whose modes it takes. Without any help F1 asks whom the control belongs
// to, and a button says so. Broken markup throws. Anything may be gone afterwards.
void ZShowContextHelp(int mode, ZControl& control);
// Waits until the user has read it. An empty title gives the usual one.
void ZShowHelpWindow(const ZContent& content, ZControl& owner, const ZString& title = {});

// The markup of the control's page; empty when there is nothing to say.
ZString ZGetHelpPage(ZControl& control);
// The help of its caption buttons and its children, a paragraph for each.
ZString ZGetInfoText(ZControl& control);
