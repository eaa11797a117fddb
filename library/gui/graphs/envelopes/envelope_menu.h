#pragma once

#include "gui/graphs/envelopes/envelope_graph.h"
#include "gui/graphs/graph_editor.h"
#include "gui/inputs/window_menu.h"

class ZButton;

// The context menu of an envelope graph: the envelope's switches and the properties of some of its points.
// Changes take effect at once, and closing the menu does not undo them.
class ZEnvelopeGraphMenu : public ZWindowMenu {
public:
    struct Subject {
        ZList<int> points;    // in ascending order
        bool general = true;  // the menu was not opened on a point, so one can be inserted
    };

    // The indices in `subject` refer to `shown`, a copy of the graph's envelope.
    ZEnvelopeGraphMenu(ZGraphEditor& graphEditor, ZEnvelopeGraph& editedGraph, const ZEnvelope& shown,
                       Subject subject);

    // Shows the menu at a point of the editor, and runs the command that it is closed with.
    void ExecuteMenu(Point mouse);

private:
    enum Result { InsertResult = 10, ClearResult = 12 };
    using PointChange = std::function<void(ZEnvelope::Point&)>;

    void AddSwitches(ZLayout& column, const ZEnvelope& shown);
    void AddCommands(ZLayout& column, const ZEnvelope& shown, bool general);
    void AddCurvaturePanel(ZLayout& column, const ZEnvelope::Point& first);
    void AddSmoothingPanel(ZLayout& column, const ZEnvelope::Point& first);
    void AddEnvelopeSwitch(ZLayout& column, const ZString& boxId, const char* title, const char* description,
                           const ZEnvelope& shown, bool ZEnvelope::*field);
    void AddFlagSwitch(ZLayout& column, const ZString& boxId, const char* title, const char* description,
                       bool checked, ZEnvelope::Point::Flag flag);

    bool HasGraph() const { return editor && editor->Contains(graph); }
    void ChangeEnvelope(const std::function<void(ZEnvelope&)>& change);
    void ChangePoints(const PointChange& change);
    void Distribute();
    void Randomize();
    void ClearPoints();
    void RunStepSequencer();

    ZControlPointer<ZGraphEditor> editor;
    ZEnvelopeGraph* graph;
    ZList<int> points;
    int64_t generation;
};
