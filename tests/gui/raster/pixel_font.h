#pragma once

#include <string>

#include "gui/raster/font.h"

// A simple font: every character from the blank on moves the pen by 4 pixels, a capital W by 8. Capital
// letters show one pixel, on the left end of the baseline; nothing else does. A line is as high as asked for.
inline void OpenPixelFont(ZFont& font, int height = 3) {
    const std::string size = std::to_string(height);
    std::string source = "STARTFONT 2.1\nFONT pixel\nSIZE " + size +
                         " 72 72\nFONTBOUNDINGBOX 8 1 0 0\n"
                         "STARTPROPERTIES 5\nFAMILY_NAME \"Pixel\"\nWEIGHT_NAME \"Medium\"\nFONT_ASCENT " +
                         std::to_string(height - 1) + "\nFONT_DESCENT 1\nPIXEL_SIZE " + size +
                         "\nENDPROPERTIES\nCHARS 95\n";
    for (int character = 32; character < 127; ++character) {
        const bool isCapital = character >= 'A' && character <= 'Z';
        source += "STARTCHAR c" + std::to_string(character) + "\nENCODING " + std::to_string(character) +
                  "\nSWIDTH 500 0\nDWIDTH " + (character == 'W' ? "8" : "4") + " 0\nBBX " +
                  (isCapital ? "1 1 0 0\nBITMAP\n80\n" : "0 0 0 0\nBITMAP\n") + "ENDCHAR\n";
    }
    source += "ENDFONT\n";
    ZByteArrayRef bytes(static_cast<int>(source.size()));
    std::copy(source.begin(), source.end(), bytes.WritableData());
    font.OpenMemory(bytes.Data(), bytes.Size(), bytes);
    font.SetSize(-height, 0);
}
