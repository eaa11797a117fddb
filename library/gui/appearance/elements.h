#pragma once

// Makes the controls of this layer known to markup. See ZXmlLoader.
void ZRegisterAppearanceElements();
