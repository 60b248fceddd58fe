#include "tools/drills/qdBoreBar.h"
#include "tools/drills/qdCSink.h"
#include "tools/drills/qdCntrBore.h"
#include "tools/drills/qdCtrDrill.h"
#include "tools/drills/qdDrill.h"
#include "tools/drills/qdReamer.h"
#include "tools/drills/qdSpotDrill.h"
#include "tools/drills/qdTapLH.h"
#include "tools/drills/qdTapRH.h"
#include "tools/mills/barrel/qdBarrelAdvancedMill.h"
#include "tools/mills/barrel/qdBarrelLensMill.h"
#include "tools/mills/barrel/qdBarrelMill.h"
#include "tools/mills/barrel/qdBarrelTangentMill.h"
#include "tools/mills/barrel/qdBarrelTaperMill.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdConvexTipMill.h"
#include "tools/mills/qdDoveMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdFaceMill.h"
#include "tools/mills/qdLolMill.h"
#include "tools/mills/qdRadMill.h"
#include "tools/mills/qdSlotMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/mills/qdTaperMill.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;

template <class Kind>
class DefaultTool : public testing::Test
{
};

using Kinds = testing::Types<qdBarrelAdvancedMill, qdBarrelLensMill, qdBarrelMill, qdBarrelTangentMill,
    qdBarrelTaperMill, qdBoreBar, qdBullMill, qdCSink, qdChamferMill, qdCntrBore, qdConvexTipMill, qdCtrDrill,
    qdDoveMill, qdDrill, qdEndMill, qdFaceMill, qdLolMill, qdRadMill, qdReamer, qdSlotMill, qdSpherMill, qdSpotDrill,
    qdTapLH, qdTapRH, qdTaperMill>;
TYPED_TEST_SUITE(DefaultTool, Kinds);

TYPED_TEST(DefaultTool, IsCompleteAndConvertible)
{
    TypeParam tool;
    EXPECT_GT(tool.GetToolDiameter(), 0);
    EXPECT_GT(tool.GetFluteLength(), 0);
    EXPECT_GE(tool.GetShoulderLength(), tool.GetFluteLength());
    EXPECT_GT(tool.GetOverallLength(), tool.GetShoulderLength()) << "no arbor";

    const double height = tool.GetPartsHeight(kCuttingPart | kNonCuttingPart | kArborPart | kHolderPart);
    tool.SetUnits(measures::qdMeasurable::Units::Inch, false);
    EXPECT_NEAR(tool.GetPartsHeight(kCuttingPart | kNonCuttingPart | kArborPart | kHolderPart), height / 25.4, 1e-9);
}

TYPED_TEST(DefaultTool, CopiesWithItsKind)
{
    const TypeParam tool;
    const misc::qdAutoPointer<qdTool> copy = tool.Clone();
    EXPECT_EQ(typeid(*copy), typeid(tool));
    EXPECT_EQ(copy->GetOverallLength(), tool.GetOverallLength());
}
} // namespace
