/*
 * Makes stocks from boxes, cylinders and meshes, cuts some of them, and compares what the engine
 * reports with values worked out by hand. A test sets up a MillingHost with bounds, a precision
 * and often a data model, replaces or cuts its stock through host.engine, then asks for volume,
 * box, mesh or nearest wall. Where a call has to fail, GetError turns the exception into text,
 * which is "nothing thrown" if there was none, and several tests then check that the earlier stock
 * is still there. Volumes are often divided by the expected one, so that the tolerance is
 * relative.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/foundation/ImpatientUser.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <tuple>

namespace
{
TEST(Stock, StaysWhenTheUserStopsMakingItAgain)
{
    // The 600 cuts of 0.1 join up to one slot from x = 0 to x = 60, so the new simulation has many
    // steps between which it can be stopped.
    MillingHost host;
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    for (int i = 0; i < 600; ++i) // he is asked now and then
        host.engine->Cut(host.At(0.1f * i, 30.25f, 30), host.At(0.1f * (i + 1), 30.25f, 30));
    // Taken while no handler is set, so it belongs to the finished slot. The exact comparison at
    // the end would notice a stock that was left half cut.
    const float volume = host.engine->GetCurrentStockVolume();
    ImpatientUser user;
    host.engine->SetProgressHandler(&user);
    EXPECT_EQ(GetError([&] { host.engine->ResimulateStock(); }), "USER_BREAK");
    // The user is declared after the host and so destroyed before it. Without this line the engine
    // would keep a pointer to a dead object.
    host.engine->SetProgressHandler(nullptr);
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
}

/// Also what it keeps when it is made anew.
TEST(Stock, StaysAsItIsWhenTheNextOneCantBeMade)
{
    // The hosts differ in model and precision, so what came with the loaded stock can be told from
    // what the second host was made with.
    const MillingHost source({0, 0, 0}, {60, 40, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    const MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_FIELD);
    misc::qdMemoryIOStream file;
    source.engine->SaveStock(file, nullptr);
    // Writing has moved the position behind the data, and loading has to read from the beginning.
    file.SetPosition(0);
    host.engine->LoadStock(file, nullptr);
    // At a precision of 0.5, a face of 1e9 by 1e9 would need about 4e18 nails, so making this cube
    // has to fail.
    EXPECT_NE(GetError([&] { host.engine->SetStockCube({0, 0, 0}, {1e9f, 1e9f, 1}, {}, {}); }), "nothing thrown");
    // Makes the stock anew from what the engine remembers. Had the failed call left its cube
    // there, this would fail too or give another volume.
    host.engine->ResimulateStock();
    // These are the values of the loaded stock, not the field with precision 1 that the host began
    // with.
    EXPECT_EQ(host.engine->GetCurrentStockDataModel(), VerifierUtil::QDV_FM_DEXELBLOCK);
    EXPECT_EQ(host.engine->GetCurrentStockPrecision(), 0.5f);
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), 60 * 40 * 20);
}

/// Whichever nails it has: those of the extended field stand beside its sides.
TEST(Stock, MeasuresWhatItIs)
{
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(testing::Message() << "model " << model);
        // Away from the origin and with sides of 40, 30 and 20, so that a forgotten offset or two
        // swapped axes would show.
        const MillingHost::Point corner{-20, 15, 3};
        const MillingHost::Point oppositeCorner{20, 45, 23};
        const MillingHost host(corner, oppositeCorner, 1, model);
        EXPECT_FLOAT_EQ(host.engine->GetCurrentStockVolume(), 40 * 30 * 20);
        MillingHost::Point low;
        MillingHost::Point high;
        host.engine->GetCurrentStockBoundingBox(low, high);
        EXPECT_LT(Length(low - corner), 1e-3f);
        EXPECT_LT(Length(high - oppositeCorner), 1e-3f);
        // An uncut box is a single piece, and pieces are counted from 1, hence the argument of
        // GetChunkInfo below.
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 1u);
        const VerifierUtil::qdvChunkInfo chunk = host.engine->GetExperimentalMethods().GetChunkInfo(1);
        EXPECT_LT(Length(chunk.box.GetMaximum() - oppositeCorner), 1e-3f);
        EXPECT_FLOAT_EQ(chunk.volume, 40 * 30 * 20);
    }
}

/// Near the wall of a slot at x = 17, in the slot and in the material, and near a side.
TEST(Stock, TellsOfItsNearestWall)
{
    // How far from the given place the surface may lie. The places in the table are at most 2 away
    // from their walls, the floor and the top at least 5.
    constexpr float kReach = 3;
    constexpr float kPrecision = 0.5f;
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        const MillingHost host({0, 0, 0}, {40, 30, 20}, kPrecision, model);
        host.engine->SetTool(MillingHost::MakeEndMill(6, 20), 4);
        host.engine->SetMoveID(7);
        // The tool is 6 wide and its axis runs at x = 20, so the walls stand at 17 and 23 and the
        // floor at z = 5. Starting at y = -5 and ending at 35 keeps the round ends of the path
        // outside the stock, which reaches from 0 to 30.
        host.engine->Cut(MillingHost::At(20, -5, 5), MillingHost::At(20, 35, 5));
        // Each row has the x of the place, the x of the expected wall, the x of its normal and the
        // move that made it. Normals point out of the material: to +X at the slot, where the empty
        // space lies on the right, and to -X at the side x = 0. A move of -1 stands for a side
        // that no cut has made.
        for (const auto& [x, wall, direction, moveId] : {std::tuple(15.0f, 17.0f, 1.0f, 7.0f), {17, 17, 1, 7},
                 {18.5f, 17, 1, 7}, {1, 0, -1, -1}, {0, 0, -1, -1}, {-1, 0, -1, -1}})
        {
            SCOPED_TRACE(testing::Message() << "model " << model << " at " << x);
            MillingHost::Point point;
            MillingHost::Point normal;
            // No row expects 0, so a value that is never written can't pass.
            float foundMoveId = 0;
            ASSERT_TRUE(host.engine->SelectSurfaceInfo3d({x, 15, 10}, &point, &normal, &foundMoveId, nullptr, nullptr,
                nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, kReach));
            EXPECT_NEAR(point.x, wall, kPrecision);
            EXPECT_NEAR(normal.x, direction, 1e-3f);
            EXPECT_EQ(foundMoveId, moveId);
        }
        MillingHost::Point normal;
        // The place is 0.1 below the bottom, which is far nearer than the sides. Outputs that
        // nobody wants may be null, here even the point.
        EXPECT_TRUE(host.engine->SelectSurfaceInfo3d({10, 15, -0.1f}, nullptr, &normal, nullptr, nullptr, nullptr,
            nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, kReach));
        EXPECT_EQ(normal, MillingHost::Point(0, 0, -1)) << "from below, model " << model;
    }
}

/// A hole from the side ends at y = 15, below a face that another move has left nearer to the place than its floor.
TEST(Stock, TellsWhatMadeAWallBelowAnotherCut)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        const MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, model);
        host.engine->SetTool(MillingHost::MakeEndMill(6, 20), 4);
        host.engine->SetMoveID(7);
        // The tool lies level with its shank towards -Y, so its tip drills from the side y = 0
        // into the stock and stops at y = 15. With a radius of 3 around z = 7.5 the hole reaches
        // from z = 4.5 to 10.5.
        const auto level = MATH::Quaternion<float>::FromDirection({0, -1, 0});
        host.engine->Cut({{20, -5, 7.5f}, level}, {{20, 15, 7.5f}, level});
        host.engine->SetMoveID(9);
        // Rows 5 apart overlap with a tool 6 wide, so the whole top sinks from 20 to 12. That
        // leaves a roof of 1.5 above the hole.
        for (float x = 0; x <= 40; x += 5)
            host.engine->Cut(MillingHost::At(x, -5, 12), MillingHost::At(x, 35, 12));
        float moveId = 0;
        // The place is on the end of the hole, 2.2 above its axis and so within its radius. The
        // face that move 9 has left at z = 12 is 2.3 away, beyond the reach of 0.5, so only move 7
        // is a right answer.
        ASSERT_TRUE(host.engine->SelectSurfaceInfo3d({20, 15, 9.7f}, nullptr, nullptr, &moveId, nullptr, nullptr,
            nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, 0.5f));
        EXPECT_EQ(moveId, 7) << "model " << model;
    }
}

TEST(Stock, MayBeACylinder)
{
    MillingHost host;
    // Length comes before radius, then follow the start of the axis and its direction: this one
    // stands on z = 0 and ends at z = 30.
    host.engine->SetStockCylinder(30, 20, {50, 50, 0}, {0, 0, 1}, {50, 50, 0}, {50, 50, 0});
    constexpr float kPi = 3.14159265f;
    EXPECT_NEAR(host.engine->GetCurrentStockVolume() / (kPi * 400 * 30), 1, 0.005);
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    // The result is dropped on purpose: the change from the box to the cylinder must not count as
    // part of the cut below.
    host.TakeFall();
    host.engine->Cut(host.At(50.25f, 10, 20), host.At(50.25f, 90, 20));
    // The slot is 10 wide and 10 deep, from z = 20 to 30. Its length is 40 in the middle but only
    // about 38.7 at a distance of 5 from it, which makes 39.6 on average.
    EXPECT_NEAR(host.TakeFall() / (10 * 10 * 39.6f), 1, 0.01);
}

TEST(Stock, MayBeACylinderBelowItsBase)
{
    const MillingHost host;
    // A negative length goes against the axis, so the body reaches from z = -30 to 0, and its
    // volume still has to come out positive.
    host.engine->SetStockCylinder(-30, 20, {50, 50, 0}, {0, 0, 1}, {}, {});
    EXPECT_NEAR(host.engine->GetCurrentStockVolume() / (std::numbers::pi * 400 * 30), 1, 0.005);
    const auto box = host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox();
    EXPECT_NEAR(box.GetMinimum().z, -30, 1e-3);
    EXPECT_NEAR(box.GetMaximum().z, 0, 1e-3);
}

TEST(Stock, IsNoCylinderWithoutVolume)
{
    const MillingHost host;
    const auto getError = [&](float length, float radius) {
        // Only one of the two sizes is zero in each call, so each message can be tied to its own
        // cause.
        return GetError([&] { host.engine->SetStockCylinder(length, radius, {}, {0, 0, 1}, {-5, -5, -5}, {5, 5, 5}); });
    };
    EXPECT_EQ(getError(5, 0), "Cannot rasterize cylinder with zero radius!");
    EXPECT_EQ(getError(0, 5), "Cannot rasterize cylinder with zero height!");
}

/// Though the nails stand 1 mm apart, and bars hardly reach those next to the faces.
TEST(Stock, HasTheVolumeOfCoarseBars)
{
    MillingHost host({0, 0, 0}, {10, 10, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    // The last axis is oblique to all nails and about 2.45 long. Only its direction may count,
    // since the volume is expected for a length of 20 whatever the axis.
    for (const MillingHost::Point& axis : {MillingHost::Point{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {2, -1, 1}})
        for (const float radius : {4.0f, 4.5f, 5.3f, 7.0f, 9.9f, 12.0f})
        {
            host.engine->SetStockCylinder(20, radius, {1, 2, 3}, axis, {}, {});
            // This is stricter than it looks: at radius 4, half a percent of the volume
            // corresponds to an error of 0.01 in the radius, a hundredth of the distance between
            // nails.
            EXPECT_NEAR(host.engine->GetCurrentStockVolume() / (std::numbers::pi * radius * radius * 20), 1, 0.005)
                << "radius " << radius << " along " << axis.x << ' ' << axis.y << ' ' << axis.z;
        }
}

TEST(Stock, IsNoSheetThatNoGridFits)
{
    // 1e-39 is greater than zero but below the smallest normal float, about 1.2e-38, and its
    // reciprocal overflows to infinity. A check for zero alone would let it through.
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const MillingHost::Point& size : {MillingHost::Point{1e-39f, 20, 10}, {30, 1e-39f, 10}})
            EXPECT_THROW(MillingHost({0, 0, 0}, size, 1, model), misc::qdException) << model;
}

TEST(Stock, NeverHasLessThanNoVolume)
{
    MillingHost host({0, 0, 0}, {10, 10, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // The rods are 0.25, 0.4 and 0.5 thick and nails stand 0.5 apart, so an oblique rod may slip
    // between many of them.
    for (const float radius : {0.125f, 0.2f, 0.25f})
    {
        host.engine->SetStockCylinder(1.5f, radius, {}, {1, 1, 1}, {}, {});
        // Fetched before SetMesh below replaces the stock that it belongs to.
        const auto rod = host.engine->GetOriginalStockMesh(nullptr);
        // No exact volume is asked of something this thin. Zero is allowed, only a negative one
        // isn't.
        EXPECT_GE(host.engine->GetInitialStockVolume(), 0) << "radius " << radius;
        EXPECT_GE(host.engine->GetExperimentalMethods().GetChunkVolume(1), 0) << "radius " << radius;
        EXPECT_NO_THROW(host.engine->SetMesh(rod, -1, {}, {})) << "radius " << radius;
    }
}

/// Whatever room there is beside it, also where no nail stands in that.
TEST(Stock, EndsWhereItWasMadeToEnd)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    // The rooms are smaller than, equal to and greater than the distance of 1 between nails, and
    // the start of 0.3 moves the sides off whole numbers.
    for (const auto model : {QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
        for (const float room : {0.0f, 0.3f, 0.8f, 1.0f, 2.5f, 7.0f})
            for (const float start : {0.0f, 0.3f})
            {
                SCOPED_TRACE(testing::Message() << "model " << model << ", room " << room << ", from " << start);
                const MillingHost::Point low{start, start, start};
                const MillingHost::Point high = low + MillingHost::Point{20, 10, 5};
                const MillingHost::Point margin{room, room, room};
                const MillingHost host({0, 0, 0}, {10, 10, 10}, 1, model);
                // The first two points are the body, the last two the space around it. With a room
                // of 0 they coincide, and nothing is left beside the sides.
                host.engine->SetStockCube(low, high, low - margin, high + margin);
                EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 1000, 0.1);
                const auto mesh = host.engine->GetMesh(nullptr, 0, false);
                EXPECT_NEAR(cadcam::GetVolume(*mesh), 1000, 2) << "corners between upright nails get blunt";
                // The ends have to be a thousand times more exact than the nails are dense, so
                // they can't come from rounding to the next nail.
                EXPECT_LT(Length(mesh->GetBoundingBox().GetMinimum() - low), 1e-3f);
                EXPECT_LT(Length(mesh->GetBoundingBox().GetMaximum() - high), 1e-3f);
            }
}

TEST(Stock, MayConsistOfMeshes)
{
    using Mesh = cadcam::qdTMesh<float>;
    const auto makeBox = [](const MillingHost::Point& low, const MillingHost::Point& high)
    { return misc::MakeAutoPointer<Mesh>(cadcam::MakeBox(low, high)); };
    const auto lower = makeBox({0, 0, 0}, {40, 40, 10});
    // It overlaps the lower box between z = 5 and 10. Only its part above z = 10 adds volume, so
    // the union has 40 * 40 * 10 + 20 * 20 * 10 = 20000, not the 22000 of both boxes added up.
    const auto upper = makeBox({10, 10, 5}, {30, 30, 20});
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, model);
        host.engine->SetMeshes({lower, upper}, -1, {0, 0, 0}, {0, 0, 0});
        EXPECT_NEAR(host.engine->GetCurrentStockVolume() / (40 * 40 * 10 + 20 * 20 * 10), 1, 0.03);

        // What the stock has to keep through the three failing calls that follow.
        const float volume = host.engine->GetCurrentStockVolume();
        EXPECT_EQ(GetError(
                      [&] {
                          // The first mesh is a good one, so the stock must not be replaced before
                          // the whole list has been looked at.
                          host.engine->SetMeshes({lower, nullptr}, -1, {}, {});
                      }),
            "Cannot process null-pointer mesh in SetMesh!");
        EXPECT_NE(GetError([&] { host.engine->SetMeshes({}, -1, {}, {}); }), "nothing thrown");
        // Comparisons with NaN are false, so a plain check of whether one bound is greater than
        // the other may not notice it.
        const float nan = std::numeric_limits<float>::quiet_NaN();
        EXPECT_NE(GetError(
                      [&] {
                          host.engine->SetMesh(makeBox({0, 0, 0}, {1, nan, 1}), -1, {}, {});
                      }),
            "nothing thrown");
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
    }
}

TEST(Stock, IsWhatAnyBodyInAMeshEncloses)
{
    cadcam::FloatMesh bodies = cadcam::MakeBox<float>({0, 0, 0}, {20, 20, 10});
    bodies.Merge(cadcam::MakeBox<float>({10, 10, 0}, {30, 30, 20})); // on the same ground, into the first one
    cadcam::FloatMesh doubled = bodies;
    // Swapping two corners turns a triangle over. These lie exactly on the top at z = 10 and
    // enclose nothing, but nails along Z meet a surface there more often than they should.
    for (const auto& [a, b, c] : {cadcam::Corners{4, 5, 7}, {4, 7, 6}}) // the top of the first one, upside down
        doubled.GetTriangles().push_back({.vertexIndices = {a, c, b}});
    // Every triangle is turned over, so the mesh as a whole has its normals inwards. The stock
    // must be the same nevertheless.
    cadcam::FloatMesh insideOut = bodies;
    for (auto& triangle : insideOut.GetTriangles())
        std::swap(triangle.vertexIndices[0], triangle.vertexIndices[1]);
    for (const cadcam::FloatMesh& mesh : {bodies, doubled, insideOut})
    {
        MillingHost host({0, 0, 0}, {10, 10, 10}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetMesh(misc::MakeAutoPointer<cadcam::FloatMesh>(mesh), -1, {}, {});
        // The boxes have 4000 and 8000 and share 1000 between them, which counts once: 11000 for
        // all three meshes.
        EXPECT_NEAR(host.engine->GetCurrentStockVolume() / (20 * 20 * 10 + 20 * 20 * 20 - 10 * 10 * 10), 1, 0.03);
    }
}

TEST(Stock, StaysWhatItsMeshWas)
{
    // A corner cut off a cube, with three edges of 20 along the axes.
    const auto mesh = misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeMesh<float>(
        {{0, 0, 0}, {20, 0, 0}, {0, 20, 0}, {0, 0, 20}}, {{0, 2, 1}, {0, 3, 2}, {0, 1, 3}, {1, 2, 3}}));
    MillingHost host({0, 0, 0}, {10, 10, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetMesh(mesh, -1, {}, {});
    const float volume = host.engine->GetCurrentStockVolume();
    // The caller still shares this mesh and may change it, as he may change the one that the
    // engine hands out. Were either of them what the engine works with, ResimulateStock would find
    // an empty mesh.
    mesh->Clear();
    host.engine->GetOriginalStockMesh(nullptr)->Clear();
    host.engine->ResimulateStock();
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
}

TEST(Stock, RefusesAMeshWithNothingInIt)
{
    // An upright rectangle of two triangles, which has an area but encloses no volume.
    const auto wall = misc::MakeAutoPointer<cadcam::FloatMesh>(
        cadcam::MakeMesh<float>({{0, 0, 0}, {20, 20, 0}, {20, 20, 10}, {0, 0, 10}}, {{0, 1, 2}, {0, 2, 3}}));
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {10, 10, 10}, 0.5f, model);
        EXPECT_EQ(GetError([&] { host.engine->SetMesh(wall, -1, {}, {}); }),
            "Stock cannot be imported properly! Please check, if the stock-mesh is closed and represents a valid "
            "volume.");
        EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 1000, 100) << "as before";
    }
}

/// Without one of its sides and with a second top above the first. Only when the mesh gets closed does it matter that
/// the sides touch each other.
TEST(Stock, RepairsItsNailsAsASettingWants)
{
    std::vector<MillingHost::Point> points;
    std::vector<cadcam::Corners> triangles;
    // Takes triangles from first up to but not including end, each with three corners of its own.
    // Each is enlarged a little more than the one before, at most by 9e-6 or about 0.0003 at 30,
    // so neighbours nearly touch but share no points.
    const auto add = [&](const cadcam::FloatMesh& box, std::size_t first, std::size_t end)
    {
        for (std::size_t i = first; i < end; ++i)
        {
            const auto corner = static_cast<std::uint32_t>(points.size());
            for (int k = 0; k < 3; ++k)
                points.push_back(box.GetTriangleVertex(i, k) * (1 + 1e-6f * static_cast<float>(i)));
            triangles.push_back({corner, corner + 1, corner + 2});
        }
    };
    // The first ten of the twelve triangles of a box, so one side is missing. Triangles 2 and 3 of
    // the second box are its top, which hangs at z = 22 above the first one at z = 20.
    add(cadcam::MakeBox<float>({10, 10, 10}, {30, 30, 20}), 0, 10);
    add(cadcam::MakeBox<float>({10, 10, 10}, {30, 30, 22}), 2, 4);
    const auto mesh = misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeMesh(points, triangles));

    MillingHost host({0, 0, 0}, {10, 10, 10}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
    constexpr float kWhole = 20 * 20 * 10;
    // The stock's volume is the mean of what nails along X, Y and Z find, hence the division by 3.
    // Along Z a nail meets faces at 10, 20 and 22: mode 0 keeps only the 2 between the last ones,
    // modes 1 and 2 keep the lower 10, and mode 3 keeps all 12. Along X, where the side is
    // missing, modes 0 and 3 find nothing. So mode 0 gives (0 + 4000 + 800) / 3 = 1600.
    const std::pair<const char*, float> cases[] = {// along X, Y and Z
        {"0", 0 + kWhole + kWhole / 5}, {"1", 3 * kWhole}, {"2", 3 * kWhole}, {"3", 0 + kWhole + kWhole * 1.2f}};
    for (const auto& [mode, volumes] : cases)
    {
        const Switched repair(*host.engine, "ElementListRepairMode", mode);
        host.engine->SetMesh(mesh, -1, {}, {});
        EXPECT_NEAR(host.engine->GetCurrentStockVolume() / (volumes / 3), 1, 0.03) << mode;
    }
}

TEST(Stock, GetsTheSidesThatItsMeshLacksWhenASettingWantsThem)
{
    const auto mesh = misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeBox<float>({0, 0, 0}, {20, 15, 10}));
    mesh->GetTriangles().resize(4); // bottom and top
    MillingHost host({0, 0, 0}, {10, 10, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    const Switched repair(*host.engine, "TryMeshRepair");
    host.engine->SetMesh(mesh, 0, {}, {});
    // Measured through the caller's own pointer: with this setting SetMesh adds the missing sides
    // to the mesh that it was given.
    EXPECT_NEAR(cadcam::GetVolume(*mesh), 20 * 15 * 10, 1e-2);
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 20 * 15 * 10, 30);
}

TEST(Stock, HasNoSlitsWherePatchesOfItsMeshMeetWhenASettingWantsThat)
{
    MillingHost host({0, 0, 0}, {10, 10, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    const Switched repair(*host.engine, "TryMeshRepair");
    // Both gaps are narrower than the distance of 0.5 between nails.
    for (const float gap : {0.1f, 0.4f})
    {
        // The roof consists of two patches with a slit from 10 to x. The extra point at y = 6
        // divides the edge of the right one, so the edges along the slit don't match point by
        // point. There are no sides at all, only roof and floor.
        const float x = 10 + gap;
        const std::vector<cadcam::FloatPoint> points{{0, 0, 10}, {10, 0, 10}, {10, 15, 10}, {0, 15, 10}, {x, 0, 10},
            {20, 0, 10}, {20, 15, 10}, {x, 15, 10}, {x, 6, 10}, {0, 0, 0}, {20, 0, 0}, {20, 15, 0}, {0, 15, 0}};
        const std::vector<cadcam::Corners> roofAndFloor{
            {0, 1, 2}, {0, 2, 3}, {4, 5, 8}, {5, 6, 8}, {6, 7, 8}, {9, 11, 10}, {9, 12, 11}};
        host.engine->SetMesh(
            misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeMesh(points, roofAndFloor)), -1, {}, {});
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        // One piece with an Euler number of 2 is a closed surface without a tunnel. A slit that
        // went through would change one of these numbers.
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), (cadcam::Topology{.pieces = 1, .eulerNumber = 2})) << gap;
        EXPECT_NEAR(cadcam::GetVolume(*mesh), 20 * 15 * 10, 30) << gap;
    }
}

/// Where a straight line from the axis of a stock of meshes meets its surface: how far the normal is from that line.
float GetLargestNormalError(qdKinetraVerifier& engine, float radius)
{
    float largest = 0;
    for (int degrees = 0; degrees < 360; degrees += 5)
    {
        const float angle = static_cast<float>(degrees) * std::numbers::pi_v<float> / 180;
        // Half way up, far from both ends, so that the round wall is the nearest surface.
        const MillingHost::Point place{radius * std::cos(angle), radius * std::sin(angle), 10.1f};
        MillingHost::Point point;
        MillingHost::Point normal;
        // Two unit vectors differ by 2 at most, so 10 can't be mistaken for a measured error and
        // fails the test.
        if (!engine.SelectSurfaceInfo3d(place, &point, &normal, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                nullptr, nullptr, nullptr, 1))
            return 10;
        // For small angles the distance between two unit vectors is nearly the angle in radians.
        largest = std::max(largest, Length(normal - cadcam::Normalized(MillingHost::Point{point.x, point.y, 0})));
    }
    return largest;
}

TEST(Stock, OfAMeshCanLookRoundAndKeepsItsShape)
{
    constexpr float kRadius = 8;
    // The order matters: rows with an error of 0 are compared with the row before them, so each
    // has to follow one with the same number of sides. With 24 sides half the angle is 7.5 degrees
    // or 0.13, with 8 sides 22.5 degrees or 0.39.
    const struct
    {
        std::uint32_t sides;
        bool isSmoothed;
        bool hasNormals;
        float error; ///< without smoothing half the angle between two sides
    } cases[] = {{24, false, false, 0.13f}, {24, true, false, 0}, {24, false, true, 0}, {8, false, false, 0.39f},
        {8, true, false, 0}};
    MillingHost host({0, 0, 0}, {10, 10, 10}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
    std::size_t triangleCount = 0;
    for (const auto& [sides, isSmoothed, hasNormals, error] : cases)
    {
        SCOPED_TRACE(testing::Message() << sides << ' ' << isSmoothed << ' ' << hasNormals);
        const auto mesh = misc::MakeAutoPointer<cadcam::FloatMesh>(MillingHost::kMetric);
        mesh->Assign(cadcam::MakeCylinder(kRadius, 0, 20, sides));
        if (hasNormals)
        {
            // One normal for each point, in the same order, so the vertex indices can serve as
            // normal indices below. Only triangles of the wall get them, the flat ends keep their
            // own normal.
            for (const MillingHost::Point& point : mesh->GetPoints())
                mesh->GetNormals().push_back(cadcam::Normalized(MillingHost::Point{point.x, point.y, 0}));
            for (auto& triangle : mesh->GetTriangles())
                if (triangle.normal.z == 0)
                    std::ranges::copy(triangle.vertexIndices, triangle.normalIndices.begin());
        }
        host.engine->SetMeshImportSmoothNormals(isSmoothed);
        host.engine->SetMesh(mesh, 0, {-10, -10, -2}, {10, 10, 22});
        EXPECT_NEAR(GetLargestNormalError(*host.engine, kRadius), error, 0.03f);

        const std::size_t count = host.engine->GetMesh(nullptr, 0, false)->GetTrianglesCount();
        // Normals may change how the stock looks but not its triangles. Flat rows have an error
        // above 0 and only start a new count.
        EXPECT_TRUE(error > 0 || count == triangleCount);
        triangleCount = count;
    }
}
} // namespace
