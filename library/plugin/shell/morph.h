#pragma once

#include <array>
#include <vector>

#include "core/xml/xml_item.h"

class ZTarvickAudioEffectPlugin;

// Blends the settings of the slots A to D, which are the corners of a square:
//
//     A - B
//     C - D
//
// Only parameters take part, each by its position, whatever its type; in a slot that lacks one, it stands
// where it is now. Every operation tells the editor that the settings were replaced.
class ZMorph {
public:
    static constexpr int CornerCount = 4;

    // Keeps the present settings in their slot and reads the corners. The audio pauses once for that.
    explicit ZMorph(ZTarvickAudioEffectPlugin& morphed);

    // The position runs from 0 to 1 in both directions, from A on. The host hears of what has moved.
    void Blend(double x, double y);
    // Back to the settings at the beginning, for the host too.
    void Restore();
    // The blend becomes that of slot E; the present slot keeps what it had at the beginning.
    void MoveToSpareSlot();

private:
    struct Parameter {
        double GetBlend(double x, double y) const;

        ZString id;
        std::array<double, CornerCount> corners{};
    };

    void ReadCorners();
    std::vector<double> GetPositions() const;
    void SetPositions(double x, double y);

    ZTarvickAudioEffectPlugin& shell;
    ZXMLItem settingsBefore;
    std::vector<Parameter> parameters;
    bool hasMoved = false;
};
