/*
 * Cuts small grooves, strokes, dents and lands into a stock and checks the rendered picture
 * against sizes worked out from the tool's shape. A case makes its own MillingHost with a box, the
 * nails' distance and mostly a model, then calls SetTool, Cut and Render in that order, since a
 * cut uses the tool set last and the picture shows the cuts made so far. The Renderer then holds
 * lines and triangles in groups, which are measured by direction, by height or one by one.
 * RenderedSurfaces take their model from the test's parameter, RenderedBoards name it, and
 * RenderedHeightFields leave it at the host's default. Predicates on places cut out a window that
 * leaves out the stock's own edges and, where needed, the rim or the floor. The sizes in the code
 * depend on each other, so a changed depth, tip or angle needs new windows and expected values.
 */
#include "tests/api/pictures/PictureTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdTaperMill.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <limits>
#include <map>
#include <numbers>
#include <ranges>
#include <set>
#include <utility>
#include <vector>

namespace
{
/// Only some nails hit the tip's floor, unless it is wider than their distance: then three boards may show one edge for
/// both. Height fields always show two.
TEST_P(RenderedSurfaces, HaveWholeLinesAlongTheBottomOfAnEngravedGroove)
{
    if (GetParam() == VerifierUtil::QDV_FM_EXTFIELD)
        GTEST_SKIP() << "doesn't know its walls exactly";
    constexpr auto kMetric = MillingHost::kMetric;
    // The floor of this groove is 0.2 wide. At distances of 0.25 and 1 a row of nails can miss it,
    // at 0.15 it can't. The second number turns the groove against the grid: 20 aside over a
    // length of 40 is a slope of one half.
    for (const auto& [nails, aside] : {std::pair(0.25f, 0.0f), {0.25f, 3.0f}, {0.25f, 10.0f}, {0.25f, 20.0f},
             {1.0f, 20.0f}, {0.15f, 0.0f}, {0.15f, 20.0f}})
    {
        SCOPED_TRACE(testing::Message() << "nails " << nails << ", aside " << aside);
        MillingHost host({0, 0, 0}, {50, 50, 10}, nails, GetParam());
        // The first number is the diameter of the flat tip and the 45 is the angle between flank
        // and axis. Half the width of a groove is therefore tip / 2 + depth * tan(angle), here 0.1
        // + 1 = 1.1 at the face for a depth of 1. The other chamfer mills below follow the same
        // rule, and their windows and expected widths come from it.
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        // Shifts the groove by a quarter of the nails' distance, so that its two sides lie
        // differently to the nails: it starts at y = 5.0625 for 0.25 and at 5.25 for 1.
        const float start = 5 + nails / 4;
        host.engine->Cut(host.At(5, start, 9), host.At(45, start + aside, 9));
        Renderer renderer;
        host.engine->Render(&renderer);
        constexpr float kStep = 0.5f;
        // A field has to show both edges of the floor at whatever distance. The other models must
        // do so only where the nails are closer than the floor is wide, which is the case for 0.15
        // against 0.2.
        const int fewest = GetParam() == VerifierUtil::QDV_FM_FIELD || nails < 0.2f ? 2 : 1;
        // Goes along the groove and counts the lines that pass each x. The samples stay 5 away
        // from both ends of the cut at 5 and 45, where lines run around the tip, and the third of
        // a step keeps them off round coordinates at which pieces of lines are likely to join.
        for (float x = 10 + kStep / 3; x < 40; x += kStep)
        {
            int count = 0;
            for (const auto& [group, lines] : renderer.lines)
                count += static_cast<int>(std::ranges::count_if(lines,
                    [x](const qdvRenderLine& line)
                    {
                        // A line may run either way, so its ends are sorted first. One end counts
                        // and the other doesn't, so two pieces that join exactly at x give one
                        // line and not two or none.
                        const auto [first, last] = std::minmax(line.start.x, line.end.x);
                        // The floor lies at 9 and the rim at 10, so this height keeps the edges of
                        // the floor and drops those of the face.
                        return line.start.z > 8 && line.start.z < 9.3f && first < x && last >= x;
                    }));
            // Stops at the first gap, as one missing piece would otherwise be reported for many x.
            ASSERT_GE(count, fewest) << x;
            ASSERT_LE(count, 2) << x;
        }
    }
}

/// Some nails end in it, and many miss it.
TEST(RenderedFields, HaveAWholeNotchThatRoughingHasCutIntoAFillet)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFillet = 4;
    constexpr float kLeft = 1.2f;          // by the roughing tool, beside the walls
    constexpr float kPiece = 3;            // of the notch
    // The fillet is a quarter of a circle that touches wall and floor. At a height of 0 it is 4
    // wide and at 4 it has no width. At 1.2 it is 4 - sqrt(16 - 7.84) = 1.143 wide.
    const auto getWidth = [](float height) // of the fillet there
    { return kFillet - std::sqrt(kFillet * kFillet - std::pow(kFillet - height, 2.0f)); };
    // The depth is how far the roughing tool's lower corner goes into the fillet, and the slant is
    // how far the path moves aside on its way through the stock.
    for (const auto& [depth, slant] :
        {std::pair(0.06f, 1.0f), {0.09f, 1.0f}, {0.09f, 12.0f}, {0.15f, 1.0f}, {0.3f, 3.0f}})
    {
        MillingHost host({0, 0, 0}, {80, 60, 20}, 0.4f, VerifierUtil::QDV_FM_FIELD);
        // Both tools take the same slanting path, so the notch is equally wide on both sides. The
        // path begins and ends 9 outside the stock, which is more than either tool's radius, so no
        // round end remains in it.
        const auto cut = [&](const MillingHost::Tool& tool, float height)
        {
            host.engine->SetTool(tool, 0);
            host.engine->Cut(host.At(-9, 30, height), host.At(89, 30 + slant, height));
        };
        // For a depth of 0.06 this is 1.143 - 0.06 = 1.083. The quarter circle is symmetric, so
        // the same function gives the width at a height and the height at a distance from the
        // wall.
        const float height = getWidth(kLeft) - depth; // it is as wide as high there
        // A mill of 10 - 2.4 = 7.6 leaves 1.2 beside each wall of the later slot of 10. It has to
        // go deeper than the fillet's surface there, or the bull mill would leave nothing of its
        // floor.
        cut(host.MakeEndMill(10 - 2 * kLeft, 40), 5 + height);
        cut(misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
                cadcam::MakeCylinderArbor(10, 5, kMetric), kFillet, cadcam::qdBullMill::Shoulder(10, 60, kMetric),
                kMetric),
            5);
        Renderer renderer;
        host.engine->Render(&renderer);
        // At a height of 1.083 the fillet is 1.263 wide, of which the roughing tool has taken all
        // but 1.2. So a level strip of 0.063 is left on each side, and 2 * 3 * 0.063 = 0.38 is its
        // area in a piece of 3.
        const float area = 2 * kPiece * (getWidth(height) - kLeft); // on both sides
        float least = area;
        // Slides a window of 3 along the slot in steps of 1 and keeps the worst one. A total over
        // the whole length could hide a gap, as surplus elsewhere would make up for it.
        for (float x = 0; x + kPiece < 80; ++x)
            least = std::min(least, renderer.MeasureFloor(5 + height, x, x + kPiece));
        // Half the area is enough, since the strip is only between 0.06 and 0.35 wide where the
        // nails are 0.4 apart. A window without any notch gives 0 and fails.
        EXPECT_GT(least, area / 2) << depth << ' ' << slant;
    }
}

/// Its triangles are as long as the stock and far narrower than the nails' distance.
TEST(RenderedBoards, HaveNoEdgeInTheFilletOfAStraightSlot)
{
    constexpr auto kMetric = MillingHost::kMetric;
    // Moves the walls, which stand 2 to each side, to other places between the nails.
    for (const float x : {16.4f, 16.5f, 16.7f})
    {
        MillingHost host({0, 0, 0}, {40, 10, 6}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(4, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 45,
                cadcam::MakeCylinderArbor(4, 5, kMetric), 0.4, cadcam::qdBullMill::Shoulder(4, 45, kMetric), kMetric),
            0);
        host.engine->Cut(host.At(x, -5, 3), host.At(x, 15, 3));
        Renderer renderer;
        host.engine->Render(&renderer);
        // The fillet lies between 3 and 3.4, so both its borders are in this window, while the rim
        // at 6 isn't. The margins in y leave out the outlines at the two ends of the slot.
        const auto isInSlot = [](const auto& place)
        { return place.z > 2.9f && place.z < 5.5f && place.y > 0.1f && place.y < 9.9f; };
        // MeasureLines adds up how far the matching lines go in the given direction, so a line
        // across it adds nothing. Floor, fillet and wall join without a corner here, hence not
        // even a short piece along the slot is allowed.
        EXPECT_EQ(renderer.MeasureLines({0, 1, 0}, isInSlot), 0) << x;
    }
}

/// Low steps in a floor end at the slot's walls, whose cells then have several vertices.
TEST(RenderedBoards, HaveNoSpikesBesideASlotInARoughFloor)
{
    MillingHost host({0, 0, 0}, {40, 40, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    // Gives the stock a colour of its own, so that the triangles below can be told apart by who
    // made their surface.
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(MakeBallMill(8), 0);
    // Thirty slanting passes lie 2.5 apart in y, or 2.4 across their way. A ball with a radius of
    // 4 then leaves ridges of 4 - sqrt(16 - 1.2 * 1.2) = 0.19 between them. These are the low
    // steps that end at the slot. The passes begin far below the stock in y, as they move 17 aside
    // on their way.
    for (int i = 0; i < 30; ++i)
    {
        const float y = 2.5f * static_cast<float>(i) - 36;
        host.engine->Cut(host.At(-10, y, 8.6f), host.At(50, y + 17, 8.6f));
    }
    host.engine->SetTool(host.MakeEndMill(4, 40), 1);
    // Goes to -1 and so through the whole stock: the slot's colour is on its walls only, which
    // stand at 18 and 22.
    host.engine->Cut(host.At(20, -10, -1), host.At(20, 50, -1));
    Renderer renderer;
    host.engine->Render(&renderer);
    std::map<std::array<float, 2>, float> farthest; // from the middle of the slot, by color
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (const MillingHost::Point& place : triangle.positions)
        {
            // A new entry begins at 0, so the maximum works from the first corner on. Red and blue
            // of the first corner are enough as a key as long as stock, ball mill and end mill
            // differ in them.
            float& distance = farthest[{triangle.colors[0].red, triangle.colors[0].blue}];
            distance = std::max(distance, std::abs(place.x - 20));
        }
    // The next check takes the smallest of the distances for that of the slot. That holds only if
    // no two of the surfaces share a key, so this has to stop the test.
    ASSERT_EQ(farthest.size(), 3u) << "stock, floor and slot";
    // Stock and floor reach to the stock's sides, 20 away, so the smallest distance belongs to the
    // slot and must be its radius of 2. A spike is a triangle in the slot's colour with a corner
    // farther out.
    EXPECT_NEAR(std::ranges::min(farthest | std::views::values), 2, 0.05f);
}

/// At half a right angle to the grid the nails of all boards see its steep sides, but only upright ones see both at
/// once.
TEST(RenderedBoards, HaveNoTeethAtTheBottomOfASlantingEngravedLine)
{
    constexpr auto kMetric = MillingHost::kMetric;
    // Moves the line aside against the grid by up to three quarters of the nails' distance.
    for (const float offset : {0.0f, 0.05f, 0.1f, 0.15f})
    {
        MillingHost host({0, 0, 0}, {10, 10, 3}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 30, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        host.engine->Cut(host.At(2 + offset, 2, 2.5f), host.At(8 + offset, 8, 2.5f));
        Renderer renderer;
        host.engine->Render(&renderer);
        // The floor lies at 2.5 and the rim at 3, of which only the floor is wanted. The limits in
        // x keep away from the round ends of the line around 2 and 8.
        const auto isAtBottom = [](const auto& place)
        { return place.x > 3 && place.x < 7 && place.z > 1 && place.z < 2.9f; };
        // The window is 4 long in x, so two whole edges would give 8. More than 3 asks for most of
        // one edge at least.
        EXPECT_GT(renderer.MeasureLines({1, 0, 0}, isAtBottom), 3) << offset;
        // The line runs along (1, 1), which is at a right angle to this direction, so straight
        // edges add nothing here. What is measured comes from pieces that zigzag across the floor.
        EXPECT_LT(renderer.MeasureLines({1, -1, 0}, isAtBottom), 0.5f) << offset;
    }
}

/// The small cone there has few strips, and where two pieces of the picture meet in it, each knows only some of them.
TEST(RenderedBoards, HaveNoEdgesInTheRoundEndOfAnEngravedLine)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Place = std::array<float, 3>;
    // The values of x move the end of the line in small steps over the nails, which are 0.22
    // apart, since the fault to be caught depends on where pieces and nails lie.
    for (const auto& [tip, floor, x] : {Place{0.1f, 2.3f, 18.85f}, {0.1f, 2.3f, 18.9f}, {0.1f, 2.3f, 19.1f},
             {0.1f, 2.3f, 19.3f}, {0.1f, 2.3f, 19.5f}, {0.1f, 2.3f, 19.6f}, {0.1f, 2.3f, 19.8f}, {0.1f, 2.3f, 20.2f},
             {0.2f, 2.5f, 18.8f}, {0.2f, 2.5f, 18.9f}, {0.2f, 2.5f, 19.1f}, {0.2f, 2.5f, 19.3f}, {0.2f, 2.5f, 19.9f}})
    {
        MillingHost host({0, 0, 0}, {26, 8, 3}, 0.22f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(tip, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 30, 3, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        host.engine->Cut(host.At(x, 2, floor), host.At(x, 5, floor));
        // Returns at an angle from the point where the first cut ended, so both share one cone
        // around (x, 5). Beyond y = 5 it is the only surface that is left.
        host.engine->Cut(host.At(x, 5, floor), host.At(x - 1.2f, 2.7f, floor));
        Renderer renderer;
        host.engine->Render(&renderer);
        // With a tip of 0.1 and a depth of 0.7 the cone reaches 0.05 + 0.7 * tan(30) = 0.45 beyond
        // y = 5. The window takes its flank alone: the circle around the floor lies below it and
        // the rim at 3 above it.
        const auto isInEnd = [&](const auto& place)
        { return place.y > 5.1f && place.z > floor + 0.2f && place.z < 2.95f; };
        // On a cone lines may run around but not up and down, so no rise at all is allowed.
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isInEnd), 0) << tip << " " << x;
    }
}

/// However they lie on the nails.
TEST(RenderedBoards, ShowTheEndsOfSmallStrokes)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 4;
    for (const float radius : {1.1f, 1.3f, 1.6f})
    {
        MillingHost host({0, 0, 0}, {72, 40, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        // Seven columns and four rows. The pitches of 10.07 and 9.13 aren't whole numbers of
        // nails, and each stroke is turned by 0.11 more than the last, so the ends meet the grid
        // in 28 different ways.
        for (int i = 0; i < 28; ++i)
        {
            // The flank leans by 45 degrees and the tip's radius is 0.1, so a depth of radius -
            // 0.1 makes the stroke exactly this radius wide to each side at the face. For 1.1 the
            // floor is at 3. The integer division picks the row: i = 15 is column 1, row 2, at
            // (15.67, 23.79).
            const MillingHost::Point middle(5.6f + 10.07f * (i % 7), 5.53f + 9.13f * (i / 7), kTop + 0.1f - radius);
            // Half of the way between the centres of both ends, which are 6 apart. The angle runs
            // from 0.05 to 3.02, almost half a turn.
            const MillingHost::Point half(3 * std::cos(0.05f + 0.11f * i), 3 * std::sin(0.05f + 0.11f * i), 0);
            host.engine->Cut({middle - half, {}}, {middle + half, {}});
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// Their strips turn around axes that lean, and next to the tip all nails are near to each other.
TEST(RenderedBoards, HaveHardlyAnyEdgesInSmallCountersinks)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 3;
    constexpr float kPitch = 6.13f;
    MillingHost host({0, 0, 0}, {70, 42, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    for (int i = 0; i < 66; ++i)
    {
        // The tip goes 1.9 deep, so a countersink has a radius of 0.1 + 1.9 = 2 at the face. Their
        // pitch of 6.13 leaves about 2 of the face between two of them.
        const MillingHost::Point tip(4 + kPitch * (i % 11), 4 + kPitch * (i / 11), kTop - 1.9f);
        host.engine->Cut(host.At(tip.x, tip.y, kTop + 1), {tip, {}});
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    // Holds the countersinks that have edges and not the edges, so one with many short lines
    // counts once.
    std::set<std::array<int, 2>> withEdges;
    // Takes lines by their middles. The limit of 2.7 in height drops the rims at 3, and the
    // margins of 1 drop the outlines of the stock.
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (const MillingHost::Point middle = (line.start + line.end) / 2;
            middle.x > 1 && middle.x < 69 && middle.y > 1 && middle.y < 41 && middle.z > 0 && middle.z < kTop - 0.3f)
            withEdges.insert({static_cast<int>(middle.x / kPitch), static_cast<int>(middle.y / kPitch)});
    EXPECT_LE(withEdges.size(), 6u); // of 66
}

/// Nails miss most of it, or meet only one of its sides.
TEST(RenderedBoards, ShowAllOfEngravedLinesNarrowerThanTheNailsDistance)
{
    using Point = MillingHost::Point;
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    constexpr float kLength = 20;
    // Both models get the same 16 lines: eight straight ones, then eight arcs, each turned 0.2
    // farther than the one before.
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (int i = 0; i < 16; ++i)
        {
            MillingHost host({0, 0, 0}, {30, 30, kTop}, 1, model);
            // Marks what is left of the stock's surface with blue at 1, which the check below uses
            // to find triangles that a tool has made.
            host.engine->SetMeshColor(0, 0, 1, 1);
            // The width of the line is the same for both mills, 2 * (0.1 + 0.3) = 0.8, and is less
            // than the nails' distance of 1. The wider mill only has more flank above the face.
            const double diameter = i % 2 == 0 ? 8 : 30; // of which only the tip cuts
            host.engine->SetTool(
                misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60,
                    diameter / 2, cadcam::MakeCylinderArbor(diameter, 5, kMetric), 0, 45, diameter,
                    cadcam::qdCornerRadiusType::None, kMetric),
                0);
            const bool isArc = i >= 8;
            const Point middle(15.2f, 15.4f, kTop - 0.3f);
            // Gives the place on the middle of the floor for a share from 0 to 1, for the cut as
            // well as for the check, so both follow the same path. An arc has a radius of 10 and
            // turns by 2 radians, which makes it 20 long like the straight lines.
            const auto getPlace = [&](float share) // of the line
            {
                const float turn = 0.02f + 0.2f * i;
                const float angle = isArc ? turn + 2 * share : turn;
                return middle +
                       Point(std::cos(angle), std::sin(angle), 0) * (isArc ? kLength / 2 : (share - 0.5f) * kLength);
            };
            if (isArc)
                host.engine->CircularCut({getPlace(0), {}}, {getPlace(1), {}}, middle, {0, 0, 1});
            else
                host.engine->Cut({getPlace(0), {}}, {getPlace(1), {}});
            Renderer renderer;
            host.engine->Render(&renderer);
            const auto isEngraved = [&](const Point& place)
            {
                const auto covers = [&](const qdvRenderTriangle& triangle)
                {
                    const auto& [a, b, c] = triangle.positions;
                    // Two flanks may meet along the very middle that is tested. Without this small
                    // allowance rounding could put a place outside of both triangles.
                    constexpr float kOnSide = -1e-3f; // as along the bottom of the line
                    // Seen from above, a place lies in a triangle that faces up if it is to the
                    // left of all three sides. The height is ignored, so a place needn't lie in
                    // the triangle's plane.
                    const auto isInside = [&](const Point& from, const Point& to)
                    { return Cross(to - from, place - from).z > kOnSide; };
                    // The colour goes first: a triangle of the untouched face over the line would
                    // cover the place too, but shows that the engraving is missing.
                    return triangle.colors[0].blue != 1 && isInside(a, b) && isInside(b, c) && isInside(c, a);
                };
                return std::ranges::any_of(renderer.triangles | std::views::values | std::views::join, covers);
            };
            int missing = 0;
            // About 180 places, 0.1 apart along the line. The first and last twentieth are left
            // out, which is 1 at each end.
            for (float share = 0.05f; share < 0.95f; share += 0.005f)
                missing += !isEngraved(getPlace(share));
            EXPECT_EQ(missing, 0) << "model " << model << ", line " << i;
        }
}

/// Nails on the rim still have the height of the face.
TEST(RenderedBoards, KeepBothHalvesOfEngravedLinesWhoseRimsRunAlongNails)
{
    constexpr float kTop = 5;
    // sqrt(0.3 * (3 - 0.3)) = 0.9 for a ball with a diameter of 3. Depth, ball and this width have
    // to be changed together.
    constexpr float kHalf = 0.9f; // of the width, where the ball is 0.3 deep
    for (const float offset : {0.0f, 0.01f, 0.014f, 0.017f, 0.02f})
    {
        MillingHost host({0, 0, 0}, {30, 20, kTop}, 1, VerifierUtil::QDV_FM_EXTFIELD);
        host.engine->SetMeshColor(0, 0, 1, 1);
        host.engine->SetTool(MillingHost::MakeBallMill(3), 0);
        // Puts the farther rim at y = 11 + offset, on a row of nails or up to 0.02 beside it, as
        // the nails are 1 apart.
        const float y = 11 - kHalf + offset;
        host.engine->Cut(host.At(5, y, kTop - 0.3f), host.At(25, y, kTop - 0.3f));
        Renderer renderer;
        host.engine->Render(&renderer);
        float area = 0; // as seen from above
        // Adds the areas of the tool's triangles as they look from above: upright ones count
        // nothing, and one that faces down would be subtracted.
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            if (const auto& [a, b, c] = triangle.positions; triangle.colors[0].blue != 1)
                area += Cross(b - a, c - a).z / 2;
        // A stroke is a rectangle of 20 * 1.8 and two half circles with a radius of 0.9, together
        // 38.5. If one half of the line were lost, about 19 would be missing, far more than the 2
        // allowed.
        EXPECT_NEAR(area, 20 * 2 * kHalf + kHalf * kHalf * 3.14f, 2) << offset;
    }
}

/// Few nails meet its sides, and where a ball mill has left another slope than at the rim.
TEST(RenderedBoards, HaveStraightRimsAlongNarrowEngravedLinesOfBallMills)
{
    using Point = MillingHost::Point;
    constexpr float kTop = 5;
    for (const float radius : {0.85f, 1.2f, 1.6f})
    {
        int wrong = 0;
        for (int i = 0; i < 8; ++i)
        {
            MillingHost host({0, 0, 0}, {30, 30, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
            host.engine->SetMeshColor(0, 0, 1, 1);
            host.engine->SetTool(MillingHost::MakeBallMill(2 * radius), 0);
            // The ball goes as deep as its radius, so the line is 2 * radius wide at the face and
            // its sides are upright there.
            const Point middle(15.2f, 15.4f, kTop - radius);
            // Has a length of 1 and is level. The products below rely on it to give distances
            // along and across the line without a division.
            const Point way(std::cos(0.1f + 0.4f * i), std::sin(0.1f + 0.4f * i), 0);
            host.engine->Cut({middle - way * 10, {}}, {middle + way * 10, {}});
            Renderer renderer;
            host.engine->Render(&renderer);
            for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
                for (const Point& corner : triangle.positions)
                    if (const Point beside = corner - middle;
                        std::abs(Dot(beside, way)) < 8 && triangle.colors[0].blue != 1)
                        wrong += std::abs(Cross(way, beside).z) > radius + 0.1f;
        }
        // The count goes over all eight directions together.
        EXPECT_LT(wrong, 10) << radius;
    }
}

/// A flat tip leaves two feet between the rims. Level nails meet the deeper lines only.
TEST(RenderedBoards, HaveOnlyStraightEdgesAlongEngravedLinesWithASteepFlank)
{
    using Point = MillingHost::Point;
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 4;
    constexpr float kHalf = 6;
    // These lines are very narrow: a tip of 0.2 with a flank of 20 degrees at a depth of 0.24
    // gives 0.1 + 0.24 * tan(20) = 0.19 to each side, or 0.37 in all, with nails 0.3 apart. The
    // flanks themselves are less than 0.1 wide, so rim and foot are close neighbours.
    for (const auto& [tip, flank, depth] : {std::array{0.2f, 20.0f, 0.24f}, {0.2f, 10.0f, 0.2f}, {0.3f, 20.0f, 0.2f},
             {0.3f, 10.0f, 0.3f}, {0.2f, 10.0f, 0.3f}})
        for (const float turn : {0.0003f, 0.3f, 0.54f, 1.2f, 2.2f})
        {
            SCOPED_TRACE(testing::Message() << tip << ' ' << flank << ' ' << depth << ' ' << turn);
            MillingHost host({0, 0, 0}, {20, 15, kTop}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
            host.engine->SetTool(
                misc::MakeAutoPointer<cadcam::qdChamferMill>(tip, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                    cadcam::MakeCylinderArbor(4, 5, kMetric), 0, flank, 3, cadcam::qdCornerRadiusType::None, kMetric),
                0);
            const Point middle(10, 7.6f, kTop - depth);
            const Point way(std::cos(turn), std::sin(turn), 0);
            host.engine->Cut({middle - way * kHalf, {}}, {middle + way * kHalf, {}});
            Renderer renderer;
            host.engine->Render(&renderer);
            // Keeps 1 away from both ends, so round ends don't count, and takes all within 0.5 of
            // the middle, which includes both rims and both feet.
            const auto isInLine = [&](const Point& place)
            { return std::abs(Dot(place - middle, way)) < kHalf - 1 && std::abs(Cross(way, place - middle).z) < 0.5f; };
            // Each of the four edges is 2 * 5 = 10 long in this window, 40 together. More than 30
            // means that at least some of the fourth is there.
            EXPECT_GT(renderer.MeasureLines(way, isInLine), 3 * 2 * (kHalf - 1));
            // The same lines measured across the way. Straight edges give 0, and 0.6 leaves room
            // for a few small bends in all four.
            EXPECT_LT(renderer.MeasureLines({-way.y, way.x, 0}, isInLine), 0.6f);
        }
}

/// The tool has been at all heights above the beginning of a line.
TEST(RenderedBoards, HaveNoSpikesWhereAToolPlungesIntoNarrowEngravedLines)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {60, 20, kTop}, 1, model);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        for (int i = 0; i < 10; ++i)
        {
            // Each start is 0.1 farther in both directions, relative to the nails, than the one
            // before, so ten lines try ten places in a cell.
            const float x = 4 + 5.1f * i;
            const float y = 4 + 0.1f * i;
            const auto start = host.At(x, y, kTop - 0.3f);
            // Plunges from 3 above the face, then goes on from the same point. The order matters,
            // as the spikes come from a place that the tool has passed at many heights before the
            // line begins.
            host.engine->Cut(host.At(x, y, kTop + 3), start);
            host.engine->Cut(start, host.At(x, y + 10, kTop - 0.3f));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        // Checks only the highest corner: cutting can't raise anything, so whatever is above the
        // face of 5 is an error of the picture.
        float highest = 0;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (const MillingHost::Point& corner : triangle.positions)
                highest = std::max(highest, corner.z);
        EXPECT_LT(highest, kTop + 0.01f) << "model " << model;
    }
}

/// They are no corners between both sides.
TEST(RenderedBoards, HaveRoundEndsOfStrokesHardlyWiderThanTwoNailDistances)
{
    using Point = MillingHost::Point;
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 4;
    constexpr float kTip = 0.1f;
    for (const float radius : {1.1f, 1.25f})
        for (const float slope : {0.0f, 0.5f, 1.0f}) // of the mill's side
        {
            MillingHost host({0, 0, 0}, {60, 10, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
            host.engine->SetMeshColor(0, 0, 1, 1);
            MillingHost::Tool mill = MillingHost::MakeEndMill(2 * radius, 10);
            // A slope of 0 means upright sides and keeps the end mill. The chamfer mill gets the
            // angle whose tangent is the slope, so 0.5 becomes 26.6 degrees and 1 becomes 45.
            if (slope > 0)
                mill = misc::MakeAutoPointer<cadcam::qdChamferMill>(2 * kTip,
                    cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4, cadcam::MakeCylinderArbor(8, 5, kMetric), 0,
                    std::atan(slope) * 180 / std::numbers::pi, 8, cadcam::qdCornerRadiusType::None, kMetric);
            host.engine->SetTool(mill, 0);
            // Chooses the depth at which the stroke has the wanted radius at the face. For a
            // radius of 1.1 and a slope of 0.5 that is (1.1 - 0.1) / 0.5 = 2, so the floor is at
            // 2. An end mill has the same width everywhere and goes 1.5 deep.
            const float floor = kTop - (slope > 0 ? (radius - kTip) / slope : 1.5f);
            std::vector<std::array<Point, 2>> strokes;
            for (int i = 0; i < 7; ++i)
            {
                const Point middle(6.1f + 8.07f * i, 5.03f, floor);
                const Point half(2 * std::cos(0.1f + 0.45f * i), 2 * std::sin(0.1f + 0.45f * i), 0);
                // These names refer into the vector, whose next growth may move its elements. They
                // are used at once and are gone before the next stroke is added.
                const auto& [start, end] = strokes.emplace_back(std::array{middle - half, middle + half});
                host.engine->Cut({start, {}}, {end, {}});
            }
            // Distance to the middle line of the nearest stroke, seen from above. The clamp makes
            // it the distance to an end point beyond the ends, so places with the same value form
            // an outline with round ends.
            const auto getDistance = [&](const Point& place)
            {
                float nearest = 100;
                for (const auto& [start, end] : strokes)
                {
                    const Point way = end - start;
                    // The strokes are level, so their way has no height and that of the place has
                    // no influence on the share.
                    const float share = std::clamp(Dot(place - start, way) / Dot(way, way), 0.0f, 1.0f);
                    const Point aside = place - start - way * share;
                    nearest = std::min(nearest, std::hypot(aside.x, aside.y));
                }
                return nearest;
            };
            Renderer renderer;
            host.engine->Render(&renderer);
            float farthest = 0;
            for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
                for (const Point& place : triangle.positions)
                    if (triangle.colors[0].blue != 1)
                        farthest = std::max(farthest, getDistance(place));
            // A round end stays within the radius. If both sides went on until they met in a
            // point, that point would lie farther out. The 0.45 is just under half the nails'
            // distance.
            EXPECT_LT(farthest, radius + 0.45f) << radius << " " << slope;
        }
}

/// Some nails end in these, others pass beside them.
TEST(RenderedBoards, ShowFloorsWhereNarrowStrokesMeet)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 4.35f;
    constexpr float kFloor = kTop - 0.85f;
    for (const float offset : {0.0f, 0.17f, 0.33f, 0.5f, 0.67f, 0.83f}) // nails lie in some of these floors
    {
        MillingHost host({0, 0, 0}, {30, 20, 6}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(40, 40), 1);
        // A mill of 40 over a stock of 20 levels the whole top to 4.35, which lies between whole
        // heights. The path starts and ends 25 outside, so the mill's round front leaves nothing
        // behind.
        host.engine->Cut(host.At(-25, 10, kTop), host.At(55, 10, kTop));
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.38, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        // Goes left, down, half the way back up and right again, then askew and on. This makes
        // corners, a stroke that leaves another one in its middle and a bend of 45 degrees. The
        // floor is only 0.38 wide, the grid 1.
        const std::vector<std::array<float, 2>> way{{12, 16}, {4, 16}, {4, 5}, {4, 10}, {12, 10}, {16, 14}, {22, 14}};
        // Starts at 1, as each cut needs the point before. Both ends get the same offset, so the
        // figure keeps its shape and only moves over the nails.
        for (std::size_t i = 1; i < way.size(); ++i)
            host.engine->Cut(host.At(way[i - 1][0] + offset, way[i - 1][1] + offset, kFloor),
                host.At(way[i][0] + offset, way[i][1] + offset, kFloor));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// Both sides would meet just below a level of the grid, and the narrow floor lies just above it.
TEST(RenderedBoards, HaveTheBottomOfAGrooveInItsMiddle)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 6;
    constexpr float kTip = 0.2f;
    // Moves the floor from 4.5 down to about 3.5 in small steps and so past the level of 4. The
    // flanks lean by 45 degrees and would meet 0.1 below the floor: at a depth of 1.98 the floor
    // is at 4.02 and that point at 3.92, one on each side of the level.
    for (float depth = 1.5f; depth < 2.5f; depth += 0.04f)
    {
        MillingHost host({0, 0, 0}, {20, 20, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(kTip, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 20,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 45, 10, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        // Isn't halfway between two rows of nails, so the two sides are met at different heights.
        constexpr float kMiddle = 10.35f;
        host.engine->Cut(host.At(-8, kMiddle, kTop - depth), host.At(28, kMiddle, kTop - depth));
        Renderer renderer;
        host.engine->Render(&renderer);
        // Starts at the face, so a picture without a groove gives a depth of 0 and fails.
        float lowest = kTop;
        for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
            for (const MillingHost::Point& place : triangle.positions)
                if (place.z > 1 && std::abs(place.y - kMiddle) < 2)
                    lowest = std::min(lowest, place.z);
        EXPECT_NEAR(lowest, kTop - depth, 0.15f) << depth;
    }
}

/// The nails in it stand nearly in its middle.
TEST(RenderedBoards, HaveWholeFloorsInSlotsHardlyWiderThanTheNailsDistance)
{
    constexpr float kFloor = 14.3f;
    // The stock begins at -30 and the nails are 1 apart, so the slot around x = 1 lies evenly
    // about a row of them.
    MillingHost host({-30, -30, 0}, {30, 30, 15}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetTool(host.MakeEndMill(1.1, 20), 0);
    host.engine->Cut(host.At(1, -35, kFloor), host.At(1, 35, kFloor));
    Renderer renderer;
    host.engine->Render(&renderer);
    // The slot is 1.1 wide and runs through all 60. The tolerance of 1 is an error of less than
    // 0.02 in its mean width. The range from 0 to 2 in x holds both walls at 0.45 and 1.55.
    EXPECT_NEAR(renderer.MeasureFloor(kFloor, 0, 2), 1.1f * 60, 1);
}

// Two slots of 1.5 cross at (1.3, -7.7) with floors at the same height, so each surface of the
// part is either level or upright. The test sums how much of the triangles is neither, which shows
// corners at the crossing that are cut off or pulled aside.
TEST(RenderedBoards, HaveOnlyLevelAndUprightFacesWhereSlotsCross)
{
    constexpr float kFloor = 14.3f;
    MillingHost host({-30, -30, 0}, {30, 30, 15}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(1.5, 20), 0);
    host.engine->Cut(host.At(-40, -7.7f, kFloor), host.At(40, -7.7f, kFloor));
    host.engine->Cut(host.At(1.3f, -40, kFloor), host.At(1.3f, 40, kFloor));
    Renderer renderer;
    host.engine->Render(&renderer);
    float slanting = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const MillingHost::Point a(triangle.positions[0]);
        // This vector stands upright on its triangle and is as long as the area. Its height is the
        // area seen from above, the rest is that seen from the side.
        const auto area = Cross(triangle.positions[1] - a, triangle.positions[2] - a) / 2;
        // One of the two is 0 for a level and for an upright triangle, so the smaller one tells
        // how much it slants. An area of 1 that leans by 45 degrees adds 0.71.
        slanting += std::min(std::abs(area.z), std::hypot(area.x, area.y));
    }
    EXPECT_LT(slanting, 0.1f);
}

/// Long triangles of the face led to its narrow end, which no nail meets.
TEST(RenderedBoards, HaveNoLinesInTheFaceBesideTheEndOfAnEngravedLine)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 15;
    constexpr float kMiddle = 16.5f;
    for (const float end : {28.5f, 29.0f})
    {
        MillingHost host({0, 0, 0}, {50, 50, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 40,
                cadcam::MakeCylinderArbor(6, 5, kMetric), 0, 30, 6, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        // The tip is sharp and climbs from 0.8 deep up to the face, so the line narrows from 0.8 *
        // tan(30) = 0.46 on each side to nothing at its end.
        host.engine->Cut(host.At(kMiddle, 15, kTop - 0.8f), host.At(kMiddle, end, kTop));
        Renderer renderer;
        host.engine->Render(&renderer);
        // Takes places more than 2 beside the line and at least 1 inside the stock's outline.
        // Nothing was cut there, so any line across is wrong.
        const auto isInFace = [](const MillingHost::Point& place)
        { return std::abs(place.x - kMiddle) > 2 && std::abs(place.x - 25) < 24 && std::abs(place.y - 25) < 24; };
        EXPECT_EQ(renderer.MeasureLines({1, 0, 0}, isInFace), 0) << end;
    }
}

/// Both sides don't go on below it until they meet.
TEST(RenderedBoards, HaveRoundFloorsInStrokesOfSmallBallMills)
{
    constexpr float kTop = 4.35f;
    constexpr float kRadius = 1.3f;
    constexpr int kStrokes = 7;
    MillingHost host({0, 0, 0}, {60, 10, 5}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(20, 40), 1);
    host.engine->Cut(host.At(-15, 5, kTop), host.At(75, 5, kTop));
    host.engine->SetTool(MillingHost::MakeBallMill(2 * kRadius), 0);
    for (int i = 0; i < kStrokes; ++i)
    {
        // The ball goes half its radius deep, 0.65, which makes the stroke 2 * sqrt(1.3 * 1.3 -
        // 0.65 * 0.65) = 2.25 wide at the face, just over two nails' distances.
        const MillingHost::Point middle(6.1f + 8.07f * i, 5.03f, kTop - kRadius / 2);
        const MillingHost::Point half(2 * std::cos(0.1f + 0.45f * i), 2 * std::sin(0.1f + 0.45f * i), 0);
        host.engine->Cut({middle - half, {}}, {middle + half, {}});
    }
    Renderer renderer;
    host.engine->Render(&renderer);
    // The deepest point of a stroke is at 3.7 and the rim at 4.35. The window holds the hollow
    // without the rim and, with its lower limit, without the underside.
    const auto isBelowRim = [](const auto& place) { return place.z > kTop / 2 && place.z < kTop - 0.1f; };
    // Measures in both directions, since the strokes point in many. The sum is at least as long as
    // a line itself, so an edge along a stroke of 4 gives 4 or more wherever it points.
    const float edges = renderer.MeasureLines({1, 0, 0}, isBelowRim) + renderer.MeasureLines({0, 1, 0}, isBelowRim);
    EXPECT_LT(edges, 2 * kStrokes); // bits at ends; an edge all along one is twice as long
}

/// The tip leaves a hollow floor there, which is hardly as wide as the nails' distance.
TEST(RenderedBoards, ShowTheBottomOfAnEngravedLineThatClimbs)
{
    constexpr auto kMetric = MillingHost::kMetric;
    const MillingHost::Point middle{12, 8, 8.6f};
    // Has a length of 1 within rounding, so the parameter below is a distance as seen from above.
    const MillingHost::Point along{0.5f, 0.866f, 0};
    for (const auto& [slope, edges] : {std::pair(0.1f, 2), {0.3f, 1}, {0.4f, 1}})
    {
        MillingHost host({0, 0, 0}, {24, 16, 10}, 0.28f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.3, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
                cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 30, 3, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        // The height changes with the way: with a slope of 0.4 the tip goes from 6.6 to 10.6 and
        // leaves the face at 10 after 3.5 beyond the middle, while with 0.1 it stays below the
        // face from 8.1 to 9.1.
        const auto at = [&](float way) -> MATH::Frame<float> {
            return {middle + along * way + MillingHost::Point{0, 0, slope * way}, {}};
        };
        host.engine->Cut(at(-5), at(5));
        Renderer renderer;
        host.engine->Render(&renderer);
        ExpectToShowTheStock(host, renderer);
    }
}

/// Some lie between nails.
TEST(RenderedBoards, HaveAllNarrowLandsBetweenGrooves)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 8;
    for (const float land : {0.05f, 0.1f, 0.14f})
    {
        MillingHost host({0, 0, 0}, {26, 4, kTop}, 0.16f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 20,
                cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 45, 10, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        for (int i = 0; i < 9; ++i)
        {
            // A groove that is 1 deep with a tip of 0.1 is 2 * (0.05 + 1) = 2.1 wide at the face.
            // The pitch is that much and the land, so exactly the land remains between two
            // grooves.
            const float x = 3 + (2.1f + land) * static_cast<float>(i);
            // Starts and ends 4 outside the stock in y, so the lands have their full length of 4.
            host.engine->Cut(host.At(x, -4, kTop - 1), host.At(x, 8, kTop - 1));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        // Nine grooves leave eight lands of 4 * land each, 1.6 in all for 0.05. A single lost land
        // of that width is 0.2 and exceeds the tolerance. The range begins in the first groove and
        // ends in or behind the last one's middle, so the wide faces outside don't count.
        EXPECT_NEAR(renderer.MeasureFloor(kTop, 3, 20), 8 * 4 * land, 0.1f) << land;
    }
}

/// On a ramp the floor rises steeply next to its sides.
TEST(RenderedBoards, HaveBothEdgesAlongTheNarrowFloorOfASlopingGroove)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFall = 0.21f;
    constexpr float kHalf = 5; // of the length that is measured
    for (const float degrees : {9, 36, 45, 72})
    {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        const MillingHost::Point along{std::cos(angle), std::sin(angle), 0};
        const MillingHost::Point aside{-along.y, along.x, 0};
        MillingHost host({-8, -8, 0}, {8, 8, 7}, 0.16f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.3, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 20,
                cadcam::MakeCylinderArbor(12, 5, kMetric), 0, 30, 12, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        // Falls by 0.21 for each unit of way and passes (0, 0) at a height of 4. At 14 to each
        // side both ends are outside the stock, whatever the angle.
        host.engine->Cut(
            host.At(-14 * along.x, -14 * along.y, 4 + 14 * kFall), host.At(14 * along.x, 14 * along.y, 4 - 14 * kFall));
        Renderer renderer;
        host.engine->Render(&renderer);
        // Looks at each edge alone, so that a doubled line on one side can't stand in for a
        // missing one on the other.
        for (const float side : {-1.0f, 1.0f})
        {
            // The tip is 0.3 wide, so its edges run 0.15 beside the middle. The window from 0.05
            // to 0.25 holds just one of them, and the rim is more than 1 away in this part of the
            // groove.
            const auto isThere = [&](const MillingHost::Point& place)
            { return std::abs(Dot(place, along)) < kHalf && std::abs(side * Dot(place, aside) - 0.15f) < 0.1f; };
            // The direction is level, so the fall doesn't make the edge longer: 10 as seen from
            // above.
            EXPECT_NEAR(renderer.MeasureLines(along, isThere), 2 * kHalf, 1) << degrees;
        }
    }
}

/// It climbs and falls along an arc, so that few nails come near its edges where these hardly slant.
TEST(RenderedBoards, ShowTheNarrowFloorOfABentGroove)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {24, 12, 8}, 0.18f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.4, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 20,
            cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 45, 3, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // A parabola in both x and height with its top at y = 6: the tip is at (12, 7.2) there and at
    // (11.02, 6.61) where it starts at y = -1. Around the top the floor is nearly level and runs
    // nearly along the grid.
    const auto at = [&](float y)
    { return host.At(12 - 0.02f * (y - 6) * (y - 6), y, 7.2f - 0.012f * (y - 6) * (y - 6)); };
    // Makes the bend of 56 short straight cuts. A step of 0.25 has no rounding error in floating
    // point, so each cut begins exactly where the last one ended.
    for (float y = -1; y < 13; y += 0.25f)
        host.engine->Cut(at(y), at(y + 0.25f));
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer);
}

/// Elsewhere than at the crossing, too.
TEST(RenderedBoards, ShowTheFloorsOfCrossingGroovesThatAreAsWideAsTheNailsDistance)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kFloor = 5.2f;
    constexpr float kWidth = 0.2f;
    constexpr float kSlope = 0.5f; // of both grooves against Y
    MillingHost host({0, 0, 0}, {20, 20, 6}, 0.19f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(kWidth, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 20,
            cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 45, 3, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // The two grooves mirror each other about x = 10 and cross in the middle of the stock at (10,
    // 10). Both begin and end 4 outside of it.
    for (const float side : {-1.0f, 1.0f})
        host.engine->Cut(host.At(10 - side * 14 * kSlope, -4, kFloor), host.At(10 + side * 14 * kSlope, 24, kFloor));
    Renderer renderer;
    host.engine->Render(&renderer);
    // A strip of 0.2 that leans against Y is wider when measured along X: 0.2 * sqrt(1.25) =
    // 0.224.
    const float across = kWidth * std::hypot(1.0f, kSlope); // along X
    // Each floor covers 20 * 0.224 = 4.47. The crossing belongs to both but is there once: its
    // width along X shrinks from 0.224 to 0 at both ends, which gives 0.224 * 0.224 / (2 * 0.5) =
    // 0.05. So 8.94 - 0.05 = 8.89 is expected.
    EXPECT_NEAR(renderer.MeasureFloor(kFloor, 0, 20), 2 * 20 * across - across * across / (2 * kSlope), 0.3f);
}

/// One nail meets one of their sides, and none the other one.
TEST(RenderedBoards, HaveBothSidesOfEngravedLinesHardlyWiderThanTheNailsDistance)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    MillingHost host({0, 0, 0}, {40, 30, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetMeshColor(0, 0, 1, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // Each line is at another fraction between two nails. They stay near multiples of 5, which the
    // index below needs.
    constexpr std::array<float, 5> kLines{5.2f, 10.4f, 15.3f, 20.6f, 25.8f};
    for (const float y : kLines)
        host.engine->Cut(host.At(5, y, kTop - 0.6f), host.At(35, y, kTop - 0.6f));
    Renderer renderer;
    host.engine->Render(&renderer);
    // Starts with 0 on both sides, so a line that lacks one of its sides keeps the 0 there and
    // fails.
    std::array<std::pair<float, float>, kLines.size()> sides{};
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (const MillingHost::Point& place : triangle.positions)
            if (triangle.colors[0].blue != 1)
            {
                // Finds the line from y: 10.4 / 5 - 0.5 = 1.58 becomes 1. The bounds between lines
                // are at 7.5, 12.5 and so on, far from any rim. A place at 27.5 or above would
                // give an index past the end.
                const auto line = static_cast<std::size_t>(place.y / 5 - 0.5f);
                auto& [low, high] = sides[line];
                low = std::min(low, place.y - kLines[line]);
                high = std::max(high, place.y - kLines[line]);
            }
    for (const auto& [low, high] : sides)
    {
        // The depth of 0.6 and the tip's radius of 0.1 give 0.7 to each side. This also holds at
        // the round ends, which don't reach farther aside.
        EXPECT_NEAR(low, -0.7f, 0.03f);
        EXPECT_NEAR(high, 0.7f, 0.03f);
    }
}

/// As in the letters A and 4.
TEST(RenderedBoards, KeepSharpCornersOfAFaceBetweenEngravedLines)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    MillingHost host({0, 0, 0}, {56, 24, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // Cuts three triangles with legs of 12 and 18. They stand 17.3 apart, so each one lies
    // differently on the nails.
    for (const float x : {5.0f, 22.3f, 39.6f})
        for (const auto& [from, to] : {std::pair(host.At(x, 3, kTop - 1.2f), host.At(x, 21, kTop - 1.2f)),
                 {host.At(x, 21, kTop - 1.2f), host.At(x + 12, 3, kTop - 1.2f)},
                 {host.At(x + 12, 3, kTop - 1.2f), host.At(x, 3, kTop - 1.2f)}})
            host.engine->Cut(from, to);
    Renderer renderer;
    host.engine->Render(&renderer);
    std::array<float, 3> left{}; // of the face within each triangle
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const auto middle = (a + b + c) / 3;
        // Takes only triangles whose three corners are in the face, which leaves out the flanks.
        for (std::size_t i = 0; i < left.size() && std::min({a.z, b.z, c.z}) > kTop - 0.01f; ++i)
            if (const float x = middle.x - 5 - 17.3f * i; x > 0 && middle.y > 3 && x / 12 + (middle.y - 3) / 18 < 1)
                left[i] += Length(Cross(b - a, c - a)) / 2;
    }
    // Twice the area divided by the sum of the sides: 216 / 51.63 = 4.18.
    const float inside = 2 * 108 / (30 + std::hypot(12.f, 18.f)); // the radius of the circle that touches all lines
    for (const float area : left)
        EXPECT_NEAR(area, 108 * std::pow(1 - 1.3f / inside, 2), 0.1);
}

/// It falls from the face to the floor, and is as thin as a knife at its end.
TEST(RenderedBoards, HaveAWholeRidgeInASharpCornerBetweenEngravedLines)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 5;
    constexpr float kDepth = 2.5f;
    for (const float x : {15.2f, 15.3f})
    {
        MillingHost host({0, 0, 0}, {50, 50, kTop}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(1.5, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 6,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 20, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        // Both lines share this end, where they enclose an angle of about 22 degrees.
        const auto end = host.At(x, 40, kTop - kDepth);
        host.engine->Cut(host.At(x, 10, kTop - kDepth), end);
        host.engine->Cut(end, host.At(x + 12, 10, kTop - kDepth));
        Renderer renderer;
        host.engine->Render(&renderer);
        // Leaves out the floor's edges at 2.5 and the rims at 5, as well as both ends of the
        // lines. What stays is the ridge where the two flanks meet.
        const auto isBetween = [](const auto& p)
        { return p.z < kTop - 0.1f && p.z > kTop - kDepth + 0.25f && p.y > 12.5f && p.y < 37.5f; };
        // The flanks lean by 45 degrees, so the ridge moves by 1 in x for each 1 it rises. Between
        // 2.75 and 4.9 a clean ridge gives 2.15, and one that jumps from side to side gives more.
        EXPECT_LT(renderer.MeasureLines({1, 0, 0}, isBetween), 4) << x; // more where it has teeth
    }
}

/// It goes a bit deeper than its cone is high, so that a low ring stays above the cone.
TEST(RenderedBoards, HaveNoTeethAroundACountersinkInARoundFace)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 1.1f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.07f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // Replaces the box by a cylinder with a height of 10 and a radius of 10.8 around Z. The box of
    // the host is only there because its constructor needs one.
    host.engine->SetStockCylinder(10, 10.8f, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.4, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(2, 5, kMetric), 0, 45, 2 * kRadius, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // Points outwards from the cylinder's axis, slightly turned against the grid. It serves as the
    // path and as the mill's axis, so the countersink comes from the side.
    const MillingHost::Point way{std::sin(0.2f), -std::cos(0.2f), 0};
    const MillingHost::Point foot{0, 0, 5.1f};
    const auto turn = MATH::Quaternion<float>::FromDirection(way, 0);
    // Stops 9.85 from the axis, so the mill goes 0.95 deep. Its cone is 1.1 - 0.2 = 0.9 high, and
    // the 0.05 that remain are the low ring.
    host.engine->Cut({foot + way * 20.0f, turn}, {foot + way * 9.85f, turn});
    Renderer renderer;
    host.engine->Render(&renderer);
    float farthest = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (const auto place = line.start - foot; Dot(place, way) > 10 && std::abs(place.z) < 2)
            farthest = std::max(farthest, Length(place - way * Dot(place, way)));
    // The ring has the mill's full radius, so its edge must lie at 1.1. A tooth would stick out by
    // more than 0.005.
    EXPECT_NEAR(farthest, kRadius, 0.005f);
}

/// Between them a strip of the face is left that is far narrower than the nails' distance.
TEST(RenderedBoards, ShowWhereAChamferMeetsTheWallOfAGroove)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdGrooveTurningTool;
    using Holder = cadcam::qdTurningSolidDefinition<double>;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(20, 16, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<Insert>(cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Groove)},
            2.0, Insert::Type::A, 0.2, Insert::Parameters{14, 3, 11, 6, 0}),
        0);
    // Moves along the cylinder's axis into its upper end at 20 and leaves a groove that is 4 deep.
    host.engine->Cut(host.At(9, 0, 40), host.At(9, 0, 16));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Holder(kMetric, Holder::InsertType::Diamond)}, 2.0, 0.8, 6.0, 55.0),
        1);
    // Makes places in the plane of X and Z, as turning tools use it, all with the same turn of the
    // insert.
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // Goes down and out at 45 degrees past the corner between the end at 20 and the side at 16,
    // which makes the chamfer beside the groove.
    host.engine->Cut(at(12, 21), at(18, 15));
    Renderer renderer;
    host.engine->Render(&renderer);
    ExpectToShowTheStock(host, renderer, 0.13);
}

/// It is one nails' distance wide and askew to them, so the surface beside it runs above itself here and there.
TEST(RenderedBoards, HaveNoLinesThatRunOutOfANarrowStrokeOverTheFlatTop)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 8;
    MillingHost host({0, 0, 0}, {72, 44, kTop}, 0.28f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.05, cadcam::MakeCylinderHolder(40, 30, kMetric), 80, 60,
            cadcam::MakeCylinderArbor(8, 4, kMetric), 0, 30, 4, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // The tip's radius of 0.025 and a depth of 0.2 at 30 degrees give 0.14 to each side, so the
    // stroke is 0.28 wide.
    const MillingHost::Point start{9.132f, 24.27f, kTop - 0.2f};
    const MillingHost::Point end{10.468f, 39.73f, kTop - 0.2f};
    host.engine->Cut(host.At(start.x, start.y, start.z), host.At(end.x, end.y, end.z));
    Renderer renderer;
    host.engine->Render(&renderer);
    const MillingHost::Point way = Normalized(end - start);
    float farthest = 0;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.x > 1 && line.start.x < 71 && line.start.y > 1 && line.start.y < 43)
            for (const MillingHost::Point& place : {line.start, line.end})
                farthest = std::max(farthest, Length(Cross(place - start, way)));
    // The rims are 0.14 aside and 0.2 higher than the floor, 0.25 away in all. The limit is twice
    // that.
    EXPECT_LT(farthest, 0.5f);
}

/// Its rim leaves the floor, also where one move ends and the next one begins.
TEST(RenderedBoards, HaveNoStrokesOnAFloorThatALeaningFlatMillLeaves)
{
    MillingHost host({-20, -20, 0}, {20, 20, 20}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(12, 60), 0);
    constexpr int kMoves = 120;
    // Goes around the stock in steps of 3 degrees. Each move begins with the frame in which the
    // last one ended, and move 120 is back at the start.
    const auto getFrame = [](int move) -> MillingHost::Frame
    {
        const float angle = 2 * std::numbers::pi_v<float> / kMoves * static_cast<float>(move);
        const MillingHost::Point out{std::cos(angle), std::sin(angle), 0};
        // The upper end leans by 0.3 towards the middle of the stock, so the flat end rises
        // outwards and its rim is lowest on the inner side, at a distance of 22 - 6 * cos(0.3) =
        // 16.3 from the middle.
        const MillingHost::Point axis = MillingHost::Point{0, 0, std::cos(0.3f)} - out * std::sin(0.3f);
        return {out * 22 + MillingHost::Point{0, 0, 5}, MATH::Quaternion<float>::FromDirection(axis)};
    };
    for (int move = 0; move < kMoves; ++move)
        host.engine->Cut(getFrame(move), getFrame(move + 1));
    Renderer renderer;
    host.engine->Render(&renderer);
    // A ring of the floor that is a little outside of that lowest place and still within the
    // stock, which ends at 20. The heights leave out underside and top.
    const auto isOnFloor = [](const MillingHost::Point& place)
    {
        const float radius = std::hypot(place.x, place.y);
        return radius > 17 && radius < 19.8f && place.z > 1 && place.z < 6;
    };
    // Triangles with both of these sides below 0.01 are too small to see, and the normals of such
    // slivers say little.
    const auto canBeSeen = [](const qdvRenderTriangle& triangle)
    {
        const auto& [a, b, c] = triangle.positions;
        return std::max(Length(b - a), Length(c - a)) > 0.01f;
    };
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            if (canBeSeen(triangle) && std::ranges::all_of(triangle.positions, isOnFloor))
            {
                ++count;
                // The mill's end leans by 0.3, for which a normal's height would be cos(0.3) =
                // 0.955. A lower one shows as a dark stroke on the floor.
                for (const auto& normal : triangle.normals)
                    EXPECT_GT(normal.z, 0.9f);
            }
    // Without this the test would pass if no triangle matched the window.
    EXPECT_GT(count, 50);
}

/// However blunt these are, and wherever nails meet them.
TEST_P(RenderedSurfaces, HaveWholeRimsOfShallowDents)
{
    constexpr float kTop = 4.7f;
    for (const float depth : {0.08f, 0.12f, 0.2f, 0.3f})
    {
        MillingHost host({0, 0, 0}, {20, 20, 5}, 0.2f, GetParam());
        host.engine->SetTool(host.MakeEndMill(60, 40), 0);
        // Levels the top to 4.7 with a mill of 60, so that the dents lie in a cut face and not in
        // the stock's own.
        host.engine->Cut(host.At(-40, 10, kTop), host.At(60, 10, kTop));
        host.engine->SetTool(MakeBallMill(8), 1);
        // Half of the dent's width at the face. For a depth of 0.08 it is sqrt(0.08 * 7.92) = 0.8,
        // where ball and face meet at only 11.5 degrees, and for 0.3 it is 1.52.
        const float radius = std::sqrt(depth * (8 - depth));
        for (int i = 0; i < 25; ++i)
        {
            // The pitches of 3.87 and 3.93 are wider than the widest dent of 3.04, so the rims
            // stay whole circles, and they place each dent differently on the nails.
            const float x = 2.3f + 3.87f * static_cast<float>(i % 5);
            const float y = 2.1f + 3.93f * static_cast<float>(i / 5);
            host.engine->Cut(host.At(x, y, 20), host.At(x, y, kTop - depth));
        }
        Renderer renderer;
        host.engine->Render(&renderer);
        const auto isInside = [](const auto& p) {
            return std::min({p.x, p.y, 20 - p.x, 20 - p.y}) > 0.1f && p.z > kTop - 0.1f;
        };
        // Going around a circle once covers its diameter twice in each direction, hence 4 * radius
        // for each of the 25.
        const float length = 25 * 4 * radius; // of circles across one way
        // One dent is a 25th, or 4 percent of the length. The tolerance of 2 percent thus notices
        // one lost rim.
        EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isInside), length, 0.02f * length) << depth;
    }
}

/// Also a single row of nails has a top or a floor between two walls.
TEST_P(RenderedSurfaces, KeepRibsAndSlotsThatAreAsThinAsANail)
{
    constexpr float kWidth = 0.75f;
    for (const bool isRib : {true, false})
    {
        SCOPED_TRACE(isRib ? "rib" : "slot");
        MillingHost host({0, 0, 0}, {40, 20, 10}, 0.5f, GetParam());
        host.engine->SetTool(host.MakeEndMill(isRib ? 6 : kWidth, 40), 0);
        // For the rib two cuts of a mill of 6 pass at 6.625 and 13.375, which leaves 9.625 to
        // 10.375 standing. For the slot both turns take the same path at 10 with a mill as wide as
        // the slot, so the second one changes nothing.
        for (const float y : {10 - 3 - kWidth / 2, 10 + 3 + kWidth / 2})
            host.engine->Cut(host.At(-10, isRib ? y : 10, 5), host.At(30, isRib ? y : 10, 5));
        Renderer renderer;
        host.engine->Render(&renderer);
        float area = 0;
        for (const auto& [group, triangles] : renderer.triangles)
            for (const qdvRenderTriangle& triangle : triangles)
                if (std::ranges::all_of(triangle.positions,
                        [&](const MillingHost::Point& corner)
                        {
                            // The rib is measured at the untouched top, the slot at its floor. A
                            // triangle counts only if all its corners lie there, so walls don't.
                            const float height = isRib ? 10 : 5;
                            // The path ends at x = 30, and what is beyond isn't part of the
                            // expected area.
                            return corner.x <= 30 && std::abs(corner.y - 10) < 1 && std::abs(corner.z - height) < 0.01f;
                        }))
                    area += Length(Cross(triangle.positions[1] - triangle.positions[0],
                                triangle.positions[2] - triangle.positions[0])) /
                            2;
        // The area is 22.5 and may be off by 7.8, which is a width between 0.49 and 1.01. That
        // allows an error of about half the nails' distance, but not a rib or slot that is gone.
        EXPECT_NEAR(area, 30 * kWidth, 30 * 0.26f);
    }
}

/// The slot's corner lies so near to a nail that no finer one shows both walls.
TEST(RenderedHeightFields, HaveNoLineDownARoundWallBelowASlotThatOpensInIt)
{
    MillingHost host({0, 0, 0}, {94, 94, 24}, 0.15f);
    host.engine->SetTool(host.MakeEndMill(12, 40), 0);
    // The mill has a radius of 6 and its middle runs 50 from that of the stock, so a round wall is
    // left at a distance of 44.
    MillCircle(host, 47, 47, -0.3f, 50);
    host.engine->SetTool(host.MakeEndMill(2.5, 40), 1);
    constexpr float kAngle = 19 * std::numbers::pi_v<float> / 18;
    const MillingHost::Point way{std::cos(kAngle), std::sin(kAngle), 0};
    const MillingHost::Point middle{47, 47, 6};
    // Leads outwards from 29 to 47 in a direction of 190 degrees, so it passes the wall at 44 and
    // opens in it. Its floor is at 6.
    host.engine->Cut({middle + way * 29, {}}, {middle + way * 47, {}});
    Renderer renderer;
    host.engine->Render(&renderer);
    // The wall goes on unbroken under the slot's floor, so no upright line may continue the slot's
    // corners down there.
    const auto isBelowSlot = [](const auto& place) { return place.z > 0.1f && place.z < 5.9f; };
    EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isBelowSlot), 0);
}

/// The round end of the deeper cut leaves the slot's wall little by little.
TEST(RenderedHeightFields, HaveNoLinesUpTheWallsOfASlotWhereADeeperCutBegins)
{
    // The deeper cut begins once from the side at its full depth and once from above. Both end at
    // (23, 20, 8) and leave a round end with the same radius as the slot's half width, which
    // touches the slot's walls without a corner.
    for (const MillingHost::Point& start : {MillingHost::Point{60, 20, 8}, {23, 20, 32}})
    {
        MillingHost host({0, 0, 0}, {46, 40, 30}, 0.25f);
        host.engine->SetTool(host.MakeEndMill(10, 60), 0);
        host.engine->Cut(host.At(-10, 20, 20), host.At(60, 20, 20));
        host.engine->Cut({start, {}}, host.At(23, 20, 8));
        Renderer renderer;
        host.engine->Render(&renderer);
        // Looks at the slot's walls at y = 15 and 25 above its floor of 20. The limits in x drop
        // the upright edges where the slot leaves the stock.
        const auto isAboveStep = [](const auto& place)
        { return place.x > 0.1f && place.x < 45.9f && place.z > 20.1f && std::abs(place.y - 20) < 5.5f; };
        EXPECT_EQ(renderer.MeasureLines({0, 0, 1}, isAboveStep), 0) << start.x;
        // Checks the mesh itself too: the edges of its triangles have to fit together where wall
        // and deeper wall join.
        EXPECT_EQ(renderer.CountBadEdges(), 0) << start.x;
    }
}

/// The ends of long walls tell where these stand, also in pieces of the picture that a cut there doesn't reach.
TEST(RenderedHeightFields, StayClosedWhereTheEndOfALongSlotIsWidened)
{
    MillingHost host({0, 0, 0}, {140, 60, 10}, 1);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 20), 0);
    // One renderer takes both pictures and stays in use between them, so pieces from the first
    // have to fit to those that the second brings. A new one for the second picture would not test
    // this.
    Renderer renderer;
    host.engine->Cut(host.At(-10, 30, 5), host.At(150, 30, 5));
    host.engine->Render(&renderer);
    // Lies 1 beside the slot and so moves only one of its walls, from 32 to 33, and only from
    // about x = 88 on. The wall before that place stays.
    host.engine->Cut(host.At(90, 31, 5), host.At(160, 31, 5));
    host.engine->Render(&renderer);
    EXPECT_EQ(renderer.CountBadEdges(), 0);
}

/// Its deepest nails are level, as those on a floor between fillets.
TEST(RenderedHeightFields, ShowEngravingsOfABallMillRound)
{
    constexpr float kRadius = 0.5f;
    MillingHost host({0, 0, 0}, {20, 24, 5}, 0.4f);
    host.engine->SetTool(MakeBallMill(2 * kRadius), 0);
    // Moves aside by only 0.02 over its length, so the same rows of nails stay next to the middle,
    // where the hollow is almost level.
    host.engine->Cut(host.At(5, 11.99f, 4.6f), host.At(15, 12.01f, 4.6f));
    Renderer renderer;
    host.engine->Render(&renderer);
    int count = 0;
    for (const auto& [group, triangles] : renderer.triangles)
        for (const qdvRenderTriangle& triangle : triangles)
            for (const auto& [x, y, z] : triangle.positions)
                if (const float aside = std::abs(y - 12); aside < 0.45f && x > 6 && x < 14 && z > 1)
                {
                    // The height of the ball's surface at this distance: 0.3 aside gives 4.6 + 0.5
                    // - 0.4 = 4.7. A flat floor would stay at 4.6 up to the sides.
                    EXPECT_NEAR(z, 4.6f + kRadius - std::sqrt(kRadius * kRadius - aside * aside), 0.1f) << y;
                    ++count;
                }
    EXPECT_GT(count, 0);
}

/// Few nails end in them, and each row of those at another place.
TEST(RenderedHeightFields, HaveRoundRimsAtTheEndsAndBendsOfEngravedStrokes)
{
    constexpr float kPrecision = 0.4f;
    // Has a right angle at (5, 15) and a bend of 45 degrees at (10, 15). The ball is 1.2 deep,
    // more than its radius of 1, so its sides are upright at the face and the rim is exactly 1
    // from the path.
    constexpr std::array<MillingHost::Point, 4> kStroke{{{5, 5, 8.8f}, {5, 15, 8.8f}, {10, 15, 8.8f}, {14, 11, 8.8f}}};
    for (const float shift : {0.0f, 0.07f, 0.2f, 0.33f})
    {
        SCOPED_TRACE(shift);
        MillingHost host({0, 0, 0}, {20, 20, 10}, kPrecision);
        host.engine->SetTool(MakeBallMill(2), 0);
        // Shifts by different amounts in X and Y, so the rows in both directions are met at other
        // places.
        const MillingHost::Point aside{shift, shift / 2, 0};
        for (std::size_t i = 1; i < kStroke.size(); ++i)
            host.engine->Cut({kStroke[i - 1] + aside, {}}, {kStroke[i] + aside, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        // Seen from above, the distance to the nearest part of the path. As in a stroke with round
        // ends, a place beyond an end is measured from that end's point.
        const auto getDistance = [&](const MillingHost::Point& place)
        {
            float least = std::numeric_limits<float>::infinity();
            for (std::size_t i = 1; i < kStroke.size(); ++i)
            {
                const MillingHost::Point way = kStroke[i] - kStroke[i - 1];
                const MillingHost::Point from = place - kStroke[i - 1] - aside;
                const float share = std::clamp(Dot(from, way) / Dot(way, way), 0.0f, 1.0f);
                least = std::min(least, std::hypot(from.x - way.x * share, from.y - way.y * share));
            }
            return least;
        };
        // Finds lines in the face that are near the rim but not on it: by more than 0.08, yet less
        // than 1. The upper limit keeps the outlines of the stock out, which are farther away.
        const auto isAside = [&](const MillingHost::Point& place)
        {
            const float aside = std::abs(getDistance(place) - 1);
            return place.z > 9.9f && aside > 0.2f * kPrecision && aside < 1;
        };
        // Allows 0.6 in all for a stroke with two ends and two bends, so a few nicks pass but not
        // a cut-off end.
        EXPECT_LT(renderer.MeasureLines({1, 0, 0}, isAside), 1.5f * kPrecision);
    }
}

/// However little they reach over a row of nails.
TEST(RenderedHeightFields, HaveWholeRimsAtTheEndsOfNarrowStrokes)
{
    constexpr float kRim = 0.245f; // of a ball of 0.5 that goes 0.2 deep
    // The end of the rim moves from 1.785 to 1.8 in steps of 0.005, so that it passes a row of
    // nails by less and less.
    for (const float end : {2.03f, 2.035f, 2.04f, 2.045f})
    {
        SCOPED_TRACE(end);
        MillingHost host({0, 0, 0}, {8, 6, 5}, 0.15f);
        host.engine->SetTool(MakeBallMill(0.5), 0);
        host.engine->Cut({{4, 4, 4.8f}, {}}, {{4, end, 4.8f}, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        {
            const float out = std::hypot(line.start.x - 4, line.start.y - end);
            // Beyond the stroke's end the rim is a half circle of 0.245 around its last point. A
            // line that begins there within 1 of this point must begin on that circle. Those
            // farther away belong to the stock.
            EXPECT_FALSE(line.start.y < end && out < 1 && std::abs(out - kRim) > 0.02f) << out;
        }
    }
}

/// Where these reach over a row of nails their flanks are near the face, though deep below it.
TEST(RenderedHeightFields, HaveWholeRimsAtTheEndsOfSteepStrokes)
{
    constexpr auto kMetric = MillingHost::kMetric;
    // With nails 1 apart the rim reaches just over the row at y = 2: by 0.11 only.
    constexpr float kEnd = 2.283f;
    MillingHost host({0, 0, 0}, {9, 8, 5}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 30, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut({{4.5f, 6, 4.5f}, {}}, {{4.5f, kEnd, 4.5f}, {}});
    Renderer renderer;
    host.engine->Render(&renderer);
    // Starts at the end of the path, so a picture without any rim beyond it fails.
    float lowest = kEnd;
    for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
        if (line.start.y > 1)
            lowest = std::min(lowest, line.start.y);
    // Half of the tip is 0.1, and a flank of 30 degrees adds 0.5 / sqrt(3) = 0.29 at a depth of
    // 0.5. The rim thus ends at 1.894.
    EXPECT_NEAR(lowest, kEnd - 0.1f - 0.5f * std::numbers::inv_sqrt3_v<float>, 0.02f);
}

/// Its edge is rounded by passes of a ball mill, whose last one leaves a hollow above the wall.
TEST(RenderedHeightFields, HaveSmoothRoundingsAndStraightGroovesOnSteepWallsOnLevels)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kDraft = 0.105f;
    constexpr float kLastPass = 1.44f; // its angle on the rounding
    MillingHost host({0, 0, 0}, {50, 40, 24}, 0.3f);
    const MillingHost::Point along{std::cos(0.4f), std::sin(0.4f), 0};
    // Points out of the wall and is at a right angle to it. Together with the direction along the
    // wall it makes a frame in which all passes are given.
    const MillingHost::Point out{along.y, -along.x, 0};
    // Places are given along the wall, out of it and by height. The wall's top edge without its
    // rounding would run through (25, 22).
    const auto getPlace = [&](float aside, float outwards, float z) {
        return MillingHost::Point{25, 22, z} + along * aside + out * outwards;
    };
    const auto cut = [&](const MillingHost::Point& from, const MillingHost::Point& to)
    { host.engine->Cut(host.At(from.x, from.y, from.z), host.At(to.x, to.y, to.z)); };
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 40,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 1, cadcam::qdBullMill::Shoulder(10, 60, kMetric), kMetric),
        0);
    host.engine->SetToolColor(1, 0, 0, 1);
    // Steps down from 19.5 in levels of 0.5. The mill has a radius of 5, so its innermost pass
    // leaves the wall at (24 - z) * 0.105, which is 0.47 at the first level. Passes 7 apart
    // overlap, as the mill is 10 wide.
    for (float z = 19.5f; z > 4; z -= 0.5f)
        for (const float outwards : {19, 12, 5})
            cut(getPlace(-40, (24 - z) * kDraft + outwards, z), getPlace(40, (24 - z) * kDraft + outwards, z));
    host.engine->SetTool(MakeBallMill(8), 1);
    host.engine->SetToolColor(0, 1, 0, 1);
    // Rolls the ball over the edge in steps of 0.06. The limit is half a step above the last
    // angle, so rounding errors in the sum can neither drop that pass nor add one.
    for (float angle = 0; angle < kLastPass + 0.03f; angle += 0.06f)
    {
        // The rounding has a radius of 3 around a line at a height of 21, and 0.315 is where the
        // wall stands there: 3 * 0.105. The ball's middle stays 3 + 4 = 7 from that line.
        const float outwards = 0.315f - 3 + 7 * std::sin(angle);
        // The ball is placed by its lowest point, 4 below its middle, hence 21 - 4 = 17. At an
        // angle of 0 it is at 24 and touches the top.
        const float z = 17 + 7 * std::cos(angle);
        cut(getPlace(-40, outwards, z), getPlace(40, outwards, z));
    }
    host.engine->SetTool(MakeBallMill(6), 2);
    host.engine->SetToolColor(0, 0, 1, 1);
    // Runs down along the leaning wall at a fixed distance of 1.8 and so cuts a groove of even
    // depth. It comes last, as its edges are to be seen in the finished wall.
    cut(getPlace(8, 1.8f + 4 * kDraft, 20), getPlace(8, 1.8f + 18 * kDraft, 6));
    Renderer renderer;
    host.engine->Render(&renderer);
    float area = 0;
    float error = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
    {
        const auto& [a, b, c] = triangle.positions;
        const float z = (a.z + b.z + c.z) / 3;
        // Takes the surface that the green ball mill left around the end of the rounding. The
        // limit along the wall keeps away from the groove at 8.
        if (triangle.colors[0].green < 0.5f || z < 20.7f || z > 22 ||
            Dot((a + b + c) / 3 - getPlace(0, 0, 0), along) > 4)
            continue;
        // This is twice the area, which doesn't matter for the mean error, as both sums use it.
        const float size = Length(Cross(b - a, c - a));
        const float up = (triangle.normals[0].z + triangle.normals[1].z + triangle.normals[2].z) / 3;
        area += size;
        // On the rounding a normal's height is (z - 21) / 3, on the hollow of the last pass it is
        // (21.91 - z) / 4. Both are equal at 21.39, where that pass touches, and on each side of
        // it the larger one is right.
        error += size * std::abs(up - std::max((z - 21) / 3, (17 + 7 * std::cos(kLastPass) + 4 - z) / 4));
    }
    EXPECT_GT(area, 50);
    // The mean error weighted by area, so that many tiny triangles don't outweigh a large one.
    EXPECT_LT(error / area, 0.04f);
    const auto isGroove = [&](const MillingHost::Point& place) {
        return std::hypot(place.x - getPlace(8, 0, 0).x, place.y - getPlace(8, 0, 0).y) < 4 &&
               std::abs(place.z - 13) < 5;
    };
    // The window is 10 high and holds the two straight edges of the groove.
    EXPECT_NEAR(renderer.MeasureLines({0, 0, 1}, isGroove), 20, 2);
    // The same edges measured along the wall: they run straight down it, so steps from level to
    // level would show here.
    EXPECT_LT(renderer.MeasureLines(along, isGroove), 0.5f);
}

/// It rises to the wall of a pocket, in which a single row of nails ends.
TEST(RenderedHeightFields, ShowTheFarSideOfAGrooveUpToThePocketBesideIt)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {30, 40, 20}, 0.4f);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 40), 0);
    // Leaves the pocket's wall at x = 13 - 5 = 8.
    host.engine->Cut(host.At(13, 0, 8), host.At(13, 40, 8));
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.04, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 4,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    host.engine->Cut(host.At(7.5f, 0, 17.5f), host.At(7.5f, 40, 17.5f));
    Renderer renderer;
    host.engine->Render(&renderer);
    // The far flank starts 0.02 beside the middle and rises by 45 degrees, so on it z = 17.5 + x -
    // 7.52 = x + 9.98. It meets the wall at 8 after rising only 0.48.
    const auto isRim = [](const auto& p) // which the nails around leave half their distance to lie in
    { return std::abs(p.x - 8) < 0.25f && std::abs(p.z - p.x - 9.98f) < 0.05f && p.y > 2 && p.y < 38; };
    // The rim is there along all of y from 2 to 38.
    EXPECT_NEAR(renderer.MeasureLines({0, 1, 0}, isRim), 36, 1);
}

/// Between two circles at one height.
TEST(RenderedHeightFields, HaveWholeRingsThinnerThanTheNailsDistance)
{
    MillingHost host({0, 0, 0}, {60, 60, 10}, 0.5f);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 60), 0);
    // The mill's radius of 5 turns these paths into rings from 15 to 25 and from 4.8 to 14.8.
    // Between them a ring of only 0.2 stays, with nails 0.5 apart.
    for (const float radius : {20.0f, 9.8f})
        host.engine->CircularSweepCut(host.At(30 + radius, 30, 5), 360, {30, 30, 5}, {0, 0, 1}, 0, 0);
    Renderer renderer;
    host.engine->Render(&renderer);
    const float cut = std::numbers::pi_v<float> * (25 * 25 - 15 * 15 + 14.8f * 14.8f - 4.8f * 4.8f);
    // The thin ring has an area of 3.14 * (225 - 219.04) = 18.7, so its loss would be far beyond
    // the tolerance of 1.
    EXPECT_NEAR(renderer.MeasureFloor(10, -1, 61), 60 * 60 - cut, 1);
}

/// Beside it nails end at one height, though in different flanks.
TEST(RenderedHeightFields, HaveWholeRidgesWhereGroovesCross)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {30, 21, 5}, 1);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // Both grooves have a slope of one half and cross at (15, 10.5). The tip is sharp and goes 3
    // deep.
    host.engine->Cut({{-5, 0.5f, 2}, {}}, {{35, 20.5f, 2}, {}});
    host.engine->Cut({{-5, 20.5f, 2}, {}}, {{35, 0.5f, 2}, {}});
    Renderer renderer;
    host.engine->Render(&renderer);
    // The ridge between the flanks of both grooves runs along y = 10.5 to each side of the
    // crossing. The height leaves out the face, where it ends.
    const auto isOnRidge = [](const auto& p) { return std::abs(p.y - 10.5f) < 0.1f && p.z < 4.99f; };
    // At a distance u from the crossing each groove's middle is u / sqrt(5) away, and the flanks
    // rise as much. They reach the face after 3 * sqrt(5) = 6.71, on both sides.
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isOnRidge), 2 * 3 * std::sqrt(5.0f), 0.5f);
}

/// Though they are much narrower than the nails' distance.
TEST(RenderedHeightFields, HaveWholeFloorsOfEngravedLines)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kWidth = 0.2f;
    for (const float aside : {1.0f, 5.0f, 13.0f})
    {
        SCOPED_TRACE(aside);
        MillingHost host({0, 0, 0}, {50, 30, 5}, 1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(kWidth, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        host.engine->Cut({{5, 8.3f, 4}, {}}, {{45, 8.3f + aside, 4}, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        // The width of the tip times the length of the path, 8.0 to 8.4 for these slopes. The
        // round ends add only 0.03, well within the tolerance.
        const float area = kWidth * std::hypot(40.0f, aside);
        EXPECT_NEAR(renderer.MeasureFloor(4, 0, 50), area, 0.1f * area);
    }
}

/// Nails beside such a line and on its floor may seem to lie on two steps of a slope.
TEST(RenderedHeightFields, HaveWholeEngravedCircles)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTip = 0.2f;
    constexpr float kDepth = 0.4f;
    for (const float radius : {6.0f, 8.8f, 13.0f})
    {
        SCOPED_TRACE(radius);
        MillingHost host({0, 0, 0}, {40, 40, 5}, 1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(kTip, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 30, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        const MillingHost::Point middle(20.2f, 20.4f, 5 - kDepth);
        host.engine->CircularSweepCut({middle + MillingHost::Point(radius, 0, 0), {}}, 360, middle, {0, 0, 1}, 0, 0);
        Renderer renderer;
        host.engine->Render(&renderer);
        // At the face the line is 0.2 + 2 * 0.4 * tan(30) = 0.66 wide, still less than the nails'
        // distance of 1.
        const float width = kTip + 2 * kDepth / std::numbers::sqrt3_v<float>;
        const float area = 2 * std::numbers::pi_v<float> * radius * width;
        // Measures what is missing in the face and not the line itself. For a radius of 6 that is
        // 24.9, and one percent of it is a gap of less than 0.4 along the circle.
        EXPECT_NEAR(40 * 40 - renderer.MeasureFloor(5, 0, 40), area, 0.01f * area);
    }
}

/// Their nails all end in the same flanks, as if there were one surface.
TEST(RenderedHeightFields, HaveAllFlanksOfGroovesAsFarApartAsTheirNails)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr int kCount = 6;
    for (const float aside : {0.3f, 0.6f})
    {
        SCOPED_TRACE(aside);
        MillingHost host({0, 0, 0}, {30, 20, 5}, 1);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
            0);
        // With a sharp tip, 45 degrees and a depth of 1 each groove would be 2 wide, but the next
        // one is only 1 away. So they overlap, and ridges of half the depth stay between them.
        for (int i = 0; i < kCount; ++i)
            host.engine->Cut({{-9, 7 + aside + i, 4}, {}}, {{39, 7 + aside + i, 4}, {}});
        Renderer renderer;
        host.engine->Render(&renderer);
        std::array<float, 2> widths{}; // of the flanks that look to each side, seen from above
        for (const auto& [group, all] : renderer.triangles)
            for (const auto& [a, b, c] : all | std::views::transform(&qdvRenderTriangle::positions))
                if (const auto normal = Cross(b - a, c - a); normal.z > 0 && std::abs(normal.y) > normal.z / 2)
                    widths[normal.y > 0] += normal.z / 2 / 30;
        for (const float width : widths)
            EXPECT_NEAR(width, (kCount + 1) / 2.0f, 0.1f);
    }
}

/// Many of their rims are too blunt for edges, but two tools' colours meet there, also beside necks of a nail's width.
TEST(RenderedHeightFields, HaveWholeRimsOfDentsThatNearlyTouch)
{
    constexpr float kTop = 9.7f;
    MillingHost host({0, 0, 0}, {50, 50, 10}, 0.2f);
    host.engine->SetTool(host.MakeEndMill(40, 30), 0);
    for (const float x : {10.0f, 40.0f})
        host.engine->Cut(host.At(x, -30, kTop), host.At(x, 80, kTop));
    host.engine->SetTool(MakeBallMill(8), 1);
    unsigned seed = 7;
    // A small generator with a fixed start, so that each run mills the same dents. It gives a
    // number from 0 up to but without 1: the upper 24 bits fit into a float exactly.
    const auto getShare = [&] { return static_cast<float>((seed = seed * 1664525 + 1013904223) >> 8) / 0x1p24f; };
    for (float y = 3; y < 46; y += 3.1f)
        for (float x = 3; x < 46; x += 3.1f)
        {
            // Values within braces are evaluated from left to right, so x gets its number before
            // y. This keeps the places reproducible.
            const MillingHost::Point place{x + 1.6f * getShare(), y + 1.6f * getShare(), kTop - 0.25f};
            // Goes between 0.25 and 0.45 deep, for which a dent has a radius of 1.39 to 1.84. With
            // a pitch of 3.1 and a shift of up to 1.6 some dents overlap, some nearly touch and
            // others stay apart.
            host.engine->Cut(
                {place + MillingHost::Point{0, 0, 9}, {}}, {place - MillingHost::Point{0, 0, 0.2f * getShare()}, {}});
        }
    Renderer renderer;
    host.engine->Render(&renderer);
    // Two neighbouring triangles share a side and give the same middle for it, bit for bit, since
    // the sum doesn't depend on the order of its ends. So the exact floats can be the key.
    std::map<std::array<float, 3>, std::pair<float, MillingHost::Point>> borders; // by their middles
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
        {
            const auto& from = triangle.positions[i];
            const auto& to = triangle.positions[(i + 1) % 3];
            const auto middle = (from + to) / 2;
            auto& [green, way] = borders[{middle.x, middle.y, middle.z}];
            // The first triangle leaves its own green here, the second one the difference between
            // both. So a side within one colour ends at 0, and one between two colours doesn't.
            green = triangle.colors[0].green - green;
            way = to - from;
        }
    float length = 0;
    float missing = 0;
    for (const auto& [place, border] : borders)
        if (place[2] > kTop - 0.2f && place[2] < kTop + 0.01f && std::abs(border.first) > 0.01f)
        {
            // True if the line passes within 0.1 of the side's middle. The clamp keeps the nearest
            // point between the line's ends, so a line that merely points there doesn't count.
            const auto isNear = [&](const qdvRenderLine& line)
            {
                const auto way = line.end - line.start;
                const auto from = MillingHost::Point{place[0], place[1], place[2]} - line.start;
                return Length(from - way * std::clamp(Dot(from, way) / Dot(way, way), 0.0f, 1.0f)) < 0.1f;
            };
            length += Length(border.second);
            if (std::ranges::none_of(renderer.lines | std::views::values | std::views::join, isNear))
                missing += Length(border.second);
        }
    // Makes sure that many rims were found at all, as otherwise nothing could be missing.
    EXPECT_GT(length, 1000);
    EXPECT_LT(missing, 0.001f);
}

/// It is four nails wide, and some of them end where it is level.
TEST(RenderedHeightFields, HaveTwoRoundEdgesAlongAnEngravedRing)
{
    // sqrt(0.4 * 0.6) for a ball with a radius of 0.5 that goes 0.4 deep.
    constexpr float kHalfWidth = 0.48989795f;
    MillingHost host({0, 0, 0}, {10, 10, 5}, 0.25f);
    host.engine->SetTool(MakeBallMill(1), 0);
    MillCircle(host, 5, 5, 4.6f, 2.5f);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const float radius = std::hypot(line.start.x - 5, line.start.y - 5);
                radius < 4 && line.start.z > 4 && line.end.z > 4)
            {
                // Both edges are checked by their distance from the path, inner and outer alike.
                EXPECT_NEAR(std::abs(radius - 2.5f), kHalfWidth, 0.04f);
                length += Length(line.end - line.start);
            }
    // The radii are 2.01 and 2.99 and add up to 5, so both circles together are as long as one
    // with a radius of 5. This fails where the first check can't: if pieces are missing.
    EXPECT_NEAR(length, 2 * 3.14159265f * 5, 0.2f);
}

/// It is less than two nails wide, so many of them miss one of its flanks.
TEST(RenderedHeightFields, HaveRoundRimsAlongANarrowEngravedRing)
{
    constexpr auto kMetric = MillingHost::kMetric;
    // Half of the tip and 0.7 * tan(30) for the depth below the face at 5, which is 0.454. It has
    // to follow the mill and the height given below.
    constexpr float kHalfWidth = 0.05f + 0.7f / 1.7320508f;
    MillingHost host({0, 0, 0}, {10, 10, 5}, 0.5f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 30, 4, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    MillCircle(host, 5, 5, 4.3f, 2.5f);
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (const float radius = std::hypot(line.start.x - 5, line.start.y - 5);
                radius < 4 && std::min(line.start.z, line.end.z) > 4.95f)
            {
                EXPECT_NEAR(std::abs(radius - 2.5f), kHalfWidth, 0.08f);
                length += Length(line.end - line.start);
            }
    // The tolerance is wider than for the ring of the ball mill, since here the nails are 0.5
    // apart and the ring is 0.91 wide.
    EXPECT_NEAR(length, 2 * 3.14159265f * 5, 1.5f);
}

/// The countersink is hardly wider than a nail.
TEST(RenderedHeightFields, HaveNoEdgesAcrossACountersink)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {120, 20, 12}, 0.8f);
    // Drills nine holes, 13 apart, with whatever tool is set at the time. So it has to be called
    // after each SetTool.
    const auto drill = [&](float z)
    {
        for (float x = 8; x < 120; x += 13)
            host.engine->Cut(host.At(x, 9, 20), host.At(x, 9, z));
    };
    host.engine->SetTool(host.MakeEndMill(5, 40), 0);
    // The bores go right through the stock first, so the countersinks only widen their upper ends.
    drill(-4);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdTaperMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 30, 25,
            cadcam::MakeCylinderArbor(70, 5, kMetric), 0, 45, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    // At the face the countersink has a radius of 0.05 + 3.5 = 3.55 against 2.5 of the bore, a
    // ring of about 1 where nails are 0.8 apart.
    drill(8.5f);
    Renderer renderer;
    host.engine->Render(&renderer);
    // The cone meets the bore at 8.5 + 2.45 = 10.95 and the face at 12. The window lies between
    // both circles, where the cone is smooth.
    const auto isBetweenRims = [](const auto& p) { return p.z > 11.2f && p.z < 11.8f; };
    EXPECT_LT(renderer.MeasureLines({1, 0, 0}, isBetweenRims) + renderer.MeasureLines({0, 1, 0}, isBetweenRims), 0.1f);
}

/// Its floor is as narrow as a nail, and gets steeper towards the flanks as the depth changes.
TEST(RenderedHeightFields, HaveAllEdgesOfAnEngravedLine)
{
    constexpr auto kMetric = MillingHost::kMetric;
    const MillingHost::Point from{3, 7, 3.2f};
    // Rises by 0.2 over its length, so the floor isn't level.
    const MillingHost::Point way{6, 1, 0.2f};
    MillingHost host({0, 0, 0}, {12, 14, 4}, 0.1f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdTaperMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 30, 25,
            cadcam::MakeCylinderArbor(15, 5, kMetric), 0, 30, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut({from, {}}, {from + way, {}});
    Renderer renderer;
    host.engine->Render(&renderer);
    const float length =
        renderer.MeasureLines({1, 0, 0}, [](const auto& p) { return p.x > 4 && p.x < 8 && p.z > 3 && p.z < 3.9f; });
    EXPECT_NEAR(length, 2 * 4, 0.2f);
}

/// Its floor is as wide as the nails' distance, and the flanks lean by half a right angle.
TEST(RenderedHeightFields, HaveBothEdgesAlongTheFloorOfAGroove)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {50, 36, 6}, 0.2f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 45, 8, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut(host.At(22, 23, 5), host.At(47, 17, 5));
    Renderer renderer;
    host.engine->Render(&renderer);
    // Leaves out the rim at 6 and the round ends of the groove at 22 and 47.
    const auto isFloor = [](const auto& p) { return p.x > 25 && p.x < 45 && p.z > 4 && p.z < 5.5f; };
    // Two edges over 20 in x. The slope of the groove doesn't matter, as only the way along X is
    // measured.
    EXPECT_NEAR(renderer.MeasureLines({1, 0, 0}, isFloor), 2 * 20, 2);
}

/// Such an end is round, so lines run around it only: along its rim and its floor.
TEST(RenderedHeightFields, HaveNoLinesDownTheEndsOfFineGrooves)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {30, 10, 1.6f}, 0.08f);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0.1, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
            cadcam::MakeCylinderArbor(3, 5, kMetric), 0, 30, 3, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // Each groove ends 0.021 farther than the one before and is 0.507 beside it, so 54 ends meet
    // nails that are 0.08 apart in many ways. All of them come in from outside the stock at y =
    // 12.
    for (int i = 0; i < 54; ++i)
        host.engine->Cut(host.At(1.5f + 0.507f * i, 12, 1.45f), host.At(1.5f + 0.507f * i, 5 + 0.021f * i, 1.45f));
    Renderer renderer;
    host.engine->Render(&renderer);
    float length = 0;
    for (const auto& [group, lines] : renderer.lines)
        for (const qdvRenderLine& line : lines)
            if (line.start.y > 1 && line.start.y < 9 && line.end.y < 9)
                length += std::abs(line.end.z - line.start.z);
    // The grooves are 0.15 deep, so one single line from rim to floor is already too much for all
    // 54 ends together.
    EXPECT_LT(length, 0.1f);
}

/// There the floor gets as steep as the flanks just before it meets them.
TEST(RenderedHeightFields, HaveBothEdgesAlongTheFloorOfAGrooveThatFalls)
{
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kRadius = 9;
    for (const float tip : {0.05f, 0.4f})
        for (const float angle : {0.0f, 0.26f, 0.78f, 1.2f})
            for (const bool isArc : {false, true})
            {
                SCOPED_TRACE(testing::Message() << "tip " << tip << ", angle " << angle << ", arc " << isArc);
                MillingHost host({-15, -15, 0}, {15, 15, 12}, 0.13f);
                host.engine->SetTool(
                    misc::MakeAutoPointer<cadcam::qdChamferMill>(tip, cadcam::MakeCylinderHolder(40, 30, kMetric), 60,
                        12, cadcam::MakeCylinderArbor(14, 5, kMetric), 0, 30, 12, cadcam::qdCornerRadiusType::None,
                        kMetric),
                    0);
                // Both paths begin at 9 to one side of the middle and end at 9 to the other, so
                // this is also the direction in which their edges are measured.
                const MillingHost::Point along{std::cos(angle), std::sin(angle), 0};
                const auto from = host.At(kRadius * along.x, kRadius * along.y, 11);
                const auto to = host.At(-kRadius * along.x, -kRadius * along.y, 7);
                if (isArc)
                    host.engine->CircularCut(from, to, {0, 0, 11}, {0, 0, 1});
                else
                    host.engine->Cut(from, to);
                Renderer renderer;
                host.engine->Render(&renderer);
                const auto isBesideFloor = [&](const MillingHost::Point& p)
                {
                    // The distance from the middle of the floor, with a sign: from the circle for
                    // an arc, from the straight line otherwise.
                    const float aside = isArc ? std::hypot(p.x, p.y) - kRadius : Cross(along, p).z;
                    // The floor's edges are half the tip beside the middle. With a tip of 0.05
                    // this is 0.025, so the tolerance of 0.02 still keeps lines in the very middle
                    // out.
                    return std::abs(Dot(along, p)) < 6 && std::abs(std::abs(aside) - tip / 2) < 0.02f;
                };
                // Both edges go from -6 to 6 in this direction. That holds for the arc too, as
                // half a circle passes each of these places once.
                EXPECT_NEAR(renderer.MeasureLines(along, isBesideFloor), 2 * 12, 0.5f);
            }
}

/// Where material was added, the stock from before doesn't tell how high it was.
TEST_P(RenderedSurfaces, HaveNoLinesWithinAGrooveInMaterialThatWasAdded)
{
    const auto casting = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {40, 30, 20}));
    // Lowers the upper corners only, so the top falls from 20 at x = 0 to 16 at x = 40 while the
    // bottom stays level.
    for (auto& point : casting->GetPoints())
        if (point.z > 0)
            point.z -= 0.1f * point.x;
    MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, GetParam());
    host.engine->SetMesh(casting, -1, {0, 0, 0}, {40, 30, 25});
    host.engine->SetTool(host.MakeEndMill(12, 5), 0);
    VerifierUtil::qdvToolBehavior adding;
    adding.Flute = {.RemovesMaterial = false, .AddMaterial = true};
    // Has to follow SetTool and come before the cut: with it the mill leaves material where it
    // passes. The cutter is 5 high and moves at 18, so the new top is at 23, above the casting.
    host.engine->SetToolBehavior(adding, false);
    host.engine->Cut(host.At(10, 15, 18), host.At(30, 15, 18)); // up to 23
    host.engine->SetTool(host.MakeBallMill(2), 1);
    // Puts the default behaviour back, so that the ball mill cuts into the added material.
    host.engine->SetToolBehavior({}, false);
    host.engine->Cut(host.At(10, 13.5f, 22.3f), host.At(30, 16.5f, 22.3f));
    Renderer renderer;
    host.engine->Render(&renderer);
    const auto isInGroove = [](const qdvRenderLine& line)
    {
        // The groove's deepest line is at 22.3 and its rim at 23. The window lies between, away
        // from both ends, where the ball leaves one smooth hollow.
        return std::min(line.start.x, line.end.x) > 13 && std::max(line.start.x, line.end.x) < 27 &&
               line.start.z > 22.1f && line.start.z < 22.8f;
    };
    for (const auto& [group, lines] : renderer.lines)
        EXPECT_TRUE(std::ranges::none_of(lines, isInGroove));
}
} // namespace
