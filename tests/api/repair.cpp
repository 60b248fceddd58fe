/*
 * Checks that repairing a stock keeps a sound one as it is and restores one built from a mesh with
 * a hole. Both tests measure the volume before and after RepairStock, and the second also lets the
 * engine repair new stocks by itself.
 */
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"

#include <random>

/// The host asks for a stock whose nails agree.
namespace
{
using Point = MillingHost::Point;

TEST(RepairStock, LeavesWhatWasMilled)
{
    // A fixed seed, so a failure can be repeated.
    std::mt19937 random(2);
    const auto pick = [&random](float low, float high)
    { return std::uniform_real_distribution<float>(low, high)(random); };
    MillingHost host({0, 0, 0}, {30, 30, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(6, 40), 0);
    for (int i = 0; i < 50; ++i)
    {
        const float angle = pick(0, 0.3f);
        // Has unit length, as the squares of sine and cosine add up to 1. Both ends of a move
        // share it, so the tool tilts but doesn't turn on the way.
        const MATH::Quaternion<float> orientation{std::cos(angle), std::sin(angle), 0, 0};
        const auto pickPlace = [&] { return Point(pick(-5, 35), pick(-5, 35), pick(8, 18)); };
        host.engine->Cut({pickPlace(), orientation}, {pickPlace(), orientation});
    }
    const float volume = host.engine->GetCurrentStockVolume();
    // Taken before the repair, to compare with. Only the repaired mesh has to be free of bad
    // edges.
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    host.engine->RepairStock();
    EXPECT_NEAR(host.engine->GetCurrentStockVolume() / volume, 1, 1e-3);
    const auto repaired = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_EQ(cadcam::GetTopology(GetCorners(*repaired)).badEdges, 0);
    EXPECT_NEAR(cadcam::GetVolume(*repaired) / cadcam::GetVolume(*mesh), 1, 1e-3);
}

/// Nails along one axis pass through the hole, so only the others know what is inside. A setting leaves it uncovered.
TEST(RepairStock, FillsWhatAHoleInTheMeshLeftOut)
{
    MillingHost host({0, 0, 0}, {10, 10, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // Declared after the host, so it is destroyed while the engine still exists.
    const Switched repair(*host.engine, "ElementListRepairMode", "3");
    cadcam::FloatMesh wedge = cadcam::MakeMesh<float>( // the first side at x = 0
        {{0, 0, 0}, {20, 0, 0}, {0, 20, 0}, {0, 0, 20}}, {{0, 3, 2}, {0, 2, 1}, {0, 1, 3}, {1, 2, 3}});
    const auto measure = [&]
    {
        // Passes a copy of the wedge as it is at the time of the call, so a side erased in between
        // is missing from the next stock.
        host.engine->SetMesh(misc::MakeAutoPointer<cadcam::FloatMesh>(wedge), 0, {0, 0, 0}, {20, 20, 20});
        return host.engine->GetCurrentStockVolume();
    };
    const float volume = measure();
    wedge.GetTriangles().erase(wedge.GetTriangles().begin());
    // Makes sure that the hole does harm, or the repair would prove nothing.
    EXPECT_LT(measure(), 0.7f * volume);
    host.engine->RepairStock();
    EXPECT_NEAR(host.engine->GetCurrentStockVolume() / volume, 1, 0.02);

    host.engine->SetCheckStock(true); // every new stock from now on
    // The wedge still lacks its side and RepairStock isn't called, so SetMesh itself must lead to
    // the full volume.
    EXPECT_NEAR(measure() / volume, 1, 0.02);
}
} // namespace
