#include "qdVerifierCore/src/rendering/PictureEdges.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;
using Edges = PictureEdges::Edges;
using Stroke = PictureEdges::Stroke;

Stroke MakeStroke(const PictureEdges::Point& a, const PictureEdges::Point& b, bool isWanted = true)
{
    constexpr float kShortest = 2.5f;
    return {{a, b}, Length(b - a) / kShortest, isWanted};
}

/// Or reliefs would be full of black specks, and edges of hairs.
TEST(PictureEdges, AreLongOrLeadFromLineToLine)
{
    const Edges kept{{{{3, 0, 0}, {4, 0, 0}}}, {{{1, 0, 0}, {2, 0, 0}}}, {{{2, 0, 0}, {3, 0, 0}}}, // a line
        {{{0, 5, 0}, {4, 5, 0}}}, {{{4, 5, 0}, {8, 5, 0}}}, {{{0, 6, 0}, {4, 6, 0}}}, {{{4, 6, 0}, {8, 6, 0}}},
        {{{4, 5, 0}, {4, 6, 0}}},                                                      // from one to another
        {{{9, 9, 0}, {10, 9, 0}}},                                                     // goes on in what isn't wanted
        {{{0, 0, 8}, {1, 0, 8}}}, {{{1, 0, 8}, {1, 1, 8}}}, {{{1, 1, 8}, {0, 0, 8}}}}; // around something
    std::vector<Stroke> strokes{MakeStroke({0, 1, 0}, {1, 1, 0}), MakeStroke({1, 1, 0}, {2, 1, 0}), // a speck
        MakeStroke({4, 6, 0}, {4, 7, 0}),                                                           // a hair
        MakeStroke({10, 9, 0}, {12, 9, 0}, false)};
    for (const auto& [a, b] : kept)
        strokes.push_back(MakeStroke(a, b));
    EXPECT_EQ(PictureEdges::RemoveShort(strokes), kept);
    EXPECT_TRUE(PictureEdges::RemoveShort({}).empty());
}
} // namespace
