#pragma once

#include <memory>

#include "dsp/curves/envelope_computer.h"
#include "plugin/parameters/parameter_info.h"
#include "values/enums.h"

class ZAudioPlugin;
class ZStoreContext;

// Where a modulation from -1 to 1 puts a parameter: around `value`, as far as `range` and the ends at 0 and 1
// allow, or, as an interval, from `value` to `maximum`.
double MapModulation(double modulation, double value, double maximum, double range, ZRangeMode mode,
                     bool invert);

// One parameter that a multiparameter or modulator moves, and how far. The audio thread reads it under
// ZMultiParameterLock. Windows share ownership of the links that they show, since these may be removed.
class ZParameterToEdit : public std::enable_shared_from_this<ZParameterToEdit> {
public:
    // Copies of the fields of the same names, to which a window binds its controls.
    struct Options {
        ZRangeMode rangeMode = ZRangeMode::UpAndDown;
        bool invert = false;
        bool useFirstRange = false;
        bool enabled = true;
        bool shapeEnabled = false;
    };

    explicit ZParameterToEdit(ZAudioPlugin& owner);
    ZParameterToEdit& operator=(const ZParameterToEdit& other);

    void Store(const ZStoreContext& context);

    // A new link has no parameter yet and moves nothing.
    void SetParameter(int newIndex);
    bool HasParameter() const { return !id.IsEmpty(); }
    // Finds the link's parameter again after some were replaced. False if it is gone: the link then has none.
    bool Resolve();
    int GetIndex() const { return index; }
    const ZString& GetID() const { return id; }

    // Windows work on copies, which these functions exchange under the lock.
    Options GetOptions() const;
    void SetOptions(const Options& options);
    ZEnvelope GetShape() const;
    void SetShape(const ZEnvelope& newShape);

    // The parameter's text for a position, and the reverse; nothing for a text that names no value.
    ZString GetText(double position) const;
    std::optional<double> ReadText(const ZString& text) const;

    // The parameter's position for an input from 0 to 1; the ranges may be another link's.
    double Map(double input, const ZParameterToEdit& ranges);
    double Map(double input) { return Map(input, *this); }

    // For learning: extends the range to a value that the user has set, and tells whether to keep the link.
    void Widen(double newValue);
    bool WasLearned() const;
    void ForgetLearned(bool asPlaceholder);

    ZPluginParameterInfo value;
    ZPluginParameterInfo maxValue;
    ZPluginParameterInfo range;
    ZRangeMode rangeMode = ZRangeMode::UpAndDown;
    bool invert = false;
    bool useFirstRange = false;
    bool enabled = true;
    bool shapeEnabled = false;
    double valueBackup = -1;  // the user's value while a modulator moves the parameter; -1 = none

private:
    void ResetShape();
    bool HasLearned() const { return learnedMinimum >= 0; }

    ZAudioPlugin& plugin;
    ZRelaxed<int> index = 0;
    ZString id;
    ZEnvelope shape;
    ZEnvelopeComputer curve;
    // The lowest and the highest value seen while learning; negative when there was none.
    double learnedMinimum = -1;
    double learnedMaximum = -1;
    // True for the one target that "Clear & Learn" has to keep until others are learned.
    bool placeholder = false;
};

// The parameters that one multiparameter or modulator moves, never less than one. They can be learned from
// what the user does. Changes are made under ZMultiParameterLock.
class ZParameterToEditContainer {
public:
    explicit ZParameterToEditContainer(ZAudioPlugin& owner);
    virtual ~ZParameterToEditContainer() = default;

    bool IsLearning() const { return learning; }
    // While learning, every parameter that the user moves becomes a target, with the range of its movement.
    virtual void StartLearning(bool clear);
    virtual void RecordParameterChange(int parameter, double value);
    virtual void StopLearning();

    int GetTargetCount() const { return targets.Count(); }
    // The first one stays the same object as long as the container lives.
    ZParameterToEdit& GetTarget(int target) const;
    // Edits from a window. No target can be put before the first one, and the only one cannot be removed.
    virtual void InsertTarget(int position, int parameter);
    virtual void SetTargetParameter(int target, int parameter);
    virtual void RemoveTarget(int target);
    virtual void EnableTarget(int target, bool on);
    // Call it after parameters were replaced: each target finds its parameter again, or is removed.
    void ResolveTargets();
    // Moves all target parameters to the positions for this input. The caller holds the processing lock.
    void ApplyToTargets(double input);

protected:
    void StoreTargets(const ZStoreContext& context);
    void RemoveOtherTargets() { targets.Truncate(1); }
    // The host is not told, since modulators move parameters all the time.
    virtual void MoveParameter(int parameter, double position);

    ZAudioPlugin& plugin;

private:
    void EraseTarget(int target);

    ZList<std::shared_ptr<ZParameterToEdit>> targets;
    ZRelaxed<bool> learning = false;
};
