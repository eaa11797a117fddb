#pragma once

// Registers the controls of this layer, and of the layers below it, as markup elements. See ZXmlLoader.
void ZRegisterGraphElements();
