#pragma once

// Makes the controls of this layer, and of those below it, known to markup. See ZXmlLoader.
void ZRegisterListElements();
