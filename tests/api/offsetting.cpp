/*
 * Tests mesh offsetting by building small closed solids, having them grown or shrunk, and
 * measuring the result. The helpers for prisms, stars and turned bodies list points in a fixed
 * order and join them by index into outward-facing triangles. Offsetter passes a target and its
 * settings to the engine, then asks the same object how far a new surface lies from that target,
 * so offsetting has to come before measuring. Topology, volume, bounding box and self-cuts back up
 * the distance check, which a mesh without triangles would pass. Further tests cover refused
 * input, aborting and the amount of work.
 */
#include "api/qdVerifier.h"
#include "foundation/log/LogHistory.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"

#include <atomic>
#include <numbers>

/// Meshes at a distance from others.
namespace
{
using Mesh = cadcam::qdTMesh<float>;
using MeshPointer = misc::qdAutoPointer<Mesh>;
using Point = cadcam::qdTPoint3d<float>;
using cadcam::Topology;

constexpr double kPi = std::numbers::pi;

// Ties the offsetter to FreeMeshOffsetter, so it is freed even when an exception or a failed
// ASSERT ends a test early. A const Offsetter still changes: operator-> gives a mutable pointer,
// and settings stay from one call of Offset to the next.
class Offsetter
{
public:
    Offsetter() : m_offsetter(CreateMeshOffsetter(), FreeMeshOffsetter) {}
    qdMeshOffsetterExtInf<float>* operator->() const { return m_offsetter.get(); }

    // The sign of the tolerance chooses the mode. A tolerance of 0 switches to the mode without
    // one and leaves the value of an earlier call in place, because CalculateOffset refuses a zero
    // tolerance in the other mode.
    MeshPointer Offset(const MeshPointer& mesh, float offset, float precision, float tolerance = 0) const
    {
        m_offsetter->SetTargetMesh(mesh);
        m_offsetter->SetOffset(offset);
        m_offsetter->SetPrecision(precision);
        m_offsetter->SetOffsetMode(tolerance > 0);
        if (tolerance > 0)
            m_offsetter->SetTolerance(tolerance);
        return m_offsetter->CalculateOffset();
    }

    /// How far the middles of triangles and sides stray.
    float FindWorstError(const Mesh& mesh, float offset) const
    {
        // An empty mesh gives 0, the best possible result, so callers need another check that
        // something was made at all.
        float worst = 0;
        for (std::size_t t = 0; t < mesh.GetTrianglesCount(); ++t)
        {
            const Point a = mesh.GetTriangleVertex(t, 0);
            const Point b = mesh.GetTriangleVertex(t, 1);
            const Point c = mesh.GetTriangleVertex(t, 2);
            // Corners alone would hide the error of flat triangles on a rounding. Two corners 0.5
            // apart on a radius of 2 leave the middle of their side about 0.5 * 0.5 / (8 * 2) =
            // 0.016 inside the arc.
            for (const Point& place : {a, (a + b) / 2, (b + c) / 2, (c + a) / 2, (a + b + c) / 3})
            {
                Point closest;
                Point way;
                // This measures against the target of the last call of Offset, so the mesh has to
                // come from that call. Without a target it throws.
                const float distance = m_offsetter->GetClosestPointOnTarget(place, {}, closest, way);
                // Only the size of the offset counts: 2 and -2 both expect a distance of 2. A
                // point on the wrong side of the target is therefore not noticed here, but by the
                // volume or the bounding box.
                worst = std::max(worst, std::abs(distance - std::abs(offset)));
            }
        }
        return worst;
    }

private:
    std::unique_ptr<qdMeshOffsetterExtInf<float>, decltype(&FreeMeshOffsetter)> m_offsetter;
};

/// A prism over a counter-clockwise outline whose first corner sees all others.
MeshPointer MakePrism(const std::vector<Point>& outline, float height)
{
    // Corner i of the outline becomes point 2 * i at the bottom and 2 * i + 1 above it. The index
    // arithmetic below depends on this order.
    Mesh::Points points;
    Mesh::Triangles triangles;
    const auto count = static_cast<std::uint32_t>(outline.size());
    for (const Point& corner : outline)
        points.insert(points.end(), {corner, corner + Point{0, 0, height}});
    const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        triangles.push_back({.vertexIndices = {a, b, c}});
    };
    for (std::uint32_t i = 0; i < count; ++i)
    {
        const std::uint32_t next = (i + 1) % count;
        add(2 * i, 2 * next, 2 * next + 1);
        add(2 * i, 2 * next + 1, 2 * i + 1);
        // Both caps are fans around corner 0. The first and the last side touch that corner and
        // would give triangles without area, so they are left out. With 4 corners i = 1 and i = 2
        // remain, and a box gets 8 + 4 = 12 triangles.
        if (i > 0 && next > 0)
        {
            // The bottom runs against the outline and the top along it, so that both face
            // outwards.
            add(0, 2 * next, 2 * i);
            add(1, 2 * i + 1, 2 * next + 1);
        }
    }
    return misc::MakeAutoPointer<Mesh>(points, triangles, measures::qdMeasurable::Units::Metric);
}

MeshPointer MakeBox(const Point& size)
{
    return MakePrism({{0, 0, 0}, {size.x, 0, 0}, {size.x, size.y, 0}, {0, size.y, 0}}, size.z);
}

TEST(MeshOffsetter, GrowsAndShrinksABox)
{
    const MeshPointer box = MakeBox({20, 14, 10});
    // One closed surface without handles has points - sides + triangles = 2. For the box itself
    // that is 8 - 18 + 12.
    const Topology closed{.pieces = 1, .eulerNumber = 2};
    // Growing by 2 adds a slab on each face, a quarter of a cylinder along each edge and an eighth
    // of a ball at each corner: 2800 + 2480 + 552.9 + 33.5 = 5866.4. Shrinking keeps the edges
    // sharp and takes 2 from both ends of each side, which leaves 960.
    const double grown =
        20 * 14 * 10 + 2 * (20 * 14 + 14 * 10 + 20 * 10) * 2 + kPi * 4 * (20 + 14 + 10) + 4 / 3.0 * kPi * 8;
    const double shrunk = 16 * 10 * 6;
    // A tolerance of 0 tests the other mode, where the limits are wider: 1 % of the volume and a
    // distance of 0.1, instead of 0.5 % and the tolerance itself.
    for (const float tolerance : {0.0f, 0.02f})
        for (const auto& [offset, volume] : {std::pair(2.0f, grown), std::pair(-2.0f, shrunk)})
        {
            SCOPED_TRACE(std::to_string(offset) + " tolerance " + std::to_string(tolerance));
            const Offsetter offsetter;
            const MeshPointer mesh = offsetter.Offset(box, offset, 0.5f, tolerance);
            EXPECT_EQ(cadcam::GetTopology(cadcam::GetCorners(*mesh)), closed);
            EXPECT_NEAR(cadcam::GetVolume(*mesh) / volume, 1, tolerance > 0 ? 0.005 : 0.01);
            EXPECT_LE(offsetter.FindWorstError(*mesh, offset), tolerance > 0 ? tolerance * 1.01f : 0.1f);
        }
}

TEST(MeshOffsetter, LeavesABoxNextToTheAxisAsItIs)
{
    // The offset is five times as long as the box. A side from 0 to 1 has to end up from -5 to 6.
    const auto box = Offsetter().Offset(MakeBox({1, 1, 1}), 5, 0.5f)->GetBoundingBox(); // also of its points
    EXPECT_LT(Length(box.GetMinimum() - Point{-5, -5, -5}), 0.1f);
    EXPECT_LT(Length(box.GetMaximum() - Point{6, 6, 6}), 0.1f);
}

TEST(MeshOffsetter, KeepsTheToleranceInConcaveCorners)
{
    // The concave corner has to come first, since MakePrism starts its fans there. A fan from {0,
    // 20, 0} would leave the outline on its way to {20, 0, 0}, which passes {10, 10, 0}.
    const MeshPointer corner =
        MakePrism({{8, 8, 0}, {0, 20, 0}, {0, 0, 0}, {20, 0, 0}, {20, 8, 0}}, 9); // a slanted wall and a straight one
    const Offsetter offsetter;
    // Growing rounds the convex edges and leaves a sharp crease in the concave one. Shrinking does
    // the opposite, so both signs are needed to see each kind of edge both ways.
    for (const float offset : {1.7f, -1.7f})
    {
        const MeshPointer mesh = offsetter.Offset(corner, offset, 0.4f, 0.01f);
        EXPECT_EQ(cadcam::GetTopology(cadcam::GetCorners(*mesh)), (Topology{.pieces = 1, .eulerNumber = 2}));
        EXPECT_LE(offsetter.FindWorstError(*mesh, offset), 0.0101f);
    }
}

/// A star that is twisted about Z.
MeshPointer MakeStar(
    float height, std::uint32_t tips = 5, double innerRadius = 6, double twist = 1, std::uint32_t levels = 12)
{
    // Tips at radius 10 take turns with notches at innerRadius. Five tips give 10 corners, each 36
    // degrees after the last.
    const std::uint32_t corners = 2 * tips;
    Mesh::Points points;
    Mesh::Triangles triangles;
    const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        triangles.push_back({.vertexIndices = {a, b, c}});
    };
    for (std::uint32_t level = 0; level <= levels; ++level)
        for (std::uint32_t i = 0; i < corners; ++i)
        {
            // The order of the factors matters: level / levels alone would be a division of
            // integers and give 0 below the top. With the defaults level 3 is turned by 1.0 * 3 /
            // 12 = 0.25 radians.
            const double angle = kPi * i / tips + twist * level / levels;
            const double radius = i % 2 == 0 ? 10 : innerRadius;
            points.push_back(Point(cadcam::qdTPoint3d<double>{
                radius * std::cos(angle), radius * std::sin(angle), static_cast<double>(height) * level / levels}));
        }
    // Taken before the two middles are added, so top is the index of the upper one and top + 1
    // that of the lower. The defaults give 13 levels of 10 corners and top = 130.
    const auto top = static_cast<std::uint32_t>(points.size());
    points.insert(points.end(), {{0, 0, height}, {0, 0, 0}});
    for (std::uint32_t i = 0; i < corners; ++i)
    {
        const std::uint32_t next = (i + 1) % corners;
        // Here first is the index of corner 0 of a level. The loop ends one level early because
        // each band also uses the points of the level above it.
        for (std::uint32_t first = 0; first < levels * corners; first += corners)
        {
            add(first + i, first + next, first + next + corners);
            add(first + i, first + next + corners, first + i + corners);
        }
        add(top, levels * corners + i, levels * corners + next);
        add(top + 1, next, i);
    }
    return misc::MakeAutoPointer<Mesh>(points, triangles, measures::qdMeasurable::Units::Metric);
}

TEST(MeshOffsetter, RefinesAlongTwistedEdges)
{
    constexpr float kTolerance = 0.01f;
    const Offsetter offsetter;
    // The star is 3 high, so its layers are 1 or 0.075 high. The latter is well below the
    // precision of 0.3.
    for (const std::uint32_t levels : {3, 40}) // CAD systems make triangles far smaller than it takes
        for (const float offset : {0.5f, -0.5f})
        {
            const MeshPointer mesh = offsetter.Offset(MakeStar(3, 5, 6, 0.25, levels), offset, 0.3f, kTolerance);
            EXPECT_EQ(cadcam::GetTopology(cadcam::GetCorners(*mesh)), (Topology{.pieces = 1, .eulerNumber = 2}));
            EXPECT_LE(offsetter.FindWorstError(*mesh, offset), kTolerance * 1.01f);
        }
}

TEST(MeshOffsetter, TellsHowFarTrianglesStrayInside)
{
    const MillingHost host({0, 0, 0}, {1, 1, 1}, 1);
    const Switched messages(*host.engine, "ShowDebugMessages");
    const Verifier::LogHistory& log = Verifier::LogHistory::GetInstance();
    // The log is shared by the whole process. Starting at its present length keeps lines of
    // earlier tests from being taken for this one's.
    const std::size_t first = log.GetCount();
    const Offsetter offsetter;
    const MeshPointer mesh = offsetter.Offset(MakeStar(12, 7, 3, 0), 0.5f, 0.4f, 0.01f);

    float told = 0.01f; // without a line it keeps the tolerance
    const std::string words = "The offset mesh strays by ";
    // If several lines match, the last one counts. The number has to follow the words directly, as
    // stof stops at the first character that doesn't belong to it.
    for (std::size_t i = first; i < log.GetCount(); ++i)
        if (const std::string line = log.GetLine(i); line.find(words) != line.npos)
            told = std::stof(line.substr(line.find(words) + words.size()));
    for (std::size_t t = 0; t < mesh->GetTrianglesCount(); ++t)
        for (int corner = 0; corner < 3; ++corner)
        {
            // Weights of 1/2, 1/4 and 1/4 give the point halfway between a corner and the middle
            // of the opposite side. These three places lie inside the triangle, where
            // FindWorstError looks only at the centre.
            const Point place = mesh->GetTriangleVertex(t, corner) / 2 +
                                mesh->GetTriangleVertex(t, (corner + 1) % 3) / 4 +
                                mesh->GetTriangleVertex(t, (corner + 2) % 3) / 4;
            Point closest;
            Point way;
            EXPECT_NEAR(offsetter->GetClosestPointOnTarget(place, {}, closest, way), 0.5, told * 1.01);
        }
}

TEST(MeshOffsetter, KeepsTheToleranceInVerySharpTips)
{
    constexpr float kTolerance = 0.01f;
    const Offsetter offsetter;
    const MeshPointer mesh = offsetter.Offset(MakeStar(3, 7, 3, 0.5), -0.5f, 0.4f, kTolerance);
    EXPECT_EQ(cadcam::GetTopology(cadcam::GetCorners(*mesh)), (Topology{.pieces = 1, .eulerNumber = 2}));
    EXPECT_LE(offsetter.FindWorstError(*mesh, -0.5f), kTolerance * 1.01f);

    const MeshPointer wedge = MakePrism({{0, 0, 0}, {20, -1, 0}, {20, 1, 0}}, 8);
    const auto box = offsetter.Offset(wedge, -0.5f, 0.4f, kTolerance)->GetBoundingBox();
    // The tip is at the origin and has walls that rise by 1 over 20, so the sine of its half angle
    // is 1 / sqrt(401). Walls moved inwards by 0.5 meet at 0.5 * sqrt(401) = 10.01, which cuts the
    // wedge to about half its length.
    EXPECT_NEAR(box.GetMinimum().x, 0.5 * std::sqrt(401.0), kTolerance);
    EXPECT_NEAR(box.GetMaximum().x, 19.5, kTolerance);
}

TEST(MeshOffsetter, LeavesNothingOfWhatIsNoThickerThanTheOffset)
{
    const Offsetter offsetter;
    // The box is 2 thick, so its top and bottom meet in the middle at an offset of -1. The answer
    // is a mesh without triangles, not a null pointer.
    const MeshPointer nothing = offsetter.Offset(MakeBox({10, 10, 2}), -1, 0.3f, 0.05f);
    ASSERT_FALSE(nothing.IsNull());
    EXPECT_EQ(nothing->GetTrianglesCount(), 0u);

    constexpr std::uint32_t kSides = 24;
    constexpr double kMiddle = 8;
    constexpr double kRadius = 2;
    Mesh::Points points;
    Mesh::Triangles triangles;
    // Wraps in both directions, so the last row and column join the first ones: getIndex(24, 23)
    // is 23. Without this the ring would stay open.
    const auto getIndex = [](std::uint32_t i, std::uint32_t j) { return i % kSides * kSides + j % kSides; };
    for (std::uint32_t i = 0; i < kSides; ++i)
        for (std::uint32_t j = 0; j < kSides; ++j)
        {
            const double around = 2 * kPi * i / kSides;
            const double across = 2 * kPi * j / kSides;
            const double distance = kMiddle + kRadius * std::cos(across);
            points.push_back(Point(cadcam::qdTPoint3d<double>{
                distance * std::cos(around), distance * std::sin(around), kRadius * std::sin(across)}));
            triangles.push_back({.vertexIndices = {getIndex(i, j), getIndex(i + 1, j), getIndex(i + 1, j + 1)}});
            triangles.push_back({.vertexIndices = {getIndex(i, j), getIndex(i + 1, j + 1), getIndex(i, j + 1)}});
        }
    const auto ring = misc::MakeAutoPointer<Mesh>(points, triangles, measures::qdMeasurable::Units::Metric);
    const MeshPointer rest = offsetter.Offset(ring, -2, 0.5f, 0.05f);
    // Crumbs may remain where the ring vanishes, but only close to its middle circle. The outer
    // hypot is the distance from that circle. An empty mesh passes too.
    for (const Point& point : rest->GetPoints())
        EXPECT_LT(std::hypot(std::hypot(point.x, point.y) - kMiddle, point.z), 0.2)
            << "not near the middle of the ring";
}

std::size_t CountCuts(const Mesh& mesh)
{
    return Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(mesh)).size();
}

TEST(MeshOffsetter, DoesntCutItselfInSharpTips)
{
    const MeshPointer boxes = MakeBox({10, 10, 10});
    boxes->Merge(*MakeBox({10, 10, 10}));
    // First CountCuts itself is tested. Boxes moved by {5, 4, 3} run through each other, while
    // those moved by {10, 0, 0} only share a face, which must not count as a cut.
    for (const auto& [shift, isCut] : {std::pair(Point{5, 4, 3}, true), std::pair(Point{10, 0, 0}, false)})
    {
        // Each case moves a fresh copy, or the shifts would add up. The second half of the points
        // belongs to the merged box.
        Mesh moved = *boxes;
        for (std::size_t i = moved.GetPoints().size() / 2; i < moved.GetPoints().size(); ++i)
            moved.GetPoints()[i] += shift;
        EXPECT_EQ(CountCuts(moved) > 0, isCut);
    }

    const auto pyramid =
        misc::MakeAutoPointer<Mesh>(cadcam::MakeMesh<float>({{3, 0, 0}, {0, 3, 0}, {-3, 0, 0}, {0, -3, 0}, {0, 0, 30}},
            {{0, 2, 1}, {0, 3, 2}, {0, 1, 4}, {1, 2, 4}, {2, 3, 4}, {3, 0, 4}}));
    EXPECT_EQ(CountCuts(*Offsetter().Offset(pyramid, -0.5f, 0.4f, 0.01f)), 0);
    EXPECT_EQ(CountCuts(*Offsetter().Offset(MakeStar(3, 7, 3, 0.5), -0.5f, 0.4f, 0.102f)), 0);
    EXPECT_EQ(CountCuts(*Offsetter().Offset(MakeStar(3, 6, 3.97, 0.81, 6), -0.48f, 0.4f, 0.01f)), 0);
    EXPECT_EQ(CountCuts(*Offsetter().Offset(MakeStar(3, 5, 3.066, 0.715, 9), -0.352f, 0.4f, 0.02f)), 0);
}

TEST(MeshOffsetter, KeepsLayersThinnerThanThePrecisionWhole)
{
    const MeshPointer star = MakeStar(12);
    const double volume = cadcam::GetVolume(*star);
    // The volume divided by the height of 12 is the area of one cap. The wall has 10 sides, each
    // sqrt(100 + 36 - 120 * cos(36 degrees)) = 6.24 long.
    const double area = 2 * volume / 12 + 12 * 10 * 6.24; // a side of the outline is 6.24 long
    for (const float offset : {0.2f, 0.02f, -0.02f, -0.2f})
    {
        const MeshPointer mesh = Offsetter().Offset(star, offset, 0.8f);
        // For a thin layer the volume changes by about offset * area. Roundings and corners add
        // terms of higher order, which the 1.5 % have to cover at 0.2.
        EXPECT_NEAR(cadcam::GetVolume(*mesh) / (volume + offset * area), 1, 0.015) << offset;
    }
}

TEST(MeshOffsetter, KeepsAllPiecesOfATarget)
{
    MeshPointer pieces = MakeBox({10, 10, 10});
    MeshPointer second = MakeBox({4, 4, 4});
    for (Point& point : second->GetPoints())
        point += Point{20, 0, 0};
    pieces->Merge(*second);
    // The gap between the boxes is 10 wide and still 8 after growing by 1, so they stay apart.
    // Each piece adds 2 to the Euler number.
    EXPECT_EQ(cadcam::GetTopology(cadcam::GetCorners(*Offsetter().Offset(pieces, 1, 0.4f))),
        (Topology{.pieces = 2, .eulerNumber = 4}));
    // Both boxes lose 1 at each end of their sides, which leaves 512 + 8 = 520. Losing the small
    // one would be an error of 8, more than the 5 allowed.
    EXPECT_NEAR(cadcam::GetVolume(*Offsetter().Offset(pieces, -1, 0.25f)), 8 * 8 * 8 + 2 * 2 * 2, 5);
    EXPECT_EQ(Offsetter().Offset(pieces, -6, 0.5f)->GetTrianglesCount(), 0); // nothing is that deep
}

TEST(MeshOffsetter, RefusesWhatItCantOffset)
{
    const Offsetter offsetter;
    // These calls have to come before the first target is set, because they test an offsetter
    // without one.
    EXPECT_EQ(GetError([&] { offsetter->CalculateOffset(); }), "Accessing QD_NULL pointer");
    EXPECT_EQ(GetError([&] { offsetter->SetTargetMesh({}); }), "Accessing QD_NULL pointer");
    Point closest;
    EXPECT_EQ(
        GetError([&] { offsetter->GetClosestPointOnTarget({}, {}, closest, closest); }), "Accessing QD_NULL pointer");
    EXPECT_EQ(offsetter->CalculatePrecision(1000, 1), 0);

    const MeshPointer box = MakeBox({1, 2, 3});
    // The damage goes into a copy, since the box itself is still offset further down.
    const auto damaged = misc::MakeAutoPointer<Mesh>(*box);
    damaged->GetPoints()[3].x = std::numeric_limits<float>::quiet_NaN();
    EXPECT_THROW(offsetter->SetTargetMesh(damaged), misc::qdException);
    EXPECT_EQ(GetError([&] { offsetter.Offset(box, 1, 0); }), "Precision may not be zero or negative");
    EXPECT_EQ(GetError([&] { offsetter.Offset(misc::MakeAutoPointer<Mesh>(box->GetUnits()), 1, 1); }),
        "Can't offset empty mesh");
    // With an offset of 0 the precision of 0 is accepted, though it was refused above for an
    // offset of 1. The volume has to be exactly 1 * 2 * 3. This call also replaces the empty
    // target from before.
    EXPECT_EQ(cadcam::GetVolume(*offsetter.Offset(box, 0, 0)), 6);
    // Offset never passes on a tolerance of 0, so the setters are called directly to reach this
    // error.
    offsetter->SetTolerance(0);
    offsetter->SetOffsetMode(1);
    offsetter->SetOffset(1);
    offsetter->SetPrecision(0.5f);
    EXPECT_EQ(GetError([&] { offsetter->CalculateOffset(); }), "Tolerance may not be zero or negative");
    FreeMeshOffsetter(nullptr);
}

TEST(MeshOffsetter, EndsWhenTheHostWantsIt)
{
    class Stop : public qdKinetraVerifierProgressHandler
    {
    public:
        // Counts each question and says yes once there were more than patience. A patience of 0
        // aborts at the first question. The counter is atomic so that questions from several
        // threads are not lost.
        bool IsAborted() override { return ++questions > patience; }
        void SetCount(std::int32_t) override {}
        void SetPosition(std::int32_t) override {}
        void SetOperationKind(std::int32_t) override {}

        std::atomic<int> questions = 0;
        int patience = std::numeric_limits<int>::max();
    };
    const auto offset = [](Stop& stop)
    {
        const Offsetter offsetter;
        offsetter->SetProgressHandler(&stop);
        offsetter.Offset(MakeBox({20, 20, 20}), 2, 0.4f, 0.01f);
    };
    // The first run is never aborted and only counts the questions. The others stop after a share
    // of them: if there were 1000, a share of 0.9 would abort at question 901.
    Stop patient;
    offset(patient);
    for (const double share : {0.0, 0.3, 0.6, 0.9}) // in the stock, in its surface, in the refinement
    {
        Stop stop;
        stop.patience = static_cast<int>(share * patient.questions);
        EXPECT_THROW(offset(stop), misc::qdException) << share;
    }
}

/// Turned from the radii and heights of an outline that begins and ends on the axis.
MeshPointer MakeTurned(const std::vector<std::pair<double, double>>& outline, std::uint32_t sides)
{
    // Only the heights of the first and the last entry are used. They become single points on the
    // axis, so their radii have no effect.
    Mesh::Points points{{0, 0, static_cast<float>(outline.front().second)}};
    Mesh::Triangles triangles;
    const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        triangles.push_back({.vertexIndices = {a, b, c}});
    };
    for (std::size_t ring = 1; ring + 1 < outline.size(); ++ring)
        for (std::uint32_t side = 0; side < sides; ++side)
        {
            const auto [radius, height] = outline[ring];
            const double angle = 2 * kPi * side / sides;
            points.push_back(
                Point(cadcam::qdTPoint3d<double>{radius * std::cos(angle), radius * std::sin(angle), height}));
        }
    const auto top = static_cast<std::uint32_t>(points.size());
    points.push_back({0, 0, static_cast<float>(outline.back().second)});
    for (std::uint32_t side = 0; side < sides; ++side)
    {
        const std::uint32_t next = (side + 1) % sides;
        add(0, 1 + next, 1 + side);
        add(top, top - sides + side, top - sides + next);
        // Here ring is the index of the first point of a ring, and the last ring has none above
        // it. An outline of 8 entries with 24 sides has 6 rings and top = 145, so ring takes the
        // values 1, 25, 49, 73 and 97.
        for (std::uint32_t ring = 1; ring + sides < top; ring += sides)
        {
            add(ring + side, ring + next, ring + sides + next);
            add(ring + side, ring + sides + next, ring + sides + side);
        }
    }
    return misc::MakeAutoPointer<Mesh>(points, triangles, measures::qdMeasurable::Units::Metric);
}

TEST(MeshOffsetter, TakesNoLongerWhereGroovesNearlyClose)
{
    class StockCounter : public qdKinetraVerifierProgressHandler
    {
    public:
        bool IsAborted() override { return false; }
        void SetCount(std::int32_t) override {}
        void SetPosition(std::int32_t) override {}
        void SetOperationKind(std::int32_t kind) override { boards += kind == OffsetMesh; }

        std::atomic<int> boards = 0; ///< three for each stock
    };
    const MeshPointer grooved =
        MakeTurned({{0, 0}, {20, 0}, {20, 5}, {10, 5}, {10, 15}, {20, 15}, {20, 20}, {0, 20}}, 24);
    // The groove is 10 wide, from height 5 to 15. Its walls come within 0.1 of each other at 4.95,
    // touch at 5 and overlap at 5.05.
    for (const float offset : {4.95f, 5.0f, 5.05f})
    {
        SCOPED_TRACE(offset);
        StockCounter counter;
        const Offsetter offsetter;
        offsetter->SetProgressHandler(&counter);
        const MeshPointer mesh = offsetter.Offset(grooved, offset, 0.5f, 0.02f);
        // At three for each stock, 6 allows two stocks, however narrow the gap gets.
        EXPECT_LE(counter.boards, 6);
        EXPECT_EQ(CountCuts(*mesh), 0);
        EXPECT_EQ(cadcam::GetTopology(cadcam::GetCorners(*mesh)), (Topology{.pieces = 1, .eulerNumber = 2}));
        EXPECT_LE(offsetter.FindWorstError(*mesh, offset), 0.0202f);
    }
}

TEST(MeshOffsetter, FindsAPrecisionForTheTolerance)
{
    const Offsetter offsetter;
    offsetter->SetTargetMesh(MakeBox({10, 20, 30}));
    offsetter->SetOffset(-5); // a box of 20 x 30 x 40
    // The result is a hundredth of the second argument here and in the next line. Once the
    // tolerance is 0, the same call as this one gives 1.
    EXPECT_FLOAT_EQ(offsetter->CalculatePrecision(2600, 1), 0.01f);
    EXPECT_FLOAT_EQ(offsetter->CalculatePrecision(2600, 50), 0.5f);
    offsetter->SetTolerance(0);
    EXPECT_FLOAT_EQ(offsetter->CalculatePrecision(2600, 1), 1);
}
} // namespace
