#pragma once

#include "core/content/content.h"

class ZControl;

// The page that F1 and the help buttons show. It is put together from what the controls say about themselves:
// what a control means, the help of all that it contains, and how it is used with mouse and keys.
//
// Help texts are markup. Besides its usual tags they may use <name>, <reference>, <example>, <control>,
// <value>, <range>, <symbol>, <shortcut>, and <shortcutnop> for a shortcut in the running text.

// For ZGUIContext::showHelp, which explains the modes. For a control without help, F1 shows its parent's
// help, and a help button says that there is none. Invalid markup throws. The control may be destroyed before
// this returns.
void ZShowContextHelp(int mode, ZControl& control);
// Waits until the user closes it. An empty title gives the default title.
void ZShowHelpWindow(const ZContent& content, ZControl& owner, const ZString& title = {});

// The markup of the control's page; empty when there is nothing to say.
ZString ZGetHelpPage(ZControl& control);
// The help of the control's caption buttons and children, a paragraph for each.
ZString ZGetInfoText(ZControl& control);
