#pragma once

// 0 to 15; anything but a hexadecimal digit throws. The other conversions of numbers are members of ZString.
int ZHexDigitValue(char16_t character);
