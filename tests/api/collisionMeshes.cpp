/*
 * Places box meshes beside, around and inside a stock and asserts which of them the engine
 * reports, with the violated distance, the point and the chunk. The fixture's stock spans 60 x 60
 * x 40 from the origin, and tests that need another model or shape build their own host. An id
 * from AddCollisionMesh is the handle for later moves, new distances and removal. Meshes and cuts
 * persist within a test, so each check sees all that was done before it.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

namespace
{
using Reports = std::vector<VerifierUtil::MeshCollisionReport>;

// The low corner of the box is its origin, so the place given to the engine is where that corner
// stands: size 10 at x = 62 fills 62 to 72.
auto MakeClamp(const MillingHost::Point& size)
{
    return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox({0, 0, 0}, size));
}

class CollisionMeshes : public testing::Test
{
protected:
    Reports Check()
    {
        // The check has to come first, since GetCollidingMeshes lists what it has found. Both
        // answers must agree, so every test that calls this also covers the plain yes or no.
        Reports reports;
        const bool collides = m_host.engine->CheckCollisionMeshes();
        m_host.engine->GetCollidingMeshes(reports);
        EXPECT_EQ(collides, !reports.empty());
        return reports;
    }

    MillingHost m_host{{0, 0, 0}, {60, 60, 40}, 1, VerifierUtil::QDV_FM_DEXELBLOCK};
};

TEST_F(CollisionMeshes, ReportTheSmallestDistanceThatTheStockViolates)
{
    // The stock ends at x = 60, so the gap is 2. That violates 5 and 3 but not 1. The smaller of
    // the two is reported, with its index in the order given here, not in a sorted one.
    const int id = m_host.engine->AddCollisionMesh(MakeClamp({10, 10, 10}), {5, 1, 3}, m_host.At(62, 20, 20));
    EXPECT_EQ(id, 1);
    const Reports reports = Check();
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(reports[0].meshId, id);
    EXPECT_EQ(reports[0].safetyDistance, 3);
    EXPECT_EQ(reports[0].safetyDistanceIndex, 2);
    // The reported point lies on the face of the stock, not on the mesh, which begins at 62.
    EXPECT_EQ(reports[0].x, 60);

    m_host.engine->MoveCollisionMesh(id, m_host.At(66, 20, 20));
    EXPECT_TRUE(Check().empty());
    const MATH::Quaternion<float> turned{0.9238795f, 0, 0, 0.3826834f}; // 45 degrees about Z: a corner points here
    // Turned by 45 degrees, the box reaches 10 * sin 45 = 7.07 below its origin in x, so its
    // corner is at 64.43. The gap of 4.43 violates only the 5. Unturned it would be 11.5 away.
    m_host.engine->MoveCollisionMesh(id, {{71.5f, 20, 20}, turned});
    EXPECT_EQ(Check().size(), 1u);
    m_host.engine->EnableCollisionMesh(id, false);
    EXPECT_TRUE(Check().empty());
}

TEST_F(CollisionMeshes, KeepTheDistanceOfTheSettingAsSoonAsItIsSet)
{
    m_host.engine->AddCollisionMesh(MakeClamp({10, 10, 10}), 1, m_host.At(65, 20, 20));
    EXPECT_TRUE(Check().empty());
    {
        // The gap is 5: enough for the mesh's own distance of 1, too little for 6. The setting has
        // to count at the next check without a move, and stop counting when this scope ends.
        const Switched distance(*m_host.engine, "CollisionMeshSafetyDist", "6");
        EXPECT_EQ(Check().size(), 1u);
    }
    EXPECT_TRUE(Check().empty());
}

TEST_F(CollisionMeshes, TurnAsMovesDoByRotationsOfAnyLength)
{
    // A rotation of length 3 must turn without scaling. The box then extends from its origin
    // towards lower x and y, so at 70.5 it begins at 60.5, within the distance of 1, and at 72 it
    // begins at 62.
    const MATH::Quaternion<float> halfTurnAboutZ{0, 0, 0, 3};
    m_host.engine->AddCollisionMesh(MakeClamp({10, 10, 10}), 1, {{70.5f, 30, 20}, halfTurnAboutZ});
    EXPECT_EQ(Check().size(), 1u);
    m_host.engine->MoveCollisionMesh(1, {{72, 30, 20}, halfTurnAboutZ});
    EXPECT_TRUE(Check().empty());
}

TEST_F(CollisionMeshes, KeepAllDistancesInFiles)
{
    // The gap above the stock is 3, so only the 5 is violated. Its index 2 shows that the repeated
    // 1 is kept as an entry of its own.
    m_host.engine->AddCollisionMesh(MakeClamp({10, 10, 10}), {1, 1, 5}, m_host.At(20, 20, 43));
    misc::qdMemoryIOStream stream;
    m_host.engine->SaveSimulation(stream, nullptr);
    // Saving leaves the stream at its end, and loading reads from the current position.
    stream.SetPosition(0);
    m_host.engine->LoadSimulation(stream, nullptr);
    const Reports reports = Check();
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(reports[0].safetyDistance, 5);
    EXPECT_EQ(reports[0].safetyDistanceIndex, 2);
}

TEST_F(CollisionMeshes, AreMeasuredFromEdgesBetweenTheNails)
{
    // The bar runs along an edge of the stock, and then points at a corner.
    const std::vector<float> distances{1.3f, 1.5f};
    // The bar is 1 aside and 1 above the edge, so the straight distance is 1.414, between the two
    // limits. Either offset alone would violate 1.3 as well.
    const int id = m_host.engine->AddCollisionMesh(MakeClamp({10, 50, 10}), distances, m_host.At(61, 5, 41));
    Reports reports = Check();
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(reports[0].safetyDistance, 1.5f);
    // Now the offset is 0.8 in all three directions: 0.8 * sqrt(3) = 1.386, again between the
    // limits.
    m_host.engine->MoveCollisionMesh(id, m_host.At(60.8f, 60.8f, 40.8f));
    reports = Check();
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(reports[0].safetyDistance, 1.5f);
}

TEST_F(CollisionMeshes, CollideAtExactlyTheirDistance)
{
    for (const float distance : {0.0f, 0.1f, 3.0f})
        for (const auto& [x, y, z] : {MillingHost::Point{1, 0, 0}, {0, 0, 1}, {0, -1, 0}})
        {
            // Puts the box with the given gap before one face: at x = 60 + gap, at z = 40 + gap,
            // or with its far side at y = -gap. A gap equal to the distance still collides, and
            // 0.01 more doesn't.
            const auto place = [&](float gap)
            { return m_host.At(25 + x * (35 + gap), 25 + y * (35 + gap), 15 + z * (25 + gap)); };
            const int id = m_host.engine->AddCollisionMesh(MakeClamp({10, 10, 10}), distance, place(distance));
            EXPECT_EQ(Check().size(), 1u) << distance;
            m_host.engine->MoveCollisionMesh(id, place(distance + 0.01f));
            EXPECT_TRUE(Check().empty()) << distance;
            m_host.engine->RemoveCollisionMesh(id);
        }
}

TEST_F(CollisionMeshes, CollideWithWallsBesideUprightNails)
{
    MillingHost host({0, 0, 0}, {40, 30, 60}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->AddCollisionMesh(MakeClamp({5, 5, 5}), 3, host.At(41, 12, 28));
    EXPECT_TRUE(host.engine->CheckCollisionMeshes());
    host.engine->MoveCollisionMesh(1, host.At(44, 12, 28));
    EXPECT_FALSE(host.engine->CheckCollisionMeshes());
    host.engine->SetTool(host.MakeEndMill(10, 70), 0);
    host.engine->Cut(host.At(20, -10, 5), host.At(20, 40, 5));
    // The slot spans x from 15 to 25 and the clamp 17 to 22, so the nearer wall is 2 away, less
    // than 3. The floor at 5 is far below the clamp.
    host.engine->MoveCollisionMesh(1, host.At(17, 12, 28)); // stands in the slot
    EXPECT_TRUE(host.engine->CheckCollisionMeshes());
}

TEST_F(CollisionMeshes, CollideWithAFaceBetweenUprightNails)
{
    MillingHost host({0, 0, 0}, {30, 20, 3}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    // The clamp surrounds the end of the stock: all its corners are outside, and only the face at
    // x = 0 passes through it.
    host.engine->AddCollisionMesh(MakeClamp({10, 80, 8}), 0, host.At(-5, -40, -1));
    EXPECT_TRUE(host.engine->CheckCollisionMeshes());
    host.engine->MoveCollisionMesh(1, host.At(-11.5f, -40, -1));
    EXPECT_FALSE(host.engine->CheckCollisionMeshes());
}

TEST_F(CollisionMeshes, CollideWithThinProbesWhereverNailsAre)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const auto spindle : {VerifierUtil::TURNING_SPINDLE_OFF, VerifierUtil::TURNING_SPINDLE_ON})
        {
            const MillingHost host({-6, -5, -6}, {9, 9, 6}, 1, model);
            host.engine->SetStockSpindleAxis(VerifierUtil::X_AXIS);
            host.engine->SetStockSpindleMode(spindle);
            host.engine->AddCollisionMesh(MakeClamp({0.1f, 0.1f, 30}), 0, {});
            for (float x = -6.55f; x < 10; x += 0.25f)
            {
                host.engine->MoveCollisionMesh(1, host.At(x, -4.3f, -15));
                // The probe is 0.1 wide, so it enters as soon as x + 0.1 passes -6 and leaves when
                // x passes 9. The steps of 0.25 stay clear of both limits.
                const bool isInside = x > -6.1f && x < 9;
                EXPECT_EQ(host.engine->CheckCollisionMeshes(), isInside) << model << ' ' << spindle << ' ' << x;
            }
        }
}

TEST_F(CollisionMeshes, AreFoundInsideTheMaterialUntilItIsGone)
{
    m_host.engine->AddCollisionMesh(MakeClamp({10, 4, 10}), 0, m_host.At(25, 28, 21)); // the surface isn't near
    m_host.engine->AddCollisionMesh(MakeClamp({100, 1.5f, 1.5f}), 0, m_host.At(-20, 10.2f, 30.2f)); // a thin bar
    std::vector<int> ids;
    m_host.engine->CheckCollisionMeshes();
    m_host.engine->GetCollidingMeshes(ids);
    EXPECT_EQ(ids, (std::vector{1, 2}));

    m_host.engine->SetTool(m_host.MakeEndMill(20, 40), 0);
    // The slot takes y from 20 to 40 above z = 20, and with it all that surrounded the first mesh.
    // The bar at y = 10.2 stays in the material.
    m_host.engine->Cut(m_host.At(-20, 30, 20), m_host.At(80, 30, 20));
    m_host.engine->CheckCollisionMeshes();
    m_host.engine->GetCollidingMeshes(ids);
    EXPECT_EQ(ids, std::vector{2});
}

TEST_F(CollisionMeshes, MoveAlongWithTools)
{
    // The tool clears the way for the bar that follows it, until that goes on where the tool has turned off.
    qdKinetraVerifier& engine = *m_host.engine;
    engine.SetTool(m_host.MakeEndMill(20, 40), 0);
    const int bar = engine.AddCollisionMesh(MakeClamp({10, 10, 10}), 0, m_host.At(-100, 25, 25));
    VerifierUtil::qdMotion toolMotion;
    VerifierUtil::qdMotion barMotion;
    for (int i = 0; i <= 10; ++i)
    {
        // Up to frame 5 the tool clears the way to about x = 40. From frame 6 on it is at y = 90,
        // beside the stock.
        toolMotion.frames.push_back(m_host.At(-20 + 10.0f * i, i < 6 ? 30 : 90, 20));
        barMotion.frames.push_back(m_host.At(-45 + 10.0f * i, 25, 25));
    }
    VerifierUtil::qdMotions motions;
    motions.toolMotions.Set(0, toolMotion);
    motions.meshMotions.Set(bar, barMotion);
    VerifierUtil::qdSimulateMotionResults results;
    EXPECT_TRUE(engine.SimulateMotion(motions, {.stopOnCollision = true}, results));
    EXPECT_TRUE(results.cut);
    EXPECT_FALSE(results.collided);
    ASSERT_EQ(results.collidingMeshes.size(), 1u);
    EXPECT_EQ(results.collidingMeshes[0].meshId, bar);
    // The bar ends at -35 + 10 * i, so at 35 in frame 7, still in the slot, and at 45 in frame 8,
    // in the material. There the run stops.
    EXPECT_EQ(results.lastSimulatedFrameIdx, 8); // the bar's end is at 45
}

TEST_F(CollisionMeshes, CountFromOneAfterAReset)
{
    qdKinetraVerifier& engine = *m_host.engine;
    const auto add = [&] { return engine.AddCollisionMesh(MakeClamp({1, 1, 1}), 1, m_host.At(0, 0, 0)); };
    EXPECT_EQ(add(), 1);
    // Clearing removes the meshes but goes on counting, so an old id can't come to mean a new
    // mesh. Only a reset starts again at 1.
    engine.ClearCollisionMeshes();
    EXPECT_EQ(add(), 2);
    engine.Reset();
    EXPECT_EQ(add(), 1);
}

TEST_F(CollisionMeshes, MayEncloseTheStock)
{
    const auto cabin =
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({-20, -20, -20}, {80, 80, 60}));
    // The walls are 20 from the stock on all sides, so 15 is kept and 21 isn't. That the stock is
    // inside the box is no collision in itself.
    const int id = m_host.engine->AddCollisionMesh(cabin, 15, {});
    EXPECT_TRUE(Check().empty());
    m_host.engine->SetSafetyDistances(id, {21});
    EXPECT_EQ(Check().size(), 1u);
    m_host.engine->SetSafetyDistances(id, {0});
    m_host.engine->MoveCollisionMesh(id, m_host.At(25, 0, 0)); // a wall now stands in the stock
    EXPECT_EQ(Check().size(), 1u);
}

TEST_F(CollisionMeshes, MayEncloseAStockThatTurns)
{
    const MillingHost host({-20, -12, -12}, {20, 12, 12}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTurningRotaryAxis(VerifierUtil::X_AXIS);
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    const auto cabin =
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({-50, -40, -40}, {50, 40, 40}));
    // Turning, the edges describe a radius of 12 * sqrt(2) = 16.97, which leaves 23.03 to the
    // walls at 40. The flat faces of the stock at rest would leave 28.
    const int id = host.engine->AddCollisionMesh(cabin, 22, {}); // the edges of the stock come as near as 23
    EXPECT_FALSE(host.engine->CheckCollisionMeshes());
    host.engine->SetSafetyDistances(id, {24});
    EXPECT_TRUE(host.engine->CheckCollisionMeshes());
}

TEST_F(CollisionMeshes, TellTheChunksThatTheyTouch)
{
    m_host.engine->AddCollisionMesh(MakeClamp({50, 10, 10}), 1, m_host.At(5, 60.5f, 10));
    EXPECT_EQ(Check().front().chunkId, -1);
    m_host.engine->SetTool(m_host.MakeEndMill(10, 60), 0);
    // The cut goes right through and leaves parts below x = 15 and above x = 25. The clamp runs
    // along both, so with chunks enabled the one mesh gives two reports.
    m_host.engine->Cut(m_host.At(20, -10, -1), m_host.At(20, 70, -1));
    m_host.engine->SetCollidingChunksEnabled(true);
    const Reports reports = Check();
    ASSERT_EQ(reports.size(), 2u);
    EXPECT_EQ(reports[0].chunkId, 1);
    EXPECT_GE(reports[0].x, 25);
    EXPECT_EQ(reports[1].chunkId, 2);
    EXPECT_LE(reports[1].x, 15);
}

TEST_F(CollisionMeshes, RefuseWhatTheyCannotCheck)
{
    using Mesh = cadcam::qdTMesh<float>;
    EXPECT_EQ(GetError(
                  [&] {
                      m_host.engine->AddCollisionMesh(MakeClamp({1, 1, 1}), -1, {});
                  }),
        "Negative safety distances are not allowed!");
    EXPECT_NE(GetError([&] { m_host.engine->AddCollisionMesh(nullptr, 1, {}); }), "nothing thrown");
    EXPECT_EQ(GetError([&] { m_host.engine->AddCollisionMesh(misc::MakeAutoPointer<Mesh>(m_host.kMetric), 1, {}); }),
        "Uninitialized bounding box used");
    EXPECT_EQ(GetError([&] { m_host.engine->MoveCollisionMesh(7, {}); }),
        "Cannot access mesh with id 7, because there was no mesh added with this id!");
    // An empty list of distances is accepted, but then nothing is checked, even though the box is
    // within the stock. The id is 1 because the refused calls before it have used up none.
    EXPECT_EQ(m_host.engine->AddCollisionMesh(MakeClamp({1, 1, 1}), std::vector<float>(), m_host.At(5, 5, 5)), 1);
    EXPECT_TRUE(Check().empty());
    m_host.engine->ClearCollisionMeshes();
    EXPECT_EQ(m_host.engine->AddCollisionMesh(MakeClamp({1, 1, 1}), 1, {}), 2);
    EXPECT_EQ(GetError([] { MillingHost().engine->CheckCollisionMeshes(); }),
        "Cannot check collisions of meshes against 3x-model yet!");
}
} // namespace
