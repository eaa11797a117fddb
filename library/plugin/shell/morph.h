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
// Only parameters take part, each by its position, whatever its type; one that a slot lacks keeps its present
// position there. Every operation tells the editor that the settings were replaced.
class ZMorph {
public:
    static constexpr int CornerCount = 4;

    // Keeps the present settings in their slot and reads the corners. The audio pauses once for that.
    explicit ZMorph(ZTarvickAudioEffectPlugin& morphed);

    // The position runs from 0, 0 at A to 1, 1 at D. The host is told of parameters that have moved.
    void Blend(double x, double y);
    // Restores the settings from the beginning, and tells the host.
    void Restore();
    // Makes slot E current, with the blend in it. The previous slot keeps its settings from the beginning.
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
