/*
 * Checks which measures the drilling tools accept and which values they derive. The constructors
 * do the checking, so most cases just build a tool and let GetErrors collect the numbers thrown,
 * the tool's own first and the reason after it; an empty list means that the tool was accepted.
 * The remaining checks read back values that a constructor or a change of units has set.
 */
#include "tests/tools/GetErrors.h"
#include "tools/drills/qdBoreBar.h"
#include "tools/drills/qdCSink.h"
#include "tools/drills/qdCntrBore.h"
#include "tools/drills/qdCtrDrill.h"
#include "tools/drills/qdDrill.h"
#include "tools/drills/qdReamer.h"
#include "tools/drills/qdSpotDrill.h"
#include "tools/drills/qdTap.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>

#include <functional>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;
using Shoulder = qdTypedRevolvedTool::Shoulder;
using Errors = std::vector<std::uint32_t>;
using enum qdCornerRadiusType;

constexpr auto kMetric = Units::Metric;
const auto kArbor = MakeCylinderArbor(6, 10, kMetric);
const auto kHolder = MakeCylinderHolder(50, 30, kMetric);
// Starts at 20, the flute length that the tools below are given.
const Shoulder kShoulder(10, 20, kMetric);

TEST(Drills, HaveAPointThatEndsBelowTheShoulder)
{
    const struct
    {
        const char* name;
        // Builds a tool and drops it at once, as just the constructor's checks matter.
        std::function<void(double tipAngle)> make;
        std::uint32_t error;
        // Differs by kind: the drill reports its own number for a bad tip angle, the others share
        // 2113.
        std::uint32_t badAngle;
    } kinds[] = {
        {"drill", [](double tip) { qdDrill(10, kHolder, 30, 20, kArbor, tip, kShoulder, kMetric); }, 2115, 2228},
        {"spot drill", [](double tip) { qdSpotDrill(10, kHolder, 30, 20, kArbor, tip, kShoulder, kMetric); }, 2118,
            2113},
        {"countersink", [](double tip) { qdCSink(10, kHolder, 30, 20, kArbor, 0, None, tip, kShoulder, kMetric); },
            2132, 2113},
        {"centre drill", [](double tip) { qdCtrDrill(10, kHolder, 30, 20, kArbor, tip, 60, kShoulder, kMetric); }, 2111,
            2113},
        {"left tap", [](double tip) { qdTapLH(10, kHolder, 30, 20, kArbor, 0, None, tip, 0, kShoulder, kMetric); },
            2119, 2113},
        {"right tap", [](double tip) { qdTapRH(10, kHolder, 30, 20, kArbor, 0, None, tip, 0, kShoulder, kMetric); },
            2120, 2113},
    };
    for (const auto& kind : kinds)
    {
        EXPECT_EQ(GetErrors([&] { kind.make(118); }), Errors()) << kind.name;
        // A flat tip is the upper limit and still allowed; 181 is not.
        EXPECT_EQ(GetErrors([&] { kind.make(180); }), Errors()) << kind.name;
        EXPECT_EQ(GetErrors([&] { kind.make(181); }), (Errors{kind.error, kind.badAngle})) << kind.name;
        EXPECT_EQ(GetErrors([&] { kind.make(0); }), (Errors{kind.error, kind.badAngle})) << kind.name;
        // The point is as high as the radius divided by the tangent of half the angle: 5 / tan(9)
        // is about 31.6, beyond the flutes at 20, whereas 118 degrees gives about 3.
        EXPECT_EQ(GetErrors([&] { kind.make(18); }), (Errors{kind.error, 2112})) << kind.name; // 31.6 high
    }
}

TEST(qdCSink, DropsTheRadiusOfAFullCorner)
{
    // The type Full is kept, but the radius of 3 that came with it is replaced by 0.
    const qdCSink full(10, kHolder, 30, 20, kArbor, 3, Full, 90, kShoulder, kMetric);
    EXPECT_EQ(full.GetCornerRadius(), 0);
    EXPECT_EQ(full.GetCornerRadiusType(), Full);
    EXPECT_EQ(qdCSink().GetCornerRadiusType(), None);
}

TEST(qdCtrDrill, HasAPilot)
{
    // No pilot is given here, so the constructor derives one: 6 wide and 4.5 long for a diameter
    // of 9.
    qdCtrDrill drill(9, kHolder, 30, 20, kArbor, 118, 60, kShoulder, kMetric);
    EXPECT_DOUBLE_EQ(drill.GetPilotDiameter(), 6);
    // Converts the derived measures along with the others, from 6 mm to 6 / 25.4 inches.
    drill.SetUnits(Units::Inch, false);
    EXPECT_DOUBLE_EQ(drill.GetPilotDiameter(), 6 / 25.4);
    EXPECT_DOUBLE_EQ(drill.GetPilotLength(), 4.5 / 25.4);

    // This longer constructor takes the pilot's diameter and length, 4 here, instead of deriving
    // them.
    const auto make = [](double shoulderAngle, double pilotDiameter)
    { qdCtrDrill(9, kHolder, 30, 20, kArbor, 118, shoulderAngle, pilotDiameter, 4, kShoulder, kMetric); };
    EXPECT_EQ(GetErrors([&] { make(0, 6); }), (Errors{2111, 2114}));
    // The pilot of 10 would be wider than the drill of 9.
    EXPECT_EQ(GetErrors([&] { make(60, 10); }), (Errors{2111, 2279}));
}

TEST(qdBoreBar, EndsItsFlankBeforeTheAxis)
{
    const auto make = [](double cornerRadius, double taperAngle)
    { qdBoreBar(50, kHolder, 30, 20, kArbor, cornerRadius, taperAngle, Corner, kShoulder, kMetric); };
    // The flank leans towards the axis over the flute length: 20 * tan(45) = 20 stays below the
    // radius of 25, whereas tan(52) in the next case takes it past the axis. A taper of 0 is
    // refused for a reason of its own.
    EXPECT_EQ(GetErrors([&] { make(1, 45); }), Errors());
    EXPECT_EQ(GetErrors([&] { make(0, 52); }), (Errors{2131, 2024})); // 25.6 wide at the top
    EXPECT_EQ(GetErrors([&] { make(1, 0); }), (Errors{2131, 2122}));
}

TEST(qdReamer, KeepsItsTipRatio)
{
    EXPECT_EQ(qdReamer(10, kHolder, 30, 20, kArbor, kShoulder, kMetric, 0.25).GetTipRatio(), 0.25);
    // The diameter of 0 is what is refused; a tip ratio of 0 is valid.
    EXPECT_EQ(GetErrors([] { qdReamer(0, kHolder, 30, 20, kArbor, kShoulder, kMetric, 0); }), (Errors{2158, 2105}));
    EXPECT_DOUBLE_EQ(qdReamer().GetOverallLength(), 2);
    EXPECT_DOUBLE_EQ(qdCntrBore().GetOverallLength(), 2);
}
} // namespace
