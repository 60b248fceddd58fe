#include "qdVerifierCore/src/tooltraces/qdvTool.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "tests/GetError.h"
#include "tests/qdVerifierCore/src/tooltraces/MakeMill.h"

#include <gtest/gtest.h>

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
    ASSERT_EQ(tool.GetElements().size(), std::size(expected));
    for (std::int32_t i = 0; i < 4; ++i)
    {
        const qdvToolElement& element = tool.GetElements()[i];
        EXPECT_EQ(element.GetType(), expected[i].type);
        EXPECT_EQ(element.GetId(), (qdvToolElementId{7, i}));
        EXPECT_EQ(data.GetToolElementData(element.GetId()).box, expected[i].box);
        const auto& profile = data.GetToolElementProfileData(element.GetId());
        EXPECT_EQ(profile.GetDiameter(), 2 * expected[i].box.GetMaximum().x);
        EXPECT_EQ(profile.GetLowestHeight(), expected[i].box.GetMinimum().z);
        EXPECT_EQ(tool.GetElementsOfPart(expected[i].type).size(), 1u);
    }
    EXPECT_FALSE(data.GetToolData(7).hasZOverlappingElements);
}

TEST(qdvTool, HasNoDataBeforeItIsPrecomputed)
{
    const qdvAdditionalToolData data;
    EXPECT_THROW(data.GetToolData(0), misc::qdException);
    EXPECT_THROW(data.GetToolElementData({0, 0}), misc::qdException);
    EXPECT_THROW(data.GetToolElementProfileData({0, 0}), misc::qdException);
    EXPECT_THROW(qdvTool({}, 0), misc::qdException);
}
} // namespace
