#include "gui/raster/pixel_operations.h"

#include <vector>

#include "tests/gui/raster/coverage.h"

namespace {

ZColor Draw(ZColorOp op, ZColor drawn, ZColor target, uint8_t factor) {
    ZWithColorOp(op, [&]<ZColorOp Op>() { ZDrawPixel<Op>(target, drawn, factor); });
    return target;
}

TEST(PixelOperations, FollowTheirLaws) {
    using enum ZColorOp;
    const ZColor white(255, 255, 255), black(0, 0, 0), half(0, 0, 255, 128), clear(9, 8, 7, 0);
    const struct {
        ZColorOp op;
        ZColor drawn;
        ZColor target;
        uint8_t factor;
        ZColor expected;
    } cases[] = {
        {Alphablend, white, black, 255, {254, 254, 254}},
        {Alphablend, {30, 20, 10}, {200, 200, 200, 0}, 255, {29, 19, 9, 0}},
        {Alphablend, {200, 100, 50}, {100, 200, 0, 7}, 128, {149, 149, 25, 7}},
        {Modulate, {128, 255, 0}, {200, 200, 200}, 255, {99, 199, 0}},
        {Copy, {1, 2, 3, 128}, white, 255, {1, 2, 3, 128}},
        {Copy, {1, 2, 3}, white, 0, {1, 2, 3, 0}},
        {Overlay, half, clear, 255, half},
        {Overlay, half, clear, 0, {0, 0, 255, 0}},
        {Overlay, half, {100, 100, 100, 200}, 255, {49, 49, 177, 255}},
        {Color, {0, 0, 255}, {255, 0, 0}, 255, {0, 2, 254}},
        {Invert, white, {0, 100, 255}, 255, {254, 154, 0}},
        {Add, {100, 100, 100}, {200, 100, 0}, 255, {255, 200, 100}},
        {Subtract, {100, 100, 100}, {200, 100, 0}, 255, {100, 0, 0}},
        {Lighten, white, black, 255, {255, 255, 255}},
        {Lighten, {0, 49, 0}, {100, 50, 0}, 255, {149, 74, 0}},
        {Darken, black, {100, 50, 0}, 128, {0, 0, 0}},
        {Darken, {155, 0, 0}, {200, 100, 0}, 255, {100, 50, 0}},
        {Darken, black, black, 255, black},
        {Difference, {50, 90, 0}, {80, 80, 0}, 255, {0, 9, 0}},
        {IncContrast, {255, 0, 0}, {100, 100, 130}, 255, {99, 0, 177}},
        {DecContrast, {0, 255, 0}, {10, 10, 127}, 255, {126, 9, 126}},
        {LightenByContrast, {255, 0, 127}, {1, 100, 100}, 255, {255, 100, 199}},
        {DarkenByContrast, {0, 255, 127}, {250, 100, 200}, 255, {0, 100, 144}},
        {AddAndOverflow, {200, 1, 0, 0}, {100, 1, 0, 5}, 0, {44, 2, 0, 5}},
        {None, white, black, 255, black},
        {ZColorOp{17}, white, black, 255, black},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.op));
        EXPECT_EQ(Draw(c.op, c.drawn, c.target, c.factor), c.expected);
    }
}

TEST(PixelOperations, WithoutWeightOnlyCopiesAndSumsChangeAnything) {
    const ZColor target(200, 100, 1, 50);
    for (int op = 1; op <= 16; ++op) {
        SCOPED_TRACE(op);
        const bool changes = ZColorOp{op} == ZColorOp::Copy || ZColorOp{op} == ZColorOp::AddAndOverflow;
        EXPECT_EQ(Draw(ZColorOp{op}, ZColor(30, 60, 90), target, 0) != target, changes);
    }
}

// Rows take four pixels at a time.
TEST(PixelOperations, RowsEqualSinglePixels) {
    constexpr int count = 259;
    std::vector<ZColor> sources, targets;
    std::vector<uint8_t> factors;
    for (int i = 0; i < count; ++i) {
        sources.emplace_back(i * 7, i * 31, 255 - i, i * 13);
        targets.emplace_back(i, i * 91, i * 5, i % 5 ? i * 3 : 0);
        factors.push_back(static_cast<uint8_t>(i * 11));
    }
    for (int value = 1; value <= 16; ++value) {
        SCOPED_TRACE(value);
        ZWithColorOp(ZColorOp{value}, [&]<ZColorOp Op>() {
            std::vector<ZColor> blended = targets, filled = targets;
            ZDrawRow<Op>(blended.data(), count, static_cast<const ZColor*>(sources.data()), uint8_t{200});
            ZDrawRow<Op>(filled.data(), count, sources[9], static_cast<const uint8_t*>(factors.data()));
            for (int i = 0; i < count; ++i) {
                EXPECT_EQ(blended[i], Draw(Op, sources[i], targets[i], 200)) << i;
                EXPECT_EQ(filled[i], Draw(Op, sources[9], targets[i], factors[i])) << i;
            }
        });
    }
}

}  // namespace
