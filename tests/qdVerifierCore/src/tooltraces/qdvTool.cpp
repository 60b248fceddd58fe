/*
 * Turns tool definitions of the host into qdvTool objects and checks the elements that come out:
 * their type, id, box, order, mesh tolerance and section. The constructor cuts overlapping parts
 * and keeps a copy of the definition, so later changes by the host do not reach it. Boxes,
 * profiles and sections come from a separate qdvAdditionalToolData, which is given the tool
 * through PrecomputeNewTool before it is asked by element id.
 */
#include "qdVerifierCore/src/tooltraces/qdvTool.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/tooltraces/DescribeTool.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolSection.h"
#include "tests/GetError.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tests/qdVerifierCore/src/tooltraces/MakeMill.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"
#include "tools/turning/qdGenericExtrudedTool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>

namespace
{
using namespace Verifier;
using Box = cadcam::qd3dBoundingBox<float>;
using enum qdvToolElementType;

TEST(qdvTool, HasOneElementForEachPartOfAMill)
{
    const qdvTool tool(MakeMill(), 7, 42);
    qdvAdditionalToolData data;
    data.PrecomputeNewTool(tool);

    // The parts stand on top of each other, each starting at the height where the one below ends:
    // 20, 40 and 44.
    const struct
    {
        qdvToolElementType type;
        Box box;
    } expected[] = {
        {Flute, {{-5, -5, 0}, {5, 5, 20}}},
        {Shaft, {{-5, -5, 20}, {5, 5, 40}}},
        {Arbor, {{-4, -4, 40}, {4, 4, 44}}},
        {Holder, {{-25, -25, 44}, {25, 25, 74}}},
    };
    // This has to stop the test on a mismatch, because the loop below indexes four elements
    // without a further check.
    ASSERT_EQ(tool.GetElements().size(), std::size(expected));
    for (std::int32_t i = 0; i < 4; ++i)
    {
        const qdvToolElement& element = tool.GetElements()[i];
        EXPECT_EQ(element.GetType(), expected[i].type);
        EXPECT_EQ(element.GetId(), (qdvToolElementId{7, i}));
        EXPECT_EQ(data.GetToolElementData(element.GetId()).box, expected[i].box);
        const auto& profile = data.GetToolElementProfileData(element.GetId());
        // The boxes are centred on the tool axis, so the largest x is the radius: 5 gives a
        // diameter of 10 for the flute, 25 gives 50 for the holder.
        EXPECT_EQ(profile.GetDiameter(), 2 * expected[i].box.GetMaximum().x);
        EXPECT_EQ(profile.GetLowestHeight(), expected[i].box.GetMinimum().z);
        EXPECT_EQ(tool.GetElementsOfPart(expected[i].type).size(), 1u);
    }
    // Parts that merely touch, as the flute and the shaft do at 20, do not count as overlapping.
    EXPECT_FALSE(data.GetToolData(7).hasZOverlappingElements);
}

TEST(qdvTool, KeepsElementsInTheOrderOfTheParts)
{
    const auto definition = GenericToolBuilder()
                                .Add(Holder, 20, 50, 60)
                                .Add(Holder, 25, 60, 70)
                                .Add(Flute, 5, 0, 10)
                                .Add(Shaft, 5, 20, 50)
                                .Add(Flute, 5, 10, 20)
                                .Add(Holder, 30, 70, 80)
                                .Build();
    // The parts were added in mixed order, but the elements are numbered part by part: the flutes
    // get 0 and 1, the shaft 2 and the holders 3 to 5. Within a part the order of adding stays, so
    // the holder added last is element 5.
    const qdvTool tool(definition, 3);
    EXPECT_EQ(tool.GetElementsOfPart(Flute).size(), 2u);
    EXPECT_EQ(tool.GetElementsOfPart(Shaft).size(), 1u);
    EXPECT_TRUE(tool.GetElementsOfPart(Arbor).empty());
    ASSERT_EQ(tool.GetElementsOfPart(Holder).size(), 3u);
    const qdvToolElement& lastHolder = tool.GetElementsOfPart(Holder)[2];
    EXPECT_EQ(lastHolder.GetId(), (qdvToolElementId{3, 5}));
    EXPECT_EQ(lastHolder.GetSolid().GetBoundingBox().GetMaximum().x, 30);
    EXPECT_EQ(lastHolder.GetSolidTransform().position.z, 70);
}

/// Whatever the tool is, its parts share their meshes with the host.
TEST(qdvTool, KeepsTheOriginalWhenTheHostChangesAMesh)
{
    using Mesh = cadcam::qdTMesh<double>;
    const auto kMetric = GenericToolBuilder::Units::Metric;
    const auto mesh = misc::MakeAutoPointer<Mesh>(cadcam::MakeBox<double>({-5, -5, 0}, {5, 5, 30}));
    const cadcam::qdMeshSolidDefinition<double> box(mesh);
    const cadcam::qdHolderDefinition<double> holder(box);
    // The same mesh serves as the cutting part of two tools and as the holder of the end mill, so
    // one change to it reaches all three.
    const misc::qdAutoPointer<const cadcam::qdTool> tools[] = {GenericToolBuilder().Add(Flute, box, 0).Build(),
        misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(
            cadcam::qdCuttingPartDefinition<double>(box), cadcam::qdHolderDefinition<double>(kMetric), kMetric),
        misc::MakeAutoPointer<cadcam::qdEndMill>(
            10, holder, 40, 20, cadcam::MakeCylinderArbor(8, 4, kMetric), kMetric)};
    for (const auto& hostTool : tools)
    {
        // Each round moves the shared point once more. The qdvTool is therefore made inside the
        // loop, after the earlier moves, and equals its host tool until the next move.
        const qdvTool tool(hostTool, 0);
        EXPECT_TRUE(AreEqual(*tool.GetOriginal(), *hostTool));
        mesh->GetPoints().front().x -= 1;
        EXPECT_FALSE(AreEqual(*tool.GetOriginal(), *hostTool)) << typeid(*hostTool).name();
    }
    // This spoils the shared mesh for all the tools at once, so it has to come after the
    // comparisons above.
    mesh->GetPoints().front().x = std::numeric_limits<double>::quiet_NaN();
    for (const auto& hostTool : tools)
        EXPECT_THROW(qdvTool(hostTool, 0), misc::qdException) << typeid(*hostTool).name();
}

TEST(qdvTool, CutsOverlappingParts)
{
    // The cone widens from 3 to 23 over a height of 40 and starts at 50, inside the flute that
    // ends at 60. The holder is cut at 60, so two parts become three elements.
    const auto definition =
        GenericToolBuilder().Add(Flute, 5, 0, 60).Add(Holder, GenericToolBuilder::MakeCone(3, 23, 40), 50).Build();
    EXPECT_EQ(qdvTool(definition, 0).GetElements().size(), 3u);
}

TEST(qdvTool, MeshesItsElementsAsFinelyAsTheirSizeAsksFor)
{
    const cadcam::qdWireSolidDefinition<double> wire(100, 0, GenericToolBuilder::Units::Metric, true);
    const qdvTool tool(GenericToolBuilder().Add(Flute, 5, 0, 10).Add(Shaft, wire, 0).Build(), 0);
    // The tolerance follows the diagonal of the box. The flute measures 10 in each direction,
    // which gives the root of 300. For the wire just the width counts, 100 * 100 twice, which
    // gives the root of 20000, and the factor is 1e-2 instead of 1e-4.
    EXPECT_FLOAT_EQ(tool.GetElements()[0].GetMeshTolerance(), 1e-4f * std::sqrt(300.0f));
    EXPECT_FLOAT_EQ(tool.GetElements()[1].GetMeshTolerance(), 1e-2f * std::sqrt(20000.0f));
}

/// Making the section of an insert takes longer than cutting a short move with it.
TEST(qdvTool, MakesEachSectionOfAnElementOnce)
{
    const qdvTool tool(MakeMill(), 0);
    qdvAdditionalToolData data;
    data.PrecomputeNewTool(tool);
    const qdvToolElement& flute = tool.GetElements().front();
    // The largest x of the first outline is the half width of the section. The offset is added to
    // it, so the flute of radius 5 reaches 6 at an offset of 1.
    const auto getWidth = [&](double offset)
    { return std::ranges::max(flute.GetSection(data, offset, 0.01)->region.at(0), {}, &qdvToolSection::Point::x).x; };
    EXPECT_NEAR(getWidth(0), 5, 0.01);
    EXPECT_NEAR(getWidth(1), 6, 0.01);
    // The results themselves are compared, not their outlines: the second call has to hand out the
    // section that data already holds.
    EXPECT_EQ(flute.GetSection(data, 1, 0.01), flute.GetSection(data, 1, 0.01));
}

TEST(qdvTool, NeedsAToolOfTheHost)
{
    EXPECT_EQ(GetError([] { qdvTool({}, 0); }), "Verifier::qdvTool::qdvTool: Can't create qdvTool for null-tool!");
    EXPECT_EQ(GetError([] { FromIndex(4); }), "Index out of range in qdvToolElementType::FromIndex!");
}
} // namespace
