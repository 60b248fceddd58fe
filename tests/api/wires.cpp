/*
 * Drives the engine with thin wires and checks how much volume falls and into how many chunks the
 * stock comes apart. Tests on the shared fixture start from a plate whose volume has been read
 * once, so that a later TakeFall gives just what the test cut. The parameterized tests run for two
 * models of the stock and ask whether slits thinner than the grid are still known after saving,
 * restoring, filling or inverting, and whether narrow tabs hold. They build mostly on a helper
 * that cuts a rectangular opening, closed or with a tab in its last side.
 */
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/qdWireTool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

/// Cutting with wires.
namespace
{
constexpr float kDiameter = 4;

class Wires : public testing::Test
{
protected:
    Wires() : host({0, 0, 0}, {60, 40, 30}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK)
    {
        // TakeFall reports the loss since its previous call, so the call after this one sets the
        // starting point for the test. Tests that need another wire call SetWire again.
        SetWire(kDiameter);
        host.TakeFall();
    }

    static MillingHost::Tool MakeWire(double diameter)
    {
        return misc::MakeAutoPointer<cadcam::qdWireTool>(diameter, 0.0, MillingHost::kMetric, true);
    }

    void SetWire(double diameter) { host.engine->SetTool(MakeWire(diameter), 0); }

    // Queues the four sides of a 30 x 20 rectangle and simulates them together. The wire's
    // diameter is whatever was set last, so SetWire has to come before.
    std::vector<VerifierUtil::VerificationResult> CutRectangle()
    {
        const MillingHost::Frame corners[] = {
            {{15.2f, 10.2f, -20}, {}}, {{45.2f, 10.2f, -20}, {}}, {{45.2f, 30.2f, -20}, {}}, {{15.2f, 30.2f, -20}, {}}};
        // The remainder leads the last side from corner 3 back to corner 0. Without it the loop
        // would stay open and the punch would hang on.
        for (int i = 0; i < 4; ++i)
            host.engine->BufferedCut(corners[i], corners[(i + 1) % 4]);
        std::vector<VerifierUtil::VerificationResult> results;
        host.engine->SimulateBufferedCuts(results);
        return results;
    }

    /// The upper guide is 30 above the lower one.
    static MillingHost::Frame Between(float lowerX, float upperX)
    {
        // The direction spans the full 30 between the guides, so its x part is just the offset of
        // the upper one: Between(20, 10) leans by (-10, 0, 30).
        return {{lowerX, 20.1f, 0}, MATH::Quaternion<float>::FromDirection({upperX - lowerX, 0, 30})};
    }

    MillingHost host;
};

TEST_F(Wires, CutAPunchOutOfAPlate)
{
    EXPECT_TRUE(CutRectangle().front().removedMaterial);
    // The wire's middle runs 2 * (30 + 20) = 100, which gives 400 of area at a width of 4. The
    // slit is square at its inner corners but round at its outer ones, which takes off (4 - pi) *
    // 4, about 3.4. Times the height of 30 that makes about 11,900.
    constexpr float kSlit = 30 * (2 * (30 + 20) * kDiameter - (4 - 3.1416f) * kDiameter * kDiameter / 4);
    EXPECT_NEAR(host.TakeFall(), kSlit, 0.03f * kSlit);
}

TEST_F(Wires, PartTheStockBetweenTwoNails)
{
    // At 0.2 the wire is thinner than the precision of 0.5, so a slit can pass between nails
    // without touching them. The punch and the frame must still count as two chunks.
    SetWire(0.2);
    CutRectangle();
    std::vector<int> chunks;
    EXPECT_EQ(host.engine->GetChunks(chunks), 2u);
}

TEST_F(Wires, LeanBetweenTheirGuides)
{
    // The lower guide goes 20 and the upper one 40, so that the cut is a trapezoid.
    host.engine->SetWirePlaneInterpolation({0, 0, 1}, 30, 0);
    // Below, the wire goes from 20 to 40, above from 10 to 50. The mean way of 30 times the height
    // of 30 and the width of 4 gives 3600.
    host.engine->Cut(Between(20, 10), Between(40, 50));
    // Half of the round wire sticks out at either end of the way. Its section is pi * 16 / 8,
    // about 6.28, and its leaning length is hypot(10, 30), about 31.6, so that both ends together
    // add about 397.
    const float end = std::numbers::pi_v<float> * kDiameter * kDiameter / 8 * std::hypot(10.0f, 30.0f);
    const float slit = kDiameter * 30 * 30 + 2 * end;
    EXPECT_NEAR(host.TakeFall(), slit, 0.03f * slit);
}

TEST_F(Wires, FreeThePunchOfADieWithDraft)
{
    constexpr double kThin = 0.25;
    constexpr float kBelowStock = -5;
    for (const float draft : {0.01f, 0.03f})
        for (const bool isWire : {true, false}) // thin mills clear such ways, too
        {
            MillingHost die({0, 0, 0}, {40, 40, 30}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
            die.engine->SetTool(isWire ? MakeWire(kThin) : MillingHost::MakeEndMill(kThin, 50), 0);
            // Takes the signs of a corner and leans the tool outwards there, so the opening widens
            // upwards. With a draft of 0.03 the wall is 10 from the middle at z = -5 and 10 + 35 *
            // 0.03 = 11.05 at the top. Neighbouring corners lean differently, so the tool also
            // turns along each side.
            const auto at = [draft](float x, float y) -> MillingHost::Frame
            {
                return {{20 + 10 * x, 20 + 10 * y, kBelowStock},
                    MATH::Quaternion<float>::FromDirection({draft * x, draft * y, 1})};
            };
            const MillingHost::Frame corners[] = {at(1, 1), at(-1, 1), at(-1, -1), at(1, -1)};
            for (int i = 0; i < 4; ++i)
                die.engine->Cut(corners[i], corners[(i + 1) % 4]);
            std::vector<int> chunks;
            EXPECT_EQ(die.engine->GetChunks(chunks), 2u) << draft << (isWire ? ", wire" : ", mill");
        }
}

/// Where its walls run nearly along nails, these tell the wrong side of a slit that is thinner than their distance.
TEST_F(Wires, FreeThePunchOfATwistedDie)
{
    constexpr double kThin = 0.1;
    constexpr float kThickness = 20;
    for (const auto& [precision, twist] : {std::pair(0.2f, 4.0f), std::pair(0.4f, 0.5f), std::pair(0.4f, 2.0f)})
    {
        MillingHost die({0, 0, 0}, {40, 40, kThickness}, precision, VerifierUtil::QDV_FM_DEXELBLOCK);
        die.engine->SetTool(MakeWire(kThin), 0);
        // Puts a corner on a circle of radius 10 and aims at the same corner of the top face,
        // which is turned by the twist. For 4 degrees the top is about 0.7 aside over a height of
        // 20, for 0.5 degrees only about 0.09, far less than the precision of 0.4.
        const auto at = [twist = twist](int corner) -> MillingHost::Frame
        {
            const auto get = [corner](float turn, float z) -> MillingHost::Point
            {
                const float angle = (90 * static_cast<float>(corner) + turn) * std::numbers::pi_v<float> / 180;
                return {20 + 10 * std::cos(angle), 20 + 10 * std::sin(angle), z};
            };
            return {get(0, 0), MATH::Quaternion<float>::FromDirection(get(twist, kThickness) - get(0, 0))};
        };
        // No remainder is needed here: corner 4 is at 360 degrees, which is corner 0 again but for
        // rounding.
        for (int i = 0; i < 4; ++i)
            die.engine->Cut(at(i), at(i + 1));
        std::vector<int> chunks;
        EXPECT_EQ(die.engine->GetChunks(chunks), 2u) << precision << ' ' << twist;
    }
}

/// Nails that stand farther apart than the wire is thick can't tell how its slit runs around a corner.
class WiresBetweenNails : public testing::TestWithParam<VerifierUtil::WorkpieceRepresentations>
{
protected:
    struct Opening
    {
        // Where the middle of the wire runs at z = 0. With a positive draft the opening is larger
        // at the top.
        float x0, y0, x1, y1;
        float draft; ///< the slope of its walls
        // Meant for MakeDie. Cut doesn't use it, so a caller who passes an opening to an existing
        // die gets the grid of that die.
        float precision;
    };

    /// Cuts an opening from its middle, and leaves a bridge in the last side.
    static void Cut(MillingHost& die, const Opening& opening, float bridge = 0)
    {
        const auto& [x0, y0, x1, y1, draft, precision] = opening;
        const auto at = [draft = draft](float x, float y, float outX, float outY) -> MillingHost::Frame {
            return {{x, y, 0}, MATH::Quaternion<float>::FromDirection({outX * draft, outY * draft, 1})};
        };
        die.engine->SetTool(misc::MakeAutoPointer<cadcam::qdWireTool>(0.25, 0.0, MillingHost::kMetric, true), 0);
        // The way starts upright in the middle, goes to the first corner and then around. The last
        // place has the same lean as the first corner, so without a bridge the two coincide and
        // the loop closes. With one, the wire stops short by that much, measured between its
        // middles; the material left is thinner by the wire's diameter of 0.25. The slit from the
        // middle doesn't part the slug, as it ends there.
        const MillingHost::Frame places[] = {at((x0 + x1) / 2, (y0 + y1) / 2, 0, 0), at(x0, y0, -1, -1),
            at(x1, y0, 1, -1), at(x1, y1, 1, 1), at(x0, y1, -1, 1), at(x0, y0 + bridge, -1, -1)};
        for (std::size_t i = 1; i < std::size(places); ++i)
            die.engine->Cut(places[i - 1], places[i]);
    }

    // The model comes from the test's parameter, so tests that use this have to be TEST_P.
    static MillingHost MakeDie(float precision) { return MillingHost({0, 0, 0}, {60, 40, 20}, precision, GetParam()); }
};
INSTANTIATE_TEST_SUITE_P(
    Models, WiresBetweenNails, testing::Values(VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK));

TEST_P(WiresBetweenNails, FreeTheSlug)
{
    // Only the first element names its type, which is enough for the list; the others are
    // converted. The positions fall differently on the grid, and the drafts range from upright
    // walls to 0.18, where a side moves by 3.6 over the height.
    for (const Opening& opening :
        {Opening{17, 9, 34, 28, 0.035f, 0.5f}, {10, 10, 30, 21, 0.009f, 0.5f}, {11.125f, 10.125f, 29, 25, 0.017f, 1},
            {15.125f, 7.125f, 41.875f, 26.875f, 0.07f, 1}, {9.5f, 11, 37, 25.5f, 0.18f, 1}, {12, 9, 36, 27, 0, 1}})
    {
        MillingHost die = MakeDie(opening.precision);
        Cut(die, opening);
        EXPECT_EQ(die.engine->GetNumberOfChunks(), 2u) << opening.x0 << ' ' << opening.draft;
        // The frame is the larger piece in these openings, so the smaller of the two volumes is
        // the slug, whichever number it has.
        const auto getVolume = [&](int chunk)
        { return cadcam::GetVolume(*die.engine->GetChunkMesh(chunk, nullptr, 0)); };
        // Half the wire, 0.125, is lost at either side of the slug.
        const float width = opening.x1 - opening.x0 - 0.25f;
        const float depth = opening.y1 - opening.y0 - 0.25f;
        const float growth = 20 * opening.draft; // of each side
        // This is the integral of (width + 2gt)(depth + 2gt) over t from 0 to 1, times the height
        // of 20, where g is the growth. For the first opening, 16.75 x 18.75 growing by 0.7, it
        // gives about 6790. The slit from the middle to the corner isn't subtracted; at about 64
        // it is well within the tolerance.
        const float slug = 20 * (width * depth + growth * (width + depth) + 4 * growth * growth / 3);
        EXPECT_NEAR(std::min(getVolume(1), getVolume(2)), slug, 0.1f * slug) << opening.x0 << ' ' << opening.draft;
    }
}

TEST_P(WiresBetweenNails, LeaveTabsThatAreNarrowerThanTheirDistance)
{
    constexpr float kBridge = 0.75f; // half a millimetre, and the wire
    // Half a millimetre is less than the grid spacing of 1, so a tab can lie where no nail sees
    // it. It must hold the slug nevertheless.
    for (const Opening& opening :
        {Opening{12, 9, 36, 27, 0, 1}, {17, 9, 34, 28, 0.035f, 1}, {11.125f, 10.125f, 29, 25, 0.017f, 1},
            {12, 9, 34, 28, 0, 1}, {12.3f, 9.25f, 34, 28, 0, 1}, {13.5f, 9, 34, 28, 0, 1}})
    {
        MillingHost die = MakeDie(opening.precision);
        Cut(die, opening, kBridge);
        EXPECT_EQ(die.engine->GetNumberOfChunks(), 1u) << opening.x0 << ' ' << opening.draft;
    }
}

TEST_P(WiresBetweenNails, LeaveTabsAlsoWhenTheyReturnThroughTheirSlit)
{
    for (const float x : {12.0f, 12.3f, 13.5f})
    {
        MillingHost plate = MakeDie(1);
        plate.engine->SetTool(misc::MakeAutoPointer<cadcam::qdWireTool>(0.25, 0.0, MillingHost::kMetric, true), 0);
        // The wire enters from outside, stops before the far edge at y = 40, steps aside by 0.01
        // and returns almost on its own track. Two ways that end side by side must not pass for
        // one that goes through.
        const MillingHost::Frame places[] = {
            {{x, -1, 0}, {}}, {{x + 9, 39.375f, 0}, {}}, {{x + 9.01f, 39.375f, 0}, {}}, {{x + 0.01f, -1, 0}, {}}};
        for (std::size_t i = 1; i < std::size(places); ++i)
            plate.engine->Cut(places[i - 1], places[i]);
        EXPECT_EQ(plate.engine->GetNumberOfChunks(), 1u) << x;
    }
}

TEST_P(WiresBetweenNails, LeaveATabAtTheEdgeOfAPlate)
{
    constexpr float kStop = 39.375f; // half a millimetre is left
    for (const float x : {12.0f, 12.3f, 13.5f})
    {
        MillingHost plate = MakeDie(1);
        plate.engine->SetTool(misc::MakeAutoPointer<cadcam::qdWireTool>(0.25, 0.0, MillingHost::kMetric, true), 0);
        // The front of the wire reaches 39.375 + 0.125 = 39.5, so the plate still hangs together
        // there. The second cut goes on from the same place and leaves through the edge, which
        // parts it.
        plate.engine->Cut({{x, -1, 0}, {}}, {{x + 9, kStop, 0}, {}});
        EXPECT_EQ(plate.engine->GetNumberOfChunks(), 1u) << x;
        plate.engine->Cut({{x + 9, kStop, 0}, {}}, {{x + 9, 41, 0}, {}});
        EXPECT_EQ(plate.engine->GetNumberOfChunks(), 2u) << x;
    }
}

TEST_P(WiresBetweenNails, FreeTheSlugAlsoWhereATabIsCutLater)
{
    constexpr Opening kOpening{12, 9, 36, 27, 0, 1};
    for (const bool isWire : {true, false})
    {
        MillingHost die = MakeDie(kOpening.precision);
        Cut(die, kOpening, 2);
        if (!isWire)
            die.engine->SetTool(MillingHost::MakeEndMill(3, 30), 0);
        // Removes the tab of 2 - 0.25 = 1.75 that Cut has left between y = 9 and 11. Starting at z
        // = -1 takes the mill's end below the plate, so nothing stays at the bottom.
        die.engine->Cut({{12, 11, -1}, {}}, {{12, 9, -1}, {}});
        EXPECT_EQ(die.engine->GetNumberOfChunks(), 2u) << (isWire ? "wire" : "mill");
    }
}

TEST_P(WiresBetweenNails, DontBridgeNarrowSlotsBesideTheirEnds)
{
    for (const float x : {12.0f, 12.3f, 13.5f, 14.0f, 15.125f, 16.7f})
    {
        MillingHost plate = MakeDie(1);
        plate.engine->SetTool(MillingHost::MakeEndMill(0.8f, 30), 0);
        plate.engine->Cut({{x, -3, -1}, {}}, {{x, 43, -1}, {}});
        // The slot is narrower than the grid spacing, so the count is taken as it comes rather
        // than demanded. What matters is that the wire doesn't change it.
        const std::uint64_t count = plate.engine->GetNumberOfChunks();
        plate.engine->SetTool(misc::MakeAutoPointer<cadcam::qdWireTool>(0.25, 0.0, MillingHost::kMetric, true), 0);
        // The wire stays in the material at both ends and stops at x + 1.2 - 0.125, while the
        // slot's wall is at x + 0.4. The 0.675 between them must neither open nor make the slot
        // seem closed.
        plate.engine->Cut({{x + 10, 20, 0}, {}}, {{x + 1.2f, 20.3f, 0}, {}});
        EXPECT_EQ(plate.engine->GetNumberOfChunks(), count) << x;
    }
}

TEST_P(WiresBetweenNails, FreeTheSlugAlsoWhereMaterialIsAddedBesideTheSlit)
{
    constexpr Opening kOpening{12, 9, 36.5f, 27, 0, 1};
    for (const float beside : {0.2f, 0.4f, 0.6f})
    {
        MillingHost die = MakeDie(kOpening.precision);
        Cut(die, kOpening);
        // The slit ends at 36.5 + 0.125 = 36.625 and the box begins at 36.7 at the nearest. It
        // covers only what the frame has already, so the slug must stay free.
        die.engine->BooleanUnify(misc::MakeAutoPointer<cadcam::FloatMesh>(
            cadcam::MakeBox<float>({kOpening.x1 + beside, 0, 0}, {50, 40, 20})));
        EXPECT_EQ(die.engine->GetNumberOfChunks(), 2u) << beside;
    }
}

TEST_P(WiresBetweenNails, ForgetWaysThatAreTakenBack)
{
    constexpr Opening kOpening{12, 9, 36, 27, 0, 0.5f};
    MillingHost die = MakeDie(kOpening.precision);
    const misc::qdstring uncut = die.engine->GetExperimentalMethods().CreateRestorePoint();
    Cut(die, kOpening);
    EXPECT_EQ(die.engine->GetNumberOfChunks(), 2u);
    MillingHost other = MakeDie(1);
    LoadSimulation(*other.engine, SaveSimulation(*die.engine)); // also the point
    for (MillingHost* const host : {&die, &other})
    {
        host->engine->GetExperimentalMethods().Restore(uncut);
        // The same opening again, now with a tab. If the first, closed way were still known, it
        // would run through this tab and the count would be 2.
        Cut(*host, kOpening, 2);
        EXPECT_EQ(host->engine->GetNumberOfChunks(), 1u);
    }
}

/// Others have come in their place meanwhile.
TEST_P(WiresBetweenNails, RememberWaysThatAreDoneAgain)
{
    constexpr Opening kOpening{12, 9, 36, 27, 0, 0.5f};
    MillingHost die = MakeDie(kOpening.precision);
    auto& states = die.engine->GetExperimentalMethods();
    const misc::qdstring uncut = states.CreateRestorePoint();
    Cut(die, kOpening);
    const misc::qdstring open = states.CreateRestorePoint();
    states.Restore(uncut);
    // Cuts a smaller opening elsewhere after going back, so that new ways are stored before the
    // old ones are asked for again.
    Cut(die, {40, 9, 50, 27, 0, 0.5f});
    states.Restore(open);
    EXPECT_EQ(die.engine->GetNumberOfChunks(), 2u);
}

TEST_P(WiresBetweenNails, AreKnownAfterLoading)
{
    constexpr Opening kOpening{17, 9, 34, 28, 0.035f, 0.5f};
    MillingHost die = MakeDie(kOpening.precision);
    Cut(die, kOpening);
    const MillingHost other = MakeDie(1);
    // The other host starts with a coarser grid and without any cut, so the slit can be known
    // there only from what was saved.
    LoadSimulation(*other.engine, SaveSimulation(*die.engine));
    EXPECT_EQ(other.engine->GetNumberOfChunks(), 2u);
}

/// They know the slits only from the wires' ways.
TEST_P(WiresBetweenNails, ForgetSlitsThatAreFilled)
{
    constexpr Opening kOpening{17, 9, 34, 28, 0.035f, 0.5f};
    const auto weld = [](MillingHost& die, float from, float to)
    {
        VerifierUtil::qdvToolBehavior adding;
        // The flute adds material instead of removing it: a track 8 wide and 3 high that fills the
        // top layer from z = 17 to 20.
        adding.Flute = {.RemovesMaterial = false, .AddMaterial = true};
        die.engine->SetTool(MillingHost::MakeEndMill(8, 3), 0);
        die.engine->SetToolBehavior(adding, false);
        die.engine->Cut({{from, 20, 17}, {}}, {{to, 20, 17}, {}});
    };
    const auto insert = [](MillingHost& die, float from, float to)
    {
        die.engine->BooleanUnify(
            misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeBox<float>({from, 15, 0}, {to, 25, 20})));
    };
    for (const auto& fill : {std::function<void(MillingHost&, float, float)>(weld), {insert}})
    {
        MillingHost die = MakeDie(kOpening.precision);
        Cut(die, kOpening);
        // This lies inside the slug and doesn't reach the frame, so it must not make the engine
        // forget the slit around it.
        fill(die, 24, 28); // in the middle of the slug
        EXPECT_EQ(die.engine->GetNumberOfChunks(), 2u);
        // Now the filling crosses the side at x = 17 and joins the slug to the frame. One closed
        // place is enough for a single chunk, and a saved copy must agree.
        fill(die, 10, 24);
        EXPECT_EQ(die.engine->GetNumberOfChunks(), 1u);
        const MillingHost other = MakeDie(1);
        LoadSimulation(*other.engine, SaveSimulation(*die.engine));
        EXPECT_EQ(other.engine->GetNumberOfChunks(), 1u);
    }
}

TEST_P(WiresBetweenNails, ForgetSlitsOfStocksThatAreInverted)
{
    constexpr Opening kOpening{12, 9, 36, 27, 0, 0.5f};
    MillingHost die = MakeDie(kOpening.precision);
    Cut(die, kOpening);
    std::vector<int> chunks;
    die.engine->GetChunks(chunks);
    // With every chunk deleted nothing is left, and inverting nothing gives the full block. The
    // old slits no longer exist in it.
    die.engine->DeleteChunks(chunks);
    die.engine->GetExperimentalMethods().InvertStock(); // it is whole again
    MillingHost other = MakeDie(1);
    LoadSimulation(*other.engine, SaveSimulation(*die.engine));
    for (MillingHost* const host : {&die, &other})
    {
        host->engine->SetTool(MillingHost::MakeEndMill(60, 30), 0);
        // The mill is 60 wide and covers the whole depth of 40, so a plate 3 thick remains. A slit
        // still remembered from before would part it.
        host->engine->Cut({{-40, 20, 3}, {}}, {{100, 20, 3}, {}});
        EXPECT_EQ(host->engine->GetNumberOfChunks(), 1u);
    }
}

TEST_F(Wires, FollowArcsInLargePlates)
{
    constexpr float kThickness = 10;
    constexpr float kRadius = 30;
    constexpr double kThin = 0.3;
    MillingHost plate({0, 0, 0}, {400, 80, kThickness}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    plate.engine->SetTool(MakeWire(kThin), 0);
    plate.engine->CircularSweepCut({{40 + kRadius, 40, 0}, {}}, 360, {40, 40, 0}, {0, 0, 1}, 0, 0);
    // Drops the volume of the slit from the count, so that the next TakeFall measures the disc
    // alone.
    plate.TakeFall();
    plate.engine->DeleteChunksTouching({{40, 40, kThickness / 2}}, 1);
    // Turns the disc's volume back into a radius. It should be 30 less half the wire, 29.85, and a
    // circle cut as too coarse a polygon would miss that by more than 0.002.
    EXPECT_NEAR(std::sqrt(plate.TakeFall() / kThickness / std::numbers::pi), kRadius - kThin / 2, 0.002);
}

TEST_F(Wires, LeaveNothingInASlitAlongNails)
{
    MillingHost plate({0, 0, 0}, {30, 30, 20}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    plate.engine->SetTool(MakeWire(0.2), 0);
    // Over the height of 20 the wire leans by less than 0.004, so its walls run almost along the
    // nails. The slit ends inside the plate at both ends and can't part it; a second chunk would
    // be a splinter left in the slit.
    plate.engine->Cut({{5.4727f, 20.6f, 0}, MATH::Quaternion<float>::FromDirection({-1.4e-4f, -1.4e-4f, 1})},
        {{5.4727f, 9.6f, 0}, MATH::Quaternion<float>::FromDirection({5e-5f, -1.9e-4f, 1})});
    std::vector<int> chunks;
    EXPECT_EQ(plate.engine->GetChunks(chunks), 1u);
}

TEST_F(Wires, CutTwistedSlotsAsWideAsTheyAre)
{
    constexpr double kThin = 0.25;
    SetWire(kThin);
    host.engine->SetWirePlaneInterpolation({0, 0, 1}, 30, 0);
    const auto lean = [](float x, float slope) -> MillingHost::Frame {
        return {{x, 20.1f, 0}, MATH::Quaternion<float>::FromDirection({0, slope, 1})};
    };
    // The slope grows evenly from -0.5 to 0.5 over 70 and is zero at x = 30. Both ends lie outside
    // the stock, so no round ends have to be counted.
    host.engine->Cut(lean(-5, -0.5f), lean(65, 0.5f));
    double area = 0; // of the surface y = (x - 30) z / 70
    for (double x = 0.5; x < 60; ++x)
        for (double z = 0.5; z < 30; ++z)
            area += std::hypot(1, z / 70, (x - 30) / 70);
    EXPECT_NEAR(host.TakeFall(), kThin * area, 0.005 * kThin * area);
}
} // namespace
