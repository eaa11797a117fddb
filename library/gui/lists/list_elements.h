#pragma once

// Lets ZXmlLoader know "listbox", "treecontrol" and "menubar".
void ZRegisterListElements();
