/*
 * Checks how qdvToolSplitter::Split cuts a part at the height where another part that hides its
 * beginning ends. Split takes the pointer to the tool by reference: if it cuts, it returns true
 * and the pointer leads to a new tool, otherwise it returns false and the pointer stays. The tests
 * compare the heights covered by the parts before and after, which GetSpans collects.
 */
#include "qdVerifierCore/src/tooltraces/qdvToolSplitter.h"

#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;
using enum qdvToolElementType;
using Units = measures::qdMeasurable::Units;
using Spans = std::vector<std::pair<double, double>>;

const auto MakeCone = GenericToolBuilder::MakeCone;

// Gives the lowest and highest z of each part in the tool. The box is in the part's own
// coordinates, so the z shift of the placement is added: a cone from 0 to 40 placed at 50 gives
// {50, 90}. Rotations are not taken into account, so the placements must be free of them.
template <class Parts>
Spans GetSpans(const Parts& parts)
{
    Spans spans;
    for (const auto& [part, placement] : parts)
    {
        const auto box = part->GetSolidDefinition().GetBoundingBox();
        const double offset = (*placement)(2, 3);
        spans.emplace_back(box.GetMinimum().z + offset, box.GetMaximum().z + offset);
    }
    return spans;
}

TEST(qdvToolSplitter, CutsAHolderWhoseNoseHidesInTheShaft)
{
    const auto whole = GenericToolBuilder()
                           .Add(Flute, 5, 0, 20)
                           .Add(Shaft, 5, 20, 60)
                           .Add(Holder, MakeCone(3, 23, 40), 50)
                           .Build(Units::Inch);
    auto tool = whole;
    ASSERT_TRUE(qdvToolSplitter::Split(tool));
    EXPECT_EQ(GetSpans(tool->GetCuttingParts()), (Spans{{0, 20}}));
    EXPECT_EQ(GetSpans(tool->GetNonCuttingParts()), (Spans{{20, 60}}));
    EXPECT_EQ(GetSpans(tool->GetHolderParts()), (Spans{{50, 60}, {60, 90}}));
    // The cone widens by 0.5 per unit of height. The lower piece is 10 high, so it ends at a
    // radius of 3 + 5 = 8.
    EXPECT_EQ(tool->GetHolderParts()[0].first->GetSolidDefinition().GetBoundingBox().GetMaximum().x, 8);
    EXPECT_EQ(tool->GetUnits(), Units::Inch);
    EXPECT_EQ(GetSpans(whole->GetHolderParts()), (Spans{{50, 90}})) << "the old tool stays";

    // The lower piece still lies within the shaft, but both end at 60, so there is nothing left to
    // cut.
    EXPECT_FALSE(qdvToolSplitter::Split(tool)) << "all is cut";
}

TEST(qdvToolSplitter, LeavesAloneWhatNeedsNoCut)
{
    // The cases in turn: parts that touch at 60, a holder that is wider than the shaft from its
    // start, an overlap of just 0.5, and a cone that starts and ends just 0.5 above the shaft.
    const struct
    {
        const char* name;
        GenericToolBuilder tool;
    } cases[] = {
        {"stacked", GenericToolBuilder().Add(Flute, 5, 0, 20).Add(Shaft, 5, 20, 60).Add(Holder, 20, 60, 90)},
        {"wide holder around the shaft", GenericToolBuilder().Add(Shaft, 5, 0, 60).Add(Holder, 20, 40, 90)},
        {"hardly overlapping", GenericToolBuilder().Add(Shaft, 5, 0, 60).Add(Holder, MakeCone(3, 23, 40), 59.5)},
        {"starting together", GenericToolBuilder().Add(Shaft, 5, 0, 60).Add(Holder, MakeCone(3, 23, 60), 0.5)},
    };
    for (const auto& c : cases)
    {
        const auto whole = c.tool.Build();
        auto tool = whole;
        EXPECT_FALSE(qdvToolSplitter::Split(tool)) << c.name;
        // Without a cut the pointer must still lead to the same tool, not to an equal copy.
        EXPECT_EQ(tool, whole) << c.name;
    }
}

TEST(qdvToolSplitter, CutsWhatGoesOnAboveAnInsert)
{
    using Insert = cadcam::qdExtrudedSolidDefinition<double>;
    cadcam::qd2dContour<double> outline;
    const cadcam::qdTPoint2d<double> corners[] = {{0, 0}, {4, 0}, {4, 10}, {0, 10}};
    // The remainder leads the last line back to the first corner, which closes the outline.
    for (int i = 0; i < 4; ++i)
        outline.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % 4]));
    const Insert insert({outline}, 0, {0, 0, 2}, 0, Units::Metric);

    // The second coordinate of the outline becomes the height, so the insert reaches from 0 to 10.
    // The holder starts at 5 and is cut at 10 although it is wide from its start, unlike one
    // around a shaft.
    auto tool = GenericToolBuilder().Add(Flute, insert, 0).Add(Holder, 20, 5, 30).Build();
    ASSERT_TRUE(qdvToolSplitter::Split(tool));
    EXPECT_EQ(GetSpans(tool->GetCuttingParts()), (Spans{{0, 10}}));
    EXPECT_EQ(GetSpans(tool->GetHolderParts()), (Spans{{5, 10}, {10, 30}}));
}

TEST(qdvToolSplitter, KeepsPlacements)
{
    GenericToolBuilder::Placement aside;
    aside(0, 3) = 1;
    aside(2, 3) = 50;
    auto tool = GenericToolBuilder().Add(Shaft, 5, 0, 60).Add(Holder, MakeCone(3, 23, 40), aside).Build();
    ASSERT_TRUE(qdvToolSplitter::Split(tool));
    // Both pieces keep the whole placement, including the shift in x. The cut changes the solids,
    // not where they are placed.
    for (const auto& [part, placement] : tool->GetHolderParts())
        EXPECT_EQ(*placement, aside);
}

TEST(qdvToolSplitter, KeepsAMeshAroundTheShaftWhole)
{
    // The shaft ends at 40 inside the mesh, which goes on to 50, yet the mesh is not cut there.
    const cadcam::qdMeshSolidDefinition<double> mesh(cadcam::MakeBox<double>({-9, -9, 0}, {9, 9, 50}));
    const auto whole = GenericToolBuilder().Add(Shaft, 5, 10, 40).Add(Holder, mesh, 0).Build();
    auto tool = whole;
    EXPECT_FALSE(qdvToolSplitter::Split(tool));
    EXPECT_EQ(tool, whole);
}
} // namespace
