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

// One parameter of a plug-in that something else moves, and how far. The audio thread reads it under
// ZMultiParameterLock. Windows share the links that they show, which may go at any moment.
class ZParameterToEdit : public std::enable_shared_from_this<ZParameterToEdit> {
public:
    // The plain fields of the same names, for a window's controls.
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
    // Finds its parameter again among others. When that is gone, it answers false and has none.
    bool Resolve();
    int GetIndex() const { return index; }
    const ZString& GetID() const { return id; }

    // Windows work on copies, which these exchange under the lock.
    Options GetOptions() const;
    void SetOptions(const Options& options);
    ZEnvelope GetShape() const;
    void SetShape(const ZEnvelope& newShape);

    // What the parameter shows at a position, and where it shows a text; nothing when that is nowhere.
    ZString GetText(double position) const;
    std::optional<double> ReadText(const ZString& text) const;

    // The parameter's position for an input from 0 to 1; the ranges may be another link's.
    double Map(double input, const ZParameterToEdit& ranges);
    double Map(double input) { return Map(input, *this); }

    // For learning: takes in a value that the user has set, and tells whether the link shall stay.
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
    double valueBackup = -1;  // where a running modulator has taken the parameter over; -1 = nowhere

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
    // Left over from before "Clear & Learn", which wants to replace it.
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
    // What a window does to the list. Nothing goes before the first target, and the only one stays.
    virtual void InsertTarget(int position, int parameter);
    virtual void SetTargetParameter(int target, int parameter);
    virtual void RemoveTarget(int target);
    virtual void EnableTarget(int target, bool on);
    // After the plug-in's parameters have changed: targets follow theirs, or go with it.
    void ResolveTargets();
    // Moves all parameters to where this input puts them. The caller holds the processing lock.
    void ApplyToTargets(double input);

protected:
    void StoreTargets(const ZStoreContext& context);
    void RemoveOtherTargets() { targets.Truncate(1); }
    // The host does not hear of it: what moves all the time is no setting.
    virtual void MoveParameter(int parameter, double position);

    ZAudioPlugin& plugin;

private:
    void EraseTarget(int target);

    ZList<std::shared_ptr<ZParameterToEdit>> targets;
    ZRelaxed<bool> learning = false;
};
