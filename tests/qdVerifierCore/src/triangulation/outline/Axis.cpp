/*
 * Checks the rise that FindAxis gives for each move in short sequences of straight moves: the
 * climb per radian where they wind on around an axis, and zero where they don't or where the mill
 * is tall enough to take in all turns. Each case pairs a mill outline with a list of ways. The
 * ways become moves in a ToolWays, and each move is then asked about through a vertex that names
 * it by its index.
 */
#include "qdVerifierCore/src/triangulation/outline/Axis.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <cmath>
#include <numbers>

namespace
{
using namespace Verifier;
using cadcam::Line;
using Place = cadcam::qdTPoint3d<float>;

constexpr float kPitch = 3;

/// Short pieces, whose places have three decimals.
std::vector<std::array<Place, 2>> MakeHelix()
{
    // Each step of i turns by 10 degrees and climbs by 3 / 36, so i = 1 gives (7.878, 1.389,
    // 0.083), and the 12 pieces cover 120 degrees and climb by 1.
    const auto getPlace = [](int i)
    {
        const double turn = i * std::numbers::pi / 18;
        const auto round = [](double x) { return static_cast<float>(std::round(x * 1000) / 1000); };
        return Place{round(8 * std::cos(turn)), round(8 * std::sin(turn)), round(kPitch * i / 36.)};
    };
    std::vector<std::array<Place, 2>> ways;
    for (int i = 0; i < 12; ++i)
        ways.push_back({getPlace(i), getPlace(i + 1)});
    return ways;
}

ToolWays::Part MakeMill(const cadcam::Contour& outline)
{
    return {misc::MakeAutoPointer<const qdvRevolvedToolElementProfileData>(outline, qdvToolElementJoints()), 0};
}

/// Where moves are as long and climb as much, they may still be passes one below the other, or a ramp that turns.
TEST(Axis, IsThatOfMovesThatGoOnAroundIt)
{
    const ToolWays::Part threadMill = MakeMill(cadcam::MakeContour(Line({0, 0}, {1, 1}), Line({1, 1}, {0.5, 2}),
        Line({0.5, 2}, {0.5, 9}), Line({0.5, 9}, {0, 9}), Line({0, 9}, {0, 0})));
    const ToolWays::Part disc = MakeMill(
        cadcam::MakeContour(Line({0, 0}, {1, 0}), Line({1, 0}, {1, 2}), Line({1, 2}, {0, 2}), Line({0, 2}, {0, 0})));
    const ToolWays::Part endMill = MakeMill(
        cadcam::MakeContour(Line({0, 0}, {1, 0}), Line({1, 0}, {1, 9}), Line({1, 9}, {0, 9}), Line({0, 9}, {0, 0})));
    qdvExtFieldWorkpiece stock;
    const qdvWorkpiece::Scaling axis{30, 0.5f, 14.5f, 0};
    stock.Set3Ortho(true);
    stock.InitializeWorldFromScaling({axis, axis, axis}, {}, 0.5f);
    const std::vector<std::array<Place, 2>> passes{{{{0, 0.001f, 4}, {28, 9, 2}}}, {{{0, 0, 2}, {28, 9, 0}}}};
    const std::vector<std::array<Place, 2>> back{{{{0, 0, 4}, {28, 9, 2}}}, {{{28, 9, 2}, {0, 0.001f, 0}}}};
    // The first move goes by (28, 9) and the second by (-9, 28): equally long and with the same
    // fall of 2, but at right angles.
    const std::vector<std::array<Place, 2>> corner{{{{0, 0, 4}, {28, 9, 2}}}, {{{28, 9, 2}, {19, 37, 0}}}};
    // Climb per radian, about 0.477. With places rounded to 0.001, one piece has 0.083 / 0.1745 =
    // 0.476, hence the tolerance of 0.005 below.
    constexpr double kRise = kPitch / (2 * std::numbers::pi);
    for (const auto& [name, mill, ways, rise] :
        {std::tuple("thread", threadMill, MakeHelix(), kRise), std::tuple("groove", disc, MakeHelix(), kRise),
            std::tuple("wall that takes all turns", endMill, MakeHelix(), 0.),
            std::tuple("passes", threadMill, passes, 0.), std::tuple("back", threadMill, back, 0.),
            std::tuple("corner", threadMill, corner, 0.)})
    {
        ToolWays moves;
        for (const auto& [from, to] : ways)
            moves.Add(new qdvToolMove(qdvRevolvedLinearToolTrace(from, {0, 0, 1}, to, {0, 0, 1}), {}), {&mill, 1});
        for (std::size_t i = 0; i < ways.size(); ++i)
        {
            qdvVertexData end;
            end.SetMove(static_cast<std::int32_t>(i));
            EXPECT_NEAR(Dual::Outline::FindAxis(stock, SweptPlaces(&moves), end).rise, rise, 0.005)
                << "rise of the " << name << " at move " << i;
        }
    }
}
} // namespace
