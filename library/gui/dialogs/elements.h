#pragma once

// Lets ZXmlLoader know "directorytree", "filelistbox" and "fileselector".
void ZRegisterDialogElements();
