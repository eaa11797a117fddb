#pragma once

#include "plugin/effect.h"
#include "plugin/modulators/modulator.h"

// What can drive a modulator in place of its plain LFO: an engine that answers with one level from 0 to 1 for
// every piece of a block. The modulator may look up this level in its shape, and mixes the result with the
// LFO.
//
// Stored settings name each row by its key.
class ZLFOSource {
public:
    virtual ~ZLFOSource() = default;
    ZLFOSource() = default;
    ZLFOSource(const ZLFOSource&) = delete;
    ZLFOSource& operator=(const ZLFOSource&) = delete;

    // Restarts the source at this sample rate.
    virtual void Prepare(double rate) { sampleRate = rate; }
    virtual double Process(const ZModulatorInput& input, bool sideChain) = 0;
    virtual void Store(const ZStoreContext& context);

    struct Row {
        ZPluginParameterInfo* info;
        double whenMissing;  // its value in settings that lack the row
    };
    const ZList<Row>& GetRows() const { return rows; }

    ZPluginParameterInfo lfoModulation;  // share of the plain LFO
    ZRelaxed<bool> project = false;      // looks the level up in the shape
    ZPluginParameterInfo phase;          // where in the shape level 0 lies
    ZPluginParameterInfo intervalSize;   // how much of the shape the levels take

protected:
    // Adds a row whose range and default are set already. Hosts see rows in the order of their sort keys.
    void Add(ZPluginParameterInfo& row, int sortKey) { Add(row, sortKey, row.defaultValue); }
    void Add(ZPluginParameterInfo& row, int sortKey, double whenMissing);
    void AddModulation(const char* source, int sortKey);
    void AddProjection(const char* source, int sortKey);

    double sampleRate = 44100;

private:
    bool CanProject() const { return phase.type != ZPluginParameterInfo::Type::None; }

    ZList<Row> rows;
};
