/*
 * Checks the signed distance from a point to a mesh, which is negative within the material.
 * Prepare works in a thread of its own, so the tests that ask for distances wait for it first.
 * Then they collect the crossings at a point and pass them to GetDistanceAt5x. The test that forks
 * asks for no distance and judges the child by its exit status.
 */
#include "qdVerifierCore/src/deviation/DistanceFunctor.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>

namespace
{
using Point = cadcam::qdTPoint3d<float>;

/// A cube from 0 to 12 with a hollow from 4 to 8. Each triangle has corners of its own, which leave cracks around it.
misc::qdAutoPointer<cadcam::qdTMesh<float>> MakeHollowCube(float crack)
{
    std::vector<Point> points;
    std::vector<cadcam::Corners> triangles;
    const auto add = [&](const std::array<Point, 3>& corners)
    {
        // Taken before the corners are added, so the triangle uses first to first + 2 and shares
        // no point with its neighbors, even where a crack of 0 puts them in the same place.
        const auto first = static_cast<std::uint32_t>(points.size());
        const Point center = (corners[0] + corners[1] + corners[2]) / 3;
        for (const Point& corner : corners)
            points.push_back(corner + Normalized(center - corner) * crack);
        triangles.push_back({first, first + 1, first + 2});
    };
    for (const auto& [low, high] : {std::pair(0, 12), std::pair(4, 8)})
        for (int axis = 0; axis < 3; ++axis)
            for (const int height : {low, high})
                for (int i = low; i < high; ++i)
                    for (int j = low; j < high; ++j)
                    {
                        const auto at = [&](int u, int v)
                        {
                            Point place;
                            place[axis] = static_cast<float>(height);
                            place[(axis + 1) % 3] = static_cast<float>(u);
                            place[(axis + 2) % 3] = static_cast<float>(v);
                            return place;
                        };
                        // Both triangles wind alike at low and at high, so some normals point into
                        // the material and others out of it. The winding doesn't tell the sides
                        // apart.
                        add({at(i, j), at(i + 1, j), at(i + 1, j + 1)});
                        add({at(i, j), at(i + 1, j + 1), at(i, j + 1)});
                    }
    return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeMesh(points, triangles));
}

TEST(DistanceFunctor, TellsInsideFromOutsideHoweverTrianglesMeet)
{
    using Verifier::ge::DistanceFunctor;
    constexpr int kByInsideTest = 5;
    for (const float crack : {0.0f, 0.0005f})
    {
        DistanceFunctor distances({{MakeHollowCube(crack), 0, 0}}, false);
        distances.Prepare(DistanceFunctor::Model::NailBoards, false, kByInsideTest);
        distances.WaitForPreparation();
        for (float x = -1.5f; x < 14; x += 0.5f) // most lines along the axes run through edges
            for (float y = -1.5f; y < 14; y += 0.5f)
                for (float z = -1.5f; z < 14; z += 0.5f)
                {
                    const auto [lowest, highest] = std::minmax({x, y, z});
                    // Above 0 inside, 0 on the surface, below 0 outside; inHollow works likewise.
                    // At (2, 6, 6) they are 2 and -2, which is material. At (6, 6, 6) they are 6
                    // and 2, which is the hollow, so the distance must not be negative.
                    const float inCube = std::min(lowest, 12 - highest);
                    const float inHollow = std::min(lowest - 4, 8 - highest);
                    if (inCube == 0 || inHollow == 0)
                        continue;
                    DistanceFunctor::Crossings crossings;
                    distances.GetSurface().FindCrossings({x, y, z}, 2, crossings);
                    const float distance =
                        distances.GetDistanceAt5x({x, y, z}, {2, crossings}, {0, 0, 1}, nullptr).distance;
                    ASSERT_EQ(distance<0, inCube> 0 && inHollow < 0) << crack << ": " << x << ' ' << y << ' ' << z;
                }
    }
}

#ifndef __SANITIZE_ADDRESS__ // a worker would wait for memory if that thread was just asking for some
/// A server may fork a worker while a thread is preparing the targets. The worker doesn't have it.
TEST(DistanceFunctor, IsPreparedAnewInAForkedProcess)
{
    using Verifier::ge::DistanceFunctor;
    DistanceFunctor distances({{MakeHollowCube(0.0005f), 0, 0}}, false);
    // Not waited for, so that the fork can come while the thread is at work.
    distances.Prepare(DistanceFunctor::Model::NailBoards, false, 0);
    const pid_t worker = fork();
    if (worker == 0)
    {
        alarm(20); // rather than hang
        // A fork copies only the calling thread, so the child must start a new one here, though
        // the arguments are the same.
        distances.Prepare(DistanceFunctor::Model::NailBoards, false, 0);
        distances.WaitForPreparation();
        // Skips the exit handlers and output buffers copied from the parent, and keeps the child
        // from running the remaining tests.
        _exit(0);
    }
    // Stays -1 if the fork or the wait fails, which then fails the test, as does a child that the
    // alarm kills.
    int status = -1;
    waitpid(worker, &status, 0);
    EXPECT_EQ(status, 0);
}
#endif

/// An island on a plate, whose low walls are missing.
TEST(DistanceFunctor, MeasuresFromFacesWhereTheyAre)
{
    using Verifier::ge::DistanceFunctor;
    constexpr int kByInsideTest = 5;
    constexpr float kTop = 10.05f;
    // The top of the plate has a square hole from 20 to 40. The island's top hangs 0.05 above it,
    // joined to nothing.
    auto plate = cadcam::MakeMesh({{0, 0, 0}, {60, 0, 0}, {60, 60, 0}, {0, 60, 0}, {0, 0, 10}, {60, 0, 10},
                                      {60, 60, 10}, {0, 60, 10}, {20, 20, 10}, {40, 20, 10}, {40, 40, 10}, {20, 40, 10},
                                      {20, 20, kTop}, {40, 20, kTop}, {40, 40, kTop}, {20, 40, kTop}},
        {{0, 2, 1}, {0, 3, 2}, {0, 1, 5}, {0, 5, 4}, {1, 2, 6}, {1, 6, 5}, {2, 3, 7}, {2, 7, 6}, {3, 0, 4}, {3, 4, 7},
            {4, 5, 9}, {4, 9, 8}, {5, 6, 10}, {5, 10, 9}, {6, 7, 11}, {6, 11, 10}, {7, 4, 8}, {7, 8, 11}, {12, 13, 14},
            {12, 14, 15}});
    DistanceFunctor distances({{misc::MakeAutoPointer<cadcam::qdTMesh<float>>(plate), 0, 0}}, false);
    distances.Prepare(DistanceFunctor::Model::NailBoards, false, kByInsideTest);
    distances.WaitForPreparation();
    for (const float height : {9.0f, kTop, 11.0f})
    {
        DistanceFunctor::Crossings crossings;
        // The rim of the hole is at least 8 away, so the island's top is nearest at each height:
        // -1.05, 0 and 0.95. Measuring from the plate's level would be off by 0.05.
        distances.GetSurface().FindCrossings({31, 28, height}, 2, crossings);
        EXPECT_NEAR(distances.GetDistanceAt5x({31, 28, height}, {2, crossings}, {0, 0, 1}, nullptr).distance,
            height - kTop, 1e-5);
    }
}
} // namespace
