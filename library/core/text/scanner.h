#pragma once

#include "core/text/placeholder.h"
#include "core/text/string.h"

// Reads values back from a text that ZFormatter could have written: the pattern is matched when the scanner
// is made, the values are then read in the order of their numbers. What does not fit ends the scan; values
// behind it stay as they were.
//
//     ZStringScanner("{0:02}:{1:02}", text).ReadInt(hour).ReadInt(minute);
class ZStringScanner {
public:
    ZStringScanner(const ZString& pattern, const ZString& scannedText);

    ZStringScanner& ReadByte(uint8_t& value) { return ReadInteger(value); }
    ZStringScanner& ReadShort(int16_t& value) { return ReadInteger(value); }
    ZStringScanner& ReadInt(int32_t& value) { return ReadInteger(value); }
    ZStringScanner& ReadDouble(double& value);

    // After reading: how many values there were.
    int GetCount() const { return count; }

private:
    struct Slot {
        ZString text;
        bool hexadecimal = false;
    };
    int64_t TakeInteger(int& used);
    template <typename T>
    ZStringScanner& ReadInteger(T& value) {
        if (current >= count) return *this;
        int used = 0;
        value = static_cast<T>(TakeInteger(used));
        if (!used) count = --current;
        return *this;
    }

    Slot slots[ZPlaceholder::MaxCount];
    int count = 0;
    int current = 0;
};
