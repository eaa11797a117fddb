#pragma once

#include "core/text/string.h"

class ZControl;

// Writes the manual: a web page with a section for the control and for all below it, made of their help texts
// and of pictures of the window as it is now. A main window also gets an appendix on how each type of control
// is used.
//
// The pictures go into the folder "images" beside the page. Texts written by hand are spliced in from these
// files beside it: GENDOCINTRO.txt before the sections; GENDOCLFO.txt, GENDOCMULTIPARAM.txt, GENDOCMIDI.txt
// and GENDOC1.txt to GENDOC9.txt after them; GENDOCOUTRO.txt at the end. The look of the page comes from
// "styles.css", which the author provides.

// When it throws, an older page stays as it was.
void ZGenerateDocumentation(ZControl& control, const ZString& path, const ZString& title);
// For ZGUIContext::generateDocumentation: asks for the file, and shows what goes wrong.
void ZAskToGenerateDocumentation(ZControl& control, const ZString& title);
