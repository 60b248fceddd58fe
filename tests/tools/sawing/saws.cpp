/*
 * Checks which blade and wire dimensions the constructors refuse, and what boxes and lengths the
 * accepted tools report before and after a change to inches. GetErrors runs a callable and hands
 * back the error codes in order, so an empty list means that nothing was refused. The tools are
 * made anew in each test and share only the constant metric holder.
 */
#include "tests/tools/GetErrors.h"
#include "tools/approximation/qdToolToGenericToolConverter.h"
#include "tools/parts/qdWireSolidDefinition.h"
#include "tools/qdToolKindQuery.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/sawing/qdGenericSawingTool.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;
using Errors = std::vector<std::uint32_t>;
using Box = qd3dBoundingBox<double>;

// Compares false with every number, so a check written as "not above zero" catches it and one
// written as "below or equal to zero" doesn't.
constexpr double kNotANumber = std::numeric_limits<double>::quiet_NaN();
constexpr auto kMetric = Units::Metric;
const auto kHolder = MakeCylinderHolder(50, 30, kMetric);

// Each row departs from the first one in one or two values, so the codes can be traced to them. A
// straight length of 600 on a blade of 500 is refused for the straight flank and accepted for the
// tangent one.
TEST(qdChainSawTool, RefusesImpossibleBlades)
{
    constexpr auto kStraight = qdChainSawTool::kStraightFlank;
    constexpr auto kTangent = qdChainSawTool::kTangentFlank;
    const struct
    {
        const char* name;
        // The order differs from the constructor's, which takes the flank type before the width.
        double cornerRadius, width, thickness, length, straightLength, upperWidth;
        std::int32_t flankType;
        Errors errors;
    } cases[] = {
        {"good", 20, 100, 5, 500, 300, 80, kStraight, {}},
        {"leaning from the corner on", 20, 100, 5, 500, 600, 80, kTangent, {}},
        {"straight above its end", 20, 100, 5, 500, 600, 80, kStraight, {2306}},
        {"no corner", 0, 100, 5, 500, 300, 80, kStraight, {2163}},
        {"no width", 20, kNotANumber, 5, 500, 300, 80, kStraight, {2303}},
        {"no length", 20, 100, 5, 0, 300, 80, kStraight, {2304}},
        {"no straight length", 20, 100, 5, 500, 0, 80, kStraight, {2304}},
        {"no upper width", 20, 100, 5, 500, 300, 0, kStraight, {2307}},
        {"no thickness", 20, 100, 0, 500, 300, 80, kStraight, {2300, 2302}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(GetErrors(
                      [&]
                      {
                          qdChainSawTool(kHolder, c.cornerRadius, qdChainSawTool::kCorneredTip, c.flankType, c.width,
                              c.thickness, c.length, c.straightLength, c.upperWidth, kMetric);
                      }),
            c.errors)
            << c.name;
}

// The default blade is 100 wide, 5 thick and 500 long. It is centred on the axis, with the width
// along x and the thickness along y, and the holder starts at z 500 where the blade ends.
TEST(qdChainSawTool, ConvertsItsWholeBlade)
{
    qdChainSawTool saw;
    EXPECT_EQ(saw.GetBoundingBox(kCuttingPart), Box({-50, -2.5, 0}, {50, 2.5, 500}));
    EXPECT_EQ(saw.GetBoundingBox(kHolderPart), Box({-25, -25, 500}, {25, 25, 530}));
    saw.SetUnits(Units::Inch, false);
    EXPECT_DOUBLE_EQ(saw.GetThickness(), 5 / 25.4);
    EXPECT_DOUBLE_EQ(saw.GetFluteLength(), 500 / 25.4);
    // Compares the dynamic types, so a Clone that is inherited and makes a base object fails here.
    EXPECT_EQ(typeid(*saw.Clone()), typeid(saw));
}

// The tool itself can be made with thickness 5; asking for its flute length is what fails. A
// negative thickness gives the same two codes as a chain saw without thickness.
TEST(qdGenericSawingTool, HasNoKnownSize)
{
    EXPECT_EQ(GetErrors([] { qdGenericSawingTool(kHolder, 5, kMetric).GetFluteLength(); }), Errors{2685});
    EXPECT_EQ(GetErrors([] { qdGenericSawingTool(kHolder, -5, kMetric); }), (Errors{2300, 2302}));
}

TEST(qdWireTool, BecomesACuttingPartWithoutAHolder)
{
    qdWireTool wire(0.25, 10, kMetric, true);
    // An infinite wire still has a box of the given length 10, centred on the axis with half the
    // diameter to each side.
    EXPECT_EQ(wire.GetBoundingBox(kCuttingPart), Box({-0.125, -0.125, 0}, {0.125, 0.125, 10}));
    EXPECT_FALSE(wire.GetBoundingBox(kHolderPart).IsInitialized());
    EXPECT_THROW(wire.GetHolder(), misc::qdException);
    EXPECT_TRUE(IsWireTool(wire));

    // The units change before the conversion, so the generic tool must take over inches.
    wire.SetUnits(Units::Inch, false);
    const auto converted = qdToolToGenericToolConverter::Convert(wire);
    const auto* solid = GetWireSolidDefinition(converted.Get());
    ASSERT_TRUE(solid);
    EXPECT_DOUBLE_EQ(solid->GetWireDiameter(), 0.25 / 25.4);
    EXPECT_TRUE(solid->HasInfiniteLength());
    EXPECT_EQ(converted->GetBoundingBox(kCuttingPart), solid->GetBoundingBox());
    EXPECT_TRUE(converted->GetHolderParts().empty());
}

TEST(qdWireTool, HasASizeThatCanBeComputedWith)
{
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    constexpr std::uint32_t kDiameter = 2105;
    constexpr std::uint32_t kLength = 2103;
    for (const double bad : {0.0, -1.0, 1e13, kInfinity, std::nan("")})
    {
        EXPECT_EQ(GetErrors([&] { qdWireTool(bad, 10, kMetric, true); }).front(), kDiameter) << bad;
        EXPECT_EQ(GetErrors([&] { qdWireTool(2, bad, kMetric, false); }).front(), kLength) << bad;
        // The lengths refused above are accepted here, because the last argument makes the wire
        // infinite.
        EXPECT_NO_THROW(qdWireTool(2, bad, kMetric, true)) << bad;
    }
}
} // namespace
