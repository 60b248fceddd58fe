#include "qdVerifierCore/src/rendering/PictureEdges.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;
using Edge = PictureEdges::Edge;
using Edges = PictureEdges::Edges;

/// Or reliefs would be full of black specks.
TEST(PictureEdges, AreLongOrReachTheBorder)
{
    const Edges whole{{{{3, 0, 0}, {4, 0, 0}}}, {{{1, 0, 0}, {2, 0, 0}}}, {{{2, 0, 0}, {3, 0, 0}}}};
    const Edge atBorder{{{0, 5, 0}, {1, 5, 0}}};
    const Edges specks{{{{0, 1, 0}, {1, 1, 0}}}, {{{1, 1, 0}, {2, 1, 0}}}, {{{4, 0, 1}, {5, 0, 1}}}};
    const std::vector<PictureEdges::Side> border{{{{{0, 5, 0}, {0, 9, 0}}}, {}, {}}};

    Edges expected = whole;
    expected.push_back(atBorder);
    Edges edges = expected;
    edges.insert(edges.begin() + 2, specks.begin(), specks.end());
    PictureEdges::RemoveShort(edges, border, 2.5f);
    EXPECT_EQ(edges, expected);
    PictureEdges::RemoveShort(edges, {}, 2.5f);
    EXPECT_EQ(edges, whole);
    edges.clear();
    PictureEdges::RemoveShort(edges, border, 2.5f);
    EXPECT_TRUE(edges.empty());
}
} // namespace
