#pragma once

#include <sstream>

#include "gui/graphs/envelopes/envelope_graph.h"
#include "tests/gui/graphs/graph_fixture.h"
#include "tests/support/markup.h"

// The points as "x,y x,y …", rounded to three decimals.
inline std::string Describe(const ZEnvelope& envelope) {
    std::ostringstream text;
    for (const ZEnvelope::Point& point : envelope.points)
        text << (&point == envelope.points.data() ? "" : " ") << std::round(point.x * 1000) / 1000 << ","
             << std::round(point.y * 1000) / 1000 + 0.0;
    return text.str();
}

// As a host's state does it.
inline void LoadTwoPoints(ZEnvelope& envelope) {
    Markup state(R"(<graph><Point x="0" y="0.1"/><Point x="1" y="0.9"/></graph>)");
    envelope.Store(ZStoreContext::Loading(state));
}

// An envelope with fixed ends and two points between them, in a graph editor.
template <typename Base>
struct EnvelopeTestT : Base {
    using Flag = ZEnvelope::Point::Flag;

    void SetUp() override {
        Base::SetUp();
        envelope.AddEndPoints(0, 1);
        envelope.points.InsertAt(1, {.x = 0.25, .y = 0.5});
        envelope.points.InsertAt(2, {.x = 0.75, .y = 0.5});
        graph.whileLocked = [this] { EXPECT_GT(lock.depth, 0); };
        this->editor->AddGraph(graph);
    }
    std::string Points() const { return Describe(envelope); }

    ZEnvelope envelope;
    WatchedLock lock;
    ZEnvelopeGraph graph{&envelope, &lock};
    Counter changes{graph.changeEvent};
};
