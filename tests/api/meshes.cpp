/*
 * Checks the surface mesh that a milling simulation gives for its stock: whether it is closed,
 * doesn't pass through itself, keeps to the true shape and agrees with the STL file written for
 * it. A test typically builds a stock in a host, selects a tool, makes a few moves and asks the
 * engine for the mesh, in memory or as a file. The helpers then turn either form into the same
 * list of corner positions, or look at the edges between triangles. A tool has to be selected
 * before the moves that use it. Debug settings and the effective user outlive a single call, so
 * whoever changes them puts them back.
 */
#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "settings/qdDebugSettings.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/drills/qdDrill.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdTaperMill.h"

#include <unistd.h>

#include <array>
#include <cstring>
#include <map>
#include <ranges>
#include <set>

namespace
{
using Point = MillingHost::Point;
using Triangles = std::vector<std::array<Point, 3>>;

/// Stock with a slot across it.
class SlottedHost : public MillingHost
{
public:
    // Other tests rely on these numbers: the slot is 10 wide and 10 deep along all 100 of the
    // stock, so 240000 - 10000 = 230000 of its volume is left. Changing the size, the tool or the
    // path means changing their expected volumes, areas and triangle counts, too.
    explicit SlottedHost(VerifierUtil::WorkpieceRepresentations model = VerifierUtil::QDV_FM_FIELD)
        : MillingHost({0, 0, 0}, {100, 60, 40}, 0.5f, model)
    {
        engine->SetTool(MakeEndMill(10, 20), 0);
        // The path begins and ends 10 outside the stock, more than the mill's radius of 5, so the
        // slot has no round ends and all its faces are flat. In y it reaches from 25.25 to 35.25,
        // and its ground is at z = 30.
        engine->Cut(At(-10, 30.25f, 30), At(110, 30.25f, 30));
    }
};

// Replaces the vertex numbers by positions, so that a mesh from memory can be compared with one
// from a file, which has no numbers. Comparing two such lists is strict: triangles, their corners
// and each coordinate must come in the same order and be equal without a tolerance.
Triangles GetTriangles(const cadcam::qdTMesh<float>& mesh)
{
    Triangles triangles;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
        triangles.push_back({mesh.GetTriangleVertex(i, 0), mesh.GetTriangleVertex(i, 1), mesh.GetTriangleVertex(i, 2)});
    return triangles;
}

/// Counts the triangles in the stock's side at x = 0 that look into the stock, as the surface is folded there.
std::ptrdiff_t CountFoldsInSide(const MillingHost& host)
{
    return std::ranges::count_if(GetTriangles(*host.engine->GetMesh(nullptr, 0, false)),
        [](const auto& triangle)
        {
            const auto& [a, b, c] = triangle;
            // The stock lies at x > 0, so a sound triangle in this side has a normal towards
            // negative x. With corners (0,0,0), (0,0,1) and (0,1,0), the cross product has x = -1
            // and isn't counted. Zero counts as a fold, which includes triangles without any area.
            return std::max({a.x, b.x, c.x}) < 1e-3f && Cross(b - a, c - a).x >= 0;
        });
}

/// Whether each side of a triangle runs the other way, too.
bool IsClosed(const cadcam::qdTMesh<float>& mesh)
{
    // The key is the pair of vertex numbers in ascending order, so both directions of an edge
    // share one sum. Running 3 to 7 adds 1 and running 7 to 3 subtracts 1, which leaves 0. An open
    // edge leaves 1 or -1, and two neighbors that are wound differently leave 2 or -2.
    std::map<std::pair<std::uint32_t, std::uint32_t>, int> sides;
    for (const auto& [a, b, c] : GetCorners(mesh))
        for (const auto& [from, to] : {std::pair(a, b), std::pair(b, c), std::pair(c, a)})
            sides[std::minmax(from, to)] += from < to ? 1 : -1;
    // Four triangles at one edge pass if two run each way, so surfaces may touch along an edge. A
    // triangle that names one vertex twice in a row fails, as its side from that vertex to itself
    // adds -1 that nothing makes up for. A mesh without triangles counts as closed.
    return std::ranges::all_of(sides | std::views::values, [](int sum) { return sum == 0; });
}

// Selects the mill anew for each move, so that calls with different diameters can follow each
// other without leaving the previous mill in place.
void CutWithBallMill(
    const MillingHost& host, double diameter, const MillingHost::Frame& from, const MillingHost::Frame& to)
{
    host.engine->SetTool(host.MakeBallMill(diameter), 0);
    host.engine->Cut(from, to);
}

// Reads a binary STL: 80 bytes of header, the count as 4 bytes, then 50 bytes for each facet. It
// copies the bytes as they are, so it needs a little-endian machine and a Point that is just three
// floats. The given bytes must at least reach to the end of the count.
Triangles ReadSTL(const std::string& bytes)
{
    constexpr std::size_t kHeader = 84;
    constexpr std::size_t kFacet = 50;
    std::uint32_t count = 0;
    std::memcpy(&count, bytes.data() + 80, sizeof count);
    // The size must fit exactly, so that neither a cut off file nor one with something behind its
    // last facet passes. For 28 triangles it is 84 + 50 * 28 = 1484 bytes.
    EXPECT_EQ(bytes.size(), kHeader + kFacet * count);
    Triangles triangles(count);
    // A facet starts with its normal, which has the size of a Point and is skipped. Then come the
    // 36 bytes of its corners. For facet 2 they begin at 84 + 100 + 12 = 196. The two bytes behind
    // them stay unread here; the test of colors looks at them.
    for (std::size_t i = 0; i < count; ++i)
        std::memcpy(&triangles[i], bytes.data() + kHeader + kFacet * i + sizeof(Point), sizeof triangles[i]);
    return triangles;
}

/// However many moves it took.
TEST(StockMesh, HasNoMoreTrianglesOnAFloorThatWasMilledInPasses)
{
    MillingHost whole({0, 0, 0}, {60, 60, 10});
    // This mill is far wider than the stock, so a single pass along the middle leaves one flat
    // floor at z = 8. That gives the count with which the many passes are compared.
    whole.engine->SetTool(MillingHost::MakeEndMill(200, 60), 0);
    whole.engine->Cut(whole.At(-200, 30, 8), whole.At(200, 30, 8));
    MillingHost inPasses({0, 0, 0}, {60, 60, 10});
    inPasses.engine->SetTool(MillingHost::MakeEndMill(12, 60), 0);
    // Thirteen passes with a mill of 12, only 5 apart, go over most of the floor more than once.
    // Each one plunges in the middle, goes out through one side and comes back across the whole
    // stock. All end at z = 8, so none of the borders between them may show up as additional
    // triangles.
    for (float y = 0; y <= 60; y += 5)
    {
        inPasses.engine->Cut(inPasses.At(30, y, 20), inPasses.At(30, y, 8));
        inPasses.engine->Cut(inPasses.At(30, y, 8), inPasses.At(-10, y, 8));
        inPasses.engine->Cut(inPasses.At(-10, y, 8), inPasses.At(70, y, 8));
    }
    const auto countTriangles = [](const MillingHost& host)
    { return host.engine->GetMesh(nullptr, 0, false)->GetTrianglesCount(); };
    EXPECT_EQ(countTriangles(inPasses), countTriangles(whole));
}

/// Its rim and its foot lie between the same nails.
TEST(StockMesh, HasNoMoreTrianglesAlongAWallThatHardlyLeans)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {60, 50, 20});
    const auto goAround = [&host](float way)
    {
        // A rectangle around the middle of the stock, half as far in y as in x. For a way of 9 its
        // corners are at x = 21 and 39 and at y = 20.5 and 29.5, with the tip at z = 12.
        const std::array corners{host.At(30 - way, 25 - way / 2, 12), host.At(30 + way, 25 - way / 2, 12),
            host.At(30 + way, 25 + way / 2, 12), host.At(30 - way, 25 + way / 2, 12)};
        // The remainder leads from the last corner back to the first one, which closes the way
        // around.
        for (std::size_t i = 0; i < corners.size(); ++i)
            host.engine->Cut(corners[i], corners[(i + 1) % corners.size()]);
    };
    host.engine->SetTool(host.MakeEndMill(10, 30), 0);
    // Clears the pocket from the inside to the outside. The rings are 6 apart in x and 3 in y,
    // less than the mill's diameter of 10, so nothing is left standing between them before the
    // other mill follows the wall.
    for (const float way : {3.0f, 9.0f, 15.0f})
        goAround(way);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdTaperMill>(6, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 30,
            cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 1, cadcam::qdCornerRadiusType::None, kMetric),
        1);
    goAround(18);
    EXPECT_LT(host.engine->GetMesh(nullptr, 0, false)->GetTrianglesCount(), 6000); // those of finer nails were 7,900
}

TEST(StockMesh, IsWhatTheCutsHaveLeft)
{
    const SlottedHost host;
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    // Sums up in double, with the corners converted before they are multiplied. The products of
    // coordinates reach into the hundred thousands, where floats would use up much of the
    // tolerance of 0.1.
    double volume = 0;
    cadcam::qdTPoint3d<double> area;
    for (const auto& triangle : GetTriangles(*mesh))
    {
        const auto a = static_cast<cadcam::qdTPoint3d<double>>(triangle[0]);
        const auto b = static_cast<cadcam::qdTPoint3d<double>>(triangle[1]);
        const auto c = static_cast<cadcam::qdTPoint3d<double>>(triangle[2]);
        // Each triangle spans a tetrahedron with the origin, and its volume gets a sign from the
        // winding. Over a closed surface what lies outside cancels out, which leaves the volume of
        // the stock.
        volume += Dot(a, Cross(b, c)) / 6;
        area += Cross(b - a, c - a) / 2.0;
    }
    EXPECT_NEAR(volume, 230000, 0.1);
    // The area vectors of a closed surface add up to zero. A missing triangle would leave its own
    // vector over, and one that is wound the wrong way would leave twice its vector.
    EXPECT_NEAR(Length(area), 0, 1e-6);
    EXPECT_EQ(mesh->GetBoundingBox().GetMinimum(), Point(0, 0, 0));
    EXPECT_EQ(mesh->GetBoundingBox().GetMaximum(), Point(100, 60, 40));
}

TEST(StockMesh, IsTheSameInAFile)
{
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        const SlottedHost host(model);
        const TemporaryFolder folder;
        const misc::qdstring file(folder.File("stock.stl"));
        // With a file and a tolerance of 0 the mesh goes only to the file, and the caller gets
        // null. With a tolerance above 0 the caller gets the mesh, too, as another test expects.
        // The mesh for the comparison therefore needs a call of its own.
        EXPECT_TRUE(host.engine->GetMesh(&file, 0, false).IsNull());
        const std::string bytes = LoadBytes(folder.File("stock.stl"));
        EXPECT_TRUE(bytes.starts_with("QDZorvex_actual_stock"));
        EXPECT_EQ(ReadSTL(bytes), GetTriangles(*host.engine->GetMesh(nullptr, 0, false)));
    }
}

/// There the second cut leaves the wall of the first one, which leans, at a corner between the nails.
TEST(StockMesh, HasTwoTrianglesAtEachEdgeWhereWallsMeet)
{
    const MillingHost host({0, 0, 0}, {30, 20, 10});
    host.engine->SetTool(MillingHost::MakeEndMill(6, 60), 0);
    // The first mill climbs from z = 3 to z = 8 while it moves, so its wall leans. The second one
    // is wider and starts at the place where the first one stopped, but at z = 6, below that end.
    host.engine->Cut(host.At(17, 8, 3), host.At(16, 5, 8));
    host.engine->SetTool(MillingHost::MakeEndMill(7, 60), 1);
    host.engine->Cut(host.At(16, 5, 6), host.At(15, 2, 6));
    // A tolerance of 0 takes the mesh as it is, and 0.1 has it reduced. Reducing joins vertices
    // and could break an edge that was sound before, so both have to pass.
    for (const float tolerance : {0.0f, 0.1f})
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*host.engine->GetMesh(nullptr, tolerance, false))).badEdges, 0)
            << tolerance;
    const TemporaryFolder folder;
    const misc::qdstring file(folder.File("stock.stl"));
    host.engine->GetMesh(&file, 0, false);
    EXPECT_EQ(ReadSTL(LoadBytes(folder.File("stock.stl"))), GetTriangles(*host.engine->GetMesh(nullptr, 0, false)));
}

/// The ridges between its passes are much lower than the nails are apart, and cross the levels of nails very slowly.
TEST(StockMesh, LooksUpWhereverABallMillHasFinishedASlope)
{
    for (const float slope : {0.05f, 0.1f})
    {
        const MillingHost host({0, 0, 0}, {10, 10, 10}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeBallMill(10), 0);
        // Both ends lie on the plane z = 8 + slope * x. Between passes 0.5 apart, a ball with a
        // radius of 5 leaves ridges of about 5 - sqrt(25 - 0.25 * 0.25) = 0.006, tiny beside the
        // precision of 0.2. A mesh that takes them for steps would fold there.
        for (float y = -2; y <= 12; y += 0.5f)
            host.engine->Cut(host.At(-5, y, 8 - 5 * slope), host.At(15, y, 8 + 15 * slope));
        float area = 0; // seen from below
        for (const auto& [a, b, c] : GetTriangles(*host.engine->GetMesh(nullptr, 0, false)))
            if (a.z > 7)
                area += std::max(-Cross(b - a, c - a).z / 2, 0.0f);
        EXPECT_LT(area, 0.001f) << "slope " << slope;
    }
}

TEST(StockMesh, HasTheColorsOfThePictureInAFile)
{
    const SlottedHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    const TemporaryFolder folder;
    const misc::qdstring file(folder.File("stock.stl"));
    EXPECT_TRUE(host.engine->GetMesh(&file, 0, true).IsNull());
    const std::string bytes = LoadBytes(folder.File("stock.stl"));
    EXPECT_TRUE(bytes.starts_with("QDZorvex_actual_stock COLOR="));
    std::set<std::uint16_t> slotColors;
    std::set<std::uint16_t> otherColors;
    const Triangles triangles = ReadSTL(bytes);
    for (std::size_t i = 0; i < triangles.size(); ++i)
    {
        std::uint16_t color = 0;
        // The color is in the last two bytes of a facet, behind 12 bytes of normal and 36 bytes of
        // corners: 12 + 36 = 48.
        std::memcpy(&color, bytes.data() + 84 + 50 * i + 48, sizeof color);
        const Point middle = (triangles[i][0] + triangles[i][1] + triangles[i][2]) / 3;
        // Takes triangles by their middle, as those of the ground may reach from one end of the
        // slot to the other. If two triangles cover it, their middles are near (33, 28.6) and (67,
        // 31.9), well inside these limits. The walls stay out, since they are at y = 25.25 and
        // 35.25.
        const bool isSlotGround =
            std::abs(middle.x - 50) < 30 && std::abs(middle.y - 30) < 3 && std::abs(middle.z - 30) < 0.01f;
        const bool isBottom = std::ranges::all_of(triangles[i], [](const Point& corner) { return corner.z < 0.01f; });
        if (isSlotGround)
            slotColors.insert(color);
        if (isBottom)
            otherColors.insert(color);
    }
    // A size of 1 demands that all these triangles have one color, and also that there were some
    // at all. Without any, the set would be empty and the comparison of both sets would say
    // little.
    EXPECT_EQ(slotColors.size(), 1u);
    EXPECT_EQ(otherColors.size(), 1u);
    EXPECT_NE(slotColors, otherColors);

    // An STL repeats the position of a corner in each triangle, so the vertices have to be joined
    // again before edges can be examined. Only equal coordinates are joined. If neighbors differed
    // in the last bit, they would get two vertices and the surface would seem to be open.
    std::map<std::tuple<float, float, float>, std::uint32_t> vertices;
    std::vector<cadcam::Corners> corners(triangles.size());
    for (std::size_t i = 0; i < triangles.size(); ++i)
        for (std::size_t k = 0; k < 3; ++k)
        {
            const auto& [x, y, z] = triangles[i][k];
            const auto number = static_cast<std::uint32_t>(vertices.size());
            // If the position is already known, emplace changes nothing and gives the old entry,
            // whose number is then used. Otherwise the new one gets the number of vertices so far,
            // which keeps the numbers without gaps.
            corners[i][k] = vertices.emplace(std::tuple(x, y, z), number).first->second;
        }
    // An Euler number of 2 belongs to a closed surface without a hole through it. For a box with a
    // slot, 16 vertices, 42 edges and 28 triangles give 16 - 42 + 28 = 2.
    EXPECT_EQ(cadcam::GetTopology(corners), (cadcam::Topology{.pieces = 1, .eulerNumber = 2}));
    EXPECT_LT(triangles.size(), 100u);
}

TEST(StockMesh, LeavesOutWhatSettingsHideInAPicture)
{
    const SlottedHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    const TemporaryFolder folder;
    const misc::qdstring file(folder.File("stock.stl"));
    for (const bool hasColors : {false, true})
    {
        const auto getHeights = [&]
        {
            host.engine->GetMesh(&file, 0, hasColors);
            // Starts with limits that are turned around and far outside the stock. If the file has
            // no triangles, they remain as they are, and the expectations below fail.
            std::pair<float, float> heights{1000, -1000};
            for (const auto& triangle : ReadSTL(LoadBytes(folder.File("stock.stl"))))
                for (const Point& corner : triangle)
                    heights = {std::min(heights.first, corner.z), std::max(heights.second, corner.z)};
            return heights;
        };
        // The settings are shared by the whole process, so each one is switched off again before
        // the next check. EXPECT goes on after a failure, and so the line that resets a setting is
        // still reached. With the initial surface hidden, the lowest that remains is the slot's
        // ground at z = 30.
        qdDebugSettings::SetValue(L"HideInitialSurface", L"1");
        EXPECT_NEAR(getHeights().first, 30, 0.1);
        qdDebugSettings::SetValue(L"HideInitialSurface", L"0");
        qdDebugSettings::SetValue(L"ClipDisplay", L"1");
        qdDebugSettings::SetValue(L"DisplayMaxZ", L"35");
        // Nothing may lie above the limit of 35, but the mesh may end a little below it. The lower
        // bound of 33 makes sure that the walls of the slot, which reach up to 40, were cut off
        // there and not left out altogether.
        const float top = getHeights().second;
        EXPECT_LE(top, 35);
        EXPECT_GT(top, 33);
        qdDebugSettings::SetValue(L"ClipDisplay", L"0");
    }
}

TEST(StockMesh, HasFewerTrianglesWhenItMayStrayFromTheStock)
{
    MillingHost host;
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    // Half a circle with a radius of 20 around (50, 30). Its curved walls take many triangles, so
    // a tolerance has something to save here, unlike in a straight slot.
    host.engine->CircularCut(host.At(30, 30, 35), host.At(70, 30, 35), {50, 30, 35}, {0, 0, 1});
    const auto exact = host.engine->GetMesh(nullptr, 0, false);
    const auto reduced = host.engine->GetMesh(nullptr, 3, false);
    EXPECT_LT(reduced->GetTrianglesCount(), exact->GetTrianglesCount());

    const TemporaryFolder folder;
    const misc::qdstring file(folder.File("stock.stl"));
    // 21 characters and 59 dots make up 80, the length of an STL header. A file that is already
    // there passes its header on to the new one, so the file at first consists of nothing else.
    const std::string header = "The shop's own header" + std::string(59, '.');
    StoreBytes(folder.File("stock.stl"), header);
    host.engine->GetMesh(&file, 3, false);
    const std::string bytes = LoadBytes(folder.File("stock.stl"));
    EXPECT_TRUE(bytes.starts_with(header));
    // The mesh in memory comes from an earlier call with the same tolerance. Reducing has to give
    // the same triangles in the same order each time.
    EXPECT_EQ(ReadSTL(bytes), GetTriangles(*reduced));
}

/// The nails at the rim and behind it nearly end in one plane.
TEST(StockMesh, KeepsTheRimOfASlotWithinATolerance)
{
    constexpr float kPrecision = 0.7f;
    constexpr float kTolerance = 0.2f * kPrecision;
    MillingHost host({0, 0, 0}, {30, 20, 10}, kPrecision);
    host.engine->SetTool(host.MakeBallMill(6.5f), 0);
    // The tip climbs from 5 to 6.6, so the center of the ball, 3.25 above it, stays below the
    // stock's top at z = 10. The top is therefore cut by the full radius all along, and the rim is
    // a straight line at x = 31 - 3.25 = 27.75.
    host.engine->Cut(host.At(31, 21, 5), host.At(31, -1, 6.6f));
    const auto mesh = host.engine->GetMesh(nullptr, kTolerance, false);
    std::vector<cadcam::TriangleTree::Triangle> triangles;
    for (const auto& corners : GetTriangles(*mesh))
        triangles.push_back({corners, 0});
    const cadcam::TriangleTree tree(std::move(triangles));
    // Asks every 0.5 along the rim how far away the surface is. The limit is the tolerance of 0.14
    // plus 0.035 for the mesh before it was reduced, 0.175 in all.
    for (float y = 0; y <= 20; y += 0.5f)
        EXPECT_LE(tree.FindNearest({27.75f, y, 10})->distance, kTolerance + 0.05f * kPrecision) << y;
}

TEST(StockMesh, KeepsOnlyTheCornersOfFlatPartsWithinATolerance)
{
    // The shape has 8 corners of the box and 8 of the slot. A closed surface without holes has 2 *
    // 16 - 4 = 28 triangles, so this count leaves no room for a vertex within a flat face or along
    // a straight edge.
    constexpr std::size_t kTriangles = 28; // of a box with a slot
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const float tolerance : {0.05f, 3.0f})
        {
            SCOPED_TRACE(testing::Message() << "model " << model << ", tolerance " << tolerance);
            const SlottedHost host(model);
            const auto mesh = host.engine->GetMesh(nullptr, tolerance, false);
            EXPECT_EQ(mesh->GetTrianglesCount(), kTriangles);
            EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)), (cadcam::Topology{.pieces = 1, .eulerNumber = 2}));
            EXPECT_NEAR(cadcam::GetVolume(*mesh), 100 * 60 * 40 - 100 * 10 * 10, 50);
        }
}

TEST(StockMesh, IsGivenBackAlsoWithAFileWhenItIsReduced)
{
    MillingHost host({0, 0, 0}, {40, 40, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    host.engine->Cut(host.At(-10, 20, 5), host.At(50, 20, 5));
    const TemporaryFolder folder;
    const misc::qdstring file(folder.File("stock.stl"));
    const auto reduced = host.engine->GetMesh(&file, 0.1f, false);
    // Stops the test here, as the mesh is dereferenced in the next line.
    ASSERT_FALSE(reduced.IsNull());
    EXPECT_EQ(ReadSTL(LoadBytes(folder.File("stock.stl"))), GetTriangles(*reduced));
}

/// While it lives, the process has no rights to the files of others.
class Nobody
{
public:
    // Root may write to files whatever their permissions say, so a test run by root has to give up
    // its rights for a while. For other users this sets the user that is already in effect and
    // changes nothing.
    Nobody() { EXPECT_EQ(seteuid(m_user == 0 ? 65534 : m_user), 0); }
    // Going back works because only the effective user was changed; the process keeps its real
    // one. Whatever needs the old rights, such as removing the folder, has to come after this.
    ~Nobody() { EXPECT_EQ(seteuid(m_user), 0); }

private:
    // Is initialized before the constructor's body runs, so it holds the user from before the
    // change.
    uid_t m_user = geteuid();
};

TEST(StockMesh, TellsWhenItsFileCannotBeWrittenAndLeavesTheOldOne)
{
    const SlottedHost host;
    const TemporaryFolder folder;
    const std::string path = folder.File("stock.stl");
    StoreBytes(path, "old");
    // Read-only even for its owner, so that opening it for writing fails for an ordinary user as
    // well, for whom Nobody changes nothing.
    std::filesystem::permissions(path, std::filesystem::perms::owner_read);
    const auto write = [&](const std::string& target)
    {
        const misc::qdstring file(target);
        return GetError([&] { host.engine->GetMesh(&file, 0, false); });
    };
    EXPECT_EQ(write("/nowhere/stock.stl"), "Failed to open file");
    // This device can be opened, but each write to it reports a full disk. That separates a
    // failure while writing from one while opening, which the missing folder shows.
    EXPECT_EQ(write("/dev/full"), "File write failed");
    {
        // The block ends before the permissions are changed again, as only the owner or root may
        // do that.
        const Nobody nobody;
        EXPECT_EQ(write(path), "Failed to open file");
    }
    std::filesystem::permissions(path, std::filesystem::perms::owner_all);
    // With 0 the first byte already fails, while 4096 lets a part be written. If the limit counts
    // bytes, the mesh needs more than 80 triangles to exceed it, as 84 + 50 * 80 = 4084 still
    // fits.
    for (const rlim_t size : {0, 4096})
    {
        const FileSizeLimit limit(size);
        EXPECT_EQ(write(path), "File write failed");
    }
    // Even a write that breaks off halfway must leave the old contents, and nothing else may be
    // left in the folder beside it.
    EXPECT_EQ(LoadBytes(path), "old");
    EXPECT_EQ(folder.CountFiles(), 1);
}

/// Between two V grooves hardly anything is left. Room for material above the stock isn't part of it.
TEST(StockMesh, StaysWithinTheStockWhereCutsLeaveACrest)
{
    constexpr auto kMetric = MillingHost::kMetric;
    const MillingHost host({-20, -20, -5}, {20, 20, 0}, 0.2f, VerifierUtil::QDV_FM_FIELD);
    // The second pair of corners reaches up to z = 5, while the stock ends at 0. A vertex that is
    // placed too high above the crest would have room there and show up in the bounding box.
    host.engine->SetStockCube({-20, -20, -5}, {20, 20, 0}, {-20, -20, -5}, {20, 20, 5});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDrill>(6, cadcam::MakeCylinderHolder(6, 1, kMetric), 30, 30,
            cadcam::MakeCylinderArbor(6, 1, kMetric), 60.0, cadcam::qdDrill::Shoulder(6, 30, kMetric), kMetric),
        1);
    // Both grooves are equally deep and run in parallel, as y grows by 1 along each. They are 0.72
    // + 0.5 = 1.22 apart in y, and what remains between them is the crest.
    host.engine->Cut(host.At(-10, -0.5f, -1), host.At(10, 0.5f, -1));
    host.engine->Cut(host.At(-10, 0.72f, -1), host.At(10, 1.72f, -1));
    EXPECT_LE(host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox().GetMaximum().z, 0);
}

/// Where a tilted tool breaks out through a side, nails near it tell how the surface goes on.
TEST(StockMesh, StaysWithinTheStockAndNeverCutsItself)
{
    const MillingHost host({0, 0, 0}, {20, 20, 10}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetTool(host.MakeBallMill(4.6), 0);
    const auto tilt = MATH::Quaternion<float>::FromDirection(Normalized(Point(-0.25f, -0.67f, 0.7f)));
    // The tool keeps its tilt from start to end, so this is a pure shift.
    host.engine->Cut({{15.8f, 7.8f, 2.2f}, tilt}, {{3.5f, 15.25f, 8.6f}, tilt});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_EQ(mesh->GetBoundingBox().GetMaximum().z, 10);
    // A mesh can be closed and still go through itself, which the edges don't tell. Therefore this
    // looks for triangles that cut each other, and the tests below do the same.
    EXPECT_TRUE(Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*mesh)).empty());
}

TEST(StockMesh, DoesNotCutItselfBesideThinParts)
{
    const MillingHost host({0, 0, 0}, {20, 20, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(3.04939, 60), 0);
    // Isn't normalized, as the direction has a length of 1 already: 0.4665 + 0.0129 + 0.5206 =
    // 1.0000. New values of another length would need Normalized, as in the test before.
    const auto tilt = MATH::Quaternion<float>::FromDirection({-0.682973f, 0.113618f, 0.721553f});
    host.engine->Cut({{5.44317f, 2.32005f, 2.3303f}, tilt}, {{4.16205f, 13.2373f, 2.3303f}, tilt});
    // The upright moves go on from the place where the tilted one stopped, so their walls meet its
    // wall at an angle and leave thin parts between them.
    host.engine->Cut(host.At(4.16205f, 13.2373f, 2.3303f), host.At(18.04f, 3.47117f, 2.3303f));
    host.engine->Cut(host.At(18.04f, 3.47117f, 2.3303f), host.At(15.2971f, 14.1383f, 3.31836f));
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_TRUE(Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*mesh)).empty());
}

TEST(StockMesh, DoesNotCutItselfWhereAThinPartEnds)
{
    const MillingHost host({0, 0, 0}, {60, 40, 15}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(4.52225, 60), 0);
    const auto tilt = MATH::Quaternion<float>::FromDirection({-0.453472f, 0.167309f, 0.875426f});
    host.engine->Cut(host.At(12.6048f, 40.3562f, 5.34685f), host.At(12.6431f, 1.02753f, 5.34685f));
    host.engine->Cut({{12.6431f, 1.02753f, 5.34685f}, tilt}, {{7.00087f, 25.4942f, 3.28757f}, tilt});
    host.engine->SetTool(host.MakeEndMill(3.63804, 60), 0);
    host.engine->Cut(host.At(27.4434f, 16.1952f, 8.61188f), host.At(0.904711f, 20.7217f, 5.73386f));
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_TRUE(Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*mesh)).empty());
}

TEST(StockMesh, DoesNotCutItselfWhereAnEdgeIsBent)
{
    const MillingHost host({0, 0, 0}, {20, 20, 10}, 0.5f, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetTool(host.MakeEndMill(5.82026f, 60), 0);
    const auto tilt = [](const MillingHost::Point& axis) { return MATH::Quaternion<float>::FromDirection(axis); };
    const std::pair<MillingHost::Point, MATH::Quaternion<float>> places[] = {
        {{8.64137f, 7.53242f, 5.37637f}, tilt({0.187957f, -0.24547f, 0.951008f})},
        {{19.7689f, 18.6392f, 3.27268f}, tilt({-0.621177f, -0.199987f, 0.757723f})},
        {{6.13084f, 20.2204f, 8.60112f}, tilt({0.529049f, 0.490648f, 0.692367f})},
        {{19.6239f, 6.50434f, 6.32383f}, {}},
    };
    // Each move keeps the tilt of the place where it starts and only shifts the tool. At the next
    // place the tilt jumps, which bends the edges there. The last place is just an end, so its own
    // tilt has no effect.
    for (int i = 0; i < 3; ++i)
        host.engine->Cut({places[i].first, places[i].second}, {places[i + 1].first, places[i].second});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_TRUE(Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*mesh)).empty());
}

TEST(StockMesh, DoesNotCutItselfWhereASlitEndsBesideAWall)
{
    const MillingHost host({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    // The second pair of corners leaves 6 around the sides and above the stock, so material that
    // is added later may lie outside the original block.
    host.engine->SetStockCube({0, 0, 0}, {30, 20, 10}, {-6, -6, 0}, {36, 26, 16});
    const auto cut = [&](const MillingHost::Tool& tool, const Point& from, const Point& to, const Point& axis)
    {
        const auto tilt = MATH::Quaternion<float>::FromDirection(Normalized(axis));
        host.engine->SetTool(tool, 0);
        host.engine->Cut({from, tilt}, {to, tilt});
    };
    const auto kMetric = MillingHost::kMetric;
    cut(misc::MakeAutoPointer<cadcam::qdBullMill>(6.72, cadcam::MakeCylinderHolder(50, 30, kMetric), 80, 60,
            cadcam::MakeCylinderArbor(6.72, 4, kMetric), 1.68, cadcam::qdBullMill::Shoulder(6.72, 60, kMetric),
            kMetric),
        {31.6759f, 5.09779f, 9.45012f}, {15.3654f, 5.00591f, 9.45012f}, {-0.505753f, -0.0895448f, 0.858018f});
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute = {.RemovesMaterial = false, .AddMaterial = true};
    // The next cut selects its tool only after this, so the behavior has to outlast a change of
    // tool for that move to add material.
    host.engine->SetToolBehavior(behavior, false);
    cut(host.MakeEndMill(5.29799, 60), {8.02921f, -1.44278f, 9.48349f}, {27.4335f, 7.87838f, 9.48349f},
        {-0.565792f, 0.325909f, 0.757405f});
    behavior.Flute = {.RemovesMaterial = true, .AddMaterial = false};
    // Goes back to removing, as the last mill would otherwise add material, too, and there would
    // be no slit.
    host.engine->SetToolBehavior(behavior, false);
    cut(host.MakeEndMill(4.06119, 60), {20.126f, 2.23563f, 7.1753f}, {20.126f, 21.4974f, 7.1753f}, {0, 0, 1});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_TRUE(Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*mesh)).empty());
}

TEST(StockMesh, DoesNotCutItselfWhereGroovesMeet)
{
    auto model = VerifierUtil::QDV_FM_DEXELBLOCK;
    // Starts with a new stock on each call, so the pairs of grooves don't influence each other. It
    // refers to the model outside instead of copying it, which lets the assignment further below
    // switch the calls after it. Returning the number of cuts makes a failure show how many there
    // are.
    const auto getCuts = [&](const MillingHost::Tool& first, const Point& from, const Point& to,
                             const MillingHost::Tool& second, const Point& nextFrom, const Point& nextTo)
    {
        const MillingHost host({0, 0, 0}, {20, 20, 10}, 1, model);
        host.engine->SetTool(first, 0);
        host.engine->Cut({from, {}}, {to, {}});
        host.engine->SetTool(second, 0);
        host.engine->Cut({nextFrom, {}}, {nextTo, {}});
        return Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*host.engine->GetMesh(nullptr, 0, false))).size();
    };
    const auto ball = [](double diameter) { return MillingHost::MakeBallMill(diameter); };
    const auto flat = [](double diameter) { return MillingHost::MakeEndMill(diameter, 60); };
    EXPECT_EQ(getCuts(ball(3.5), {6, 10, 8.5f}, {18, 2.5f, 3.5f}, flat(3), {14, 3, 5}, {4.5f, 7, 5.5f}), 0u);
    EXPECT_EQ(getCuts(ball(7), {16.5f, 1, 3}, {12, 10.5f, 5}, ball(4.5), {16.5f, 15, 4.5f}, {5, 3, 7}), 0u);
    EXPECT_EQ(getCuts(flat(4), {12.5f, 15, 5.5f}, {4.5f, 4, 7.5f}, flat(3.5), {3, 13.5f, 7.5f}, {6.5f, 18, 3.5f}), 0u);
    EXPECT_EQ(
        getCuts(ball(4.5), {11.5f, 17, 6.5f}, {6.5f, 16, 4}, ball(3.5), {12, 15.5f, 8.5f}, {13.5f, 12, 8.5f}), 0u);
    EXPECT_EQ(getCuts(flat(6), {17.5f, 3, 4.5f}, {3.5f, 15.5f, 7.5f}, ball(2), {16, 10, 4.5f}, {11, 4, 7.5f}), 0u);
    EXPECT_EQ(getCuts(flat(6.5), {6, 13, 4.5f}, {8.5f, 13.5f, 6.5f}, flat(5), {5.5f, 5.5f, 3.5f}, {2.5f, 2, 4.5f}), 0u);

    model = VerifierUtil::QDV_FM_FIELD; // where finer nails tell how the walls run
    // In this group all moves are level, so the floors are flat and just the walls cross the grid
    // at an angle.
    EXPECT_EQ(getCuts(ball(4), {5, 8.5f, 2}, {15.5f, 3, 2}, flat(3), {3, 11, 5}, {13.5f, 2.5f, 5}), 0u);
    EXPECT_EQ(
        getCuts(ball(3), {7.5f, 11, 4.5f}, {13.5f, 9.5f, 4.5f}, ball(5.5), {10, 10.5f, 2.5f}, {14.5f, 12, 2.5f}), 0u);
    EXPECT_EQ(getCuts(flat(6.5), {5, 10.5f, 4.5f}, {9, 6.5f, 4.5f}, flat(2), {14.5f, 14, 9}, {3, 8.5f, 9}), 0u);
}

/// Finer nails show how narrow slots run there. They divide some cells, but not those beside them.
TEST(StockMesh, DoesNotCutItselfWhereCellsAreDivided)
{
    struct Case
    {
        const char* name;
        double diameter;
        Point from;
        Point to;
    };
    // With a precision of 1, mills of 1.25 and 2 leave slots that few nails meet. A negative z is
    // below the base, so three of the moves also open the underside, where the floor of the slot
    // ends within the base or in a side.
    const Case cases[] = {
        {"narrow slot", 1.25, {6.25f, 2.5f, 4}, {8.5f, 3.5f, 4}},
        {"through the base", 2, {5, 6, -2}, {4, 4, 5}},
        {"along a side", 2, {1, 8, 4}, {4, 7, -1}},
        {"through a corner of the base", 2, {12, 6, -1}, {9, 7, 5}},
    };
    for (const auto& [name, diameter, from, to] : cases)
    {
        const MillingHost host({0, 0, 0}, {10, 8, 6}, 1, VerifierUtil::QDV_FM_FIELD);
        host.engine->SetTool(MillingHost::MakeEndMill(diameter, 60), 0);
        host.engine->Cut({from, {}}, {to, {}});
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        // Looks for both kinds of defects: edges that don't join exactly, and triangles that go
        // through each other although their edges are in order.
        EXPECT_EQ(cadcam::GetTopology(GetCorners(*mesh)).badEdges, 0) << name;
        EXPECT_TRUE(Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*mesh)).empty()) << name;
    }
}

/// The edges of narrow grooves run halfway between nails, where finer nails end, too.
TEST(StockMesh, DoesNotCutItselfWhereAVBitEngraves)
{
    const auto kMetric = MillingHost::kMetric;
    const MillingHost host({-4, -4, 0}, {4, 4, 5}, 0.7f, VerifierUtil::QDV_FM_FIELD);
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdChamferMill>(0, cadcam::MakeCylinderHolder(50, 30, kMetric), 80, 60,
            cadcam::MakeCylinderArbor(6, 4, kMetric), 0, 45, 6, cadcam::qdCornerRadiusType::None, kMetric),
        0);
    // The top is at z = 5, so the tip is 0.9, 0.4, 0.4 and 0.1 deep at these places. A V gets
    // narrower as it gets shallower, so the groove nearly runs out at its end.
    const MillingHost::Frame places[] = {host.At(3.1f, -3.2f, 4.1f), host.At(3.8f, 3.5f, 4.6f),
        host.At(-1.4f, -0.1f, 4.6f), host.At(-0.7f, -1.8f, 4.9f)};
    for (int i = 0; i < 3; ++i)
        host.engine->Cut(places[i], places[i + 1]);
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_TRUE(Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*mesh)).empty());
}

/// Where its bottom is as deep as the plate is thick, next to nothing is left between two nails.
TEST(StockMesh, IsClosedWhereABallMillCutsThroughAPlate)
{
    const MillingHost host({0, 0, 0}, {12, 10, 0.5f}, 1, VerifierUtil::QDV_FM_FIELD);
    // The first two tips run at z = 0, right on the base, so the plate gets thinner and thinner
    // towards the middle of their paths. The third one is 0.2 below it and opens a slit of 2 *
    // sqrt(1.8 * 1.8 - 1.6 * 1.6) = 1.65 in the base.
    CutWithBallMill(host, 7.4, host.At(0.8f, 0.8f, 0), host.At(12, 8.2f, 0));
    CutWithBallMill(host, 5.5, host.At(3.2f, 9.3f, 0), host.At(4.3f, 1.5f, 0));
    CutWithBallMill(host, 3.6, host.At(12, 6.9f, -0.2f), host.At(2.8f, 5.9f, -0.2f));
    EXPECT_TRUE(IsClosed(*host.engine->GetMesh(nullptr, 0, false)));
}

/// Ball mills leave films along the base of a thin plate. There a vertex hardly has to move to go through another side.
TEST(StockMesh, DoesNotCutItselfWhereAThinPlateMayStray)
{
    const MillingHost host({0, 0, 0}, {12, 10, 0.5f}, 1, VerifierUtil::QDV_FM_FIELD);
    // The tip is 0.4 below the base, so with a radius of 2.05 the mill opens the base 1.22 to each
    // side of its path and the top 1.70. Between these edges the plate runs out in a thin film.
    CutWithBallMill(host, 4.1, host.At(11.3f, 8.9f, -0.4f), host.At(7.3f, 8.4f, -0.4f));
    CutWithBallMill(host, 6, host.At(1.6f, 3.6f, -0.5f), host.At(-0.8f, 3.3f, -0.5f));
    CutWithBallMill(host, 3.7, host.At(8.7f, 8.4f, -0.3f), host.At(10.5f, 4.9f, -0.3f));
    // The tolerance is a fifth of the plate's thickness and more than its films have at their
    // edges. Distance alone would thus allow vertices to move through the opposite side.
    const auto mesh = host.engine->GetMesh(nullptr, 0.1f, false);
    EXPECT_TRUE(IsClosed(*mesh));
    EXPECT_TRUE(Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*mesh)).empty());
}

/// Cells side by side must agree where the wall of the added material runs between their finer nails.
TEST(StockMesh, IsClosedWhereABallMillCutsAddedMaterial)
{
    const MillingHost host({0, 0, 0}, {12, 10, 8}, 1, VerifierUtil::QDV_FM_FIELD);
    // The stock keeps its height of 8, but the room for it reaches up to 12, as the added material
    // needs space above the top.
    host.engine->SetStockCube({0, 0, 0}, {12, 10, 8}, {0, 0, 0}, {12, 10, 12});
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute = {.AddMaterial = true};
    host.engine->SetTool(host.MakeEndMill(3.3, 3), 0);
    host.engine->SetToolBehavior(behavior, true);
    // The tip is at z = 7.5, half a unit inside the stock, so what is added joins the stock
    // without a gap.
    host.engine->Cut(host.At(5.6f, 7, 7.5f), host.At(5, 3.6f, 7.5f));
    host.engine->SetTool(host.MakeBallMill(3.7), 0);
    // The default behavior replaces the one that adds material, so that the ball mill cuts again.
    host.engine->SetToolBehavior({}, true);
    host.engine->Cut(host.At(8, 2.4f, 7.2f), host.At(0.2f, 6, 7.2f));
    EXPECT_TRUE(IsClosed(*host.engine->GetMesh(nullptr, 0, false)));
}

/// The fillet of one pocket ends in the wall of another one.
TEST(StockMesh, DoesNotCutItselfWhereAFilletMeetsAWall)
{
    const auto kMetric = MillingHost::kMetric;
    const MillingHost host({0, 0, 0}, {16, 16, 16}, 0.2f, VerifierUtil::QDV_FM_FIELD);
    const auto plunge = [&](double diameter, double corner, const Point& place)
    {
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdBullMill>(diameter, cadcam::MakeCylinderHolder(50, 30, kMetric), 80, 60,
                cadcam::MakeCylinderArbor(diameter, 4, kMetric), corner,
                cadcam::qdBullMill::Shoulder(diameter, 60, kMetric), kMetric),
            0);
        // A move that ends where it starts leaves exactly the shape of the tool at this place.
        host.engine->Cut({place, {}}, {place, {}});
    };
    // The centers are sqrt(4 * 4 + 7 * 7) = 8.06 apart, less than the radii 4 + 5, so the pockets
    // overlap. The fillet of the first one reaches from z = 3 to 5, and that of the second one
    // from 4 to 5. So both end at the same height.
    plunge(8, 2, {3, 11, 3});
    plunge(10, 1, {7, 4, 4});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_TRUE(Verifier::Dual::FindCuts(Verifier::Dual::ToSurface(*mesh)).empty());
}

/// A step that is lower than the nails are apart ends in the sides of the stock and in the walls of a slot.
TEST(StockMesh, HasNoFoldsWhereLowStepsEnd)
{
    struct Case
    {
        float height; // of the step
        float place;
        float slot;
        float floor;
    };
    for (const auto& [height, place, slot, floor] :
        {Case{0.8f, 3.3f, 6.4f, 4}, {0.7f, 3.4f, 5.6f, 2.6f}, {0.7f, 3.3f, 6.1f, 2.9f}})
    {
        const MillingHost host({0, 0, 0}, {12, 10, 8}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(20, 30), 0);
        // The mill has a radius of 10 and runs 10 beside the place, so its edge leaves the step
        // exactly at y = place. For the first case the center is at y = -6.7, the step at y = 3.3
        // and its floor at z = 7.2.
        host.engine->Cut(host.At(-20, place - 10, 8 - height), host.At(40, place - 10, 8 - height));
        host.engine->SetTool(host.MakeEndMill(3, 30), 0);
        // Runs across the direction of the step and out through both sides, so the step ends in
        // the walls of this slot as well as in the side at x = 0, where folds are counted.
        host.engine->Cut(host.At(slot, -5, floor), host.At(slot, 20, floor));
        EXPECT_EQ(CountFoldsInSide(host), 0) << "step at " << place;
    }
}

/// A groove beside a step is narrower than the nails are apart. Both end in the sides of the stock.
TEST(StockMesh, HasNoFoldsWhereNarrowGroovesEnd)
{
    // Both grooves begin at y = 4: 4.35 - 0.35 and 4.25 - 0.25. The step ends at -6.5 + 10 = 3.5,
    // so a rib of only 0.5 stands between them, half the precision.
    for (const auto& [width, place] : {std::pair(0.7f, 4.35f), {0.5f, 4.25f}})
    {
        const MillingHost host({0, 0, 0}, {12, 10, 8}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(20, 30), 0);
        host.engine->Cut(host.At(-20, -6.5f, 7), host.At(40, -6.5f, 7));
        host.engine->SetTool(host.MakeEndMill(width, 30), 0);
        host.engine->Cut(host.At(-5, place, 6.5f), host.At(20, place, 6.5f));
        EXPECT_EQ(CountFoldsInSide(host), 0) << "groove at " << place;
    }
}

/// Nails that cross the rim and the foot of a wall in one cell must not join them.
TEST(StockMesh, HasWholeWallsAroundShallowPocketsOnSlopes)
{
    for (const float depth : {0.3f, 0.4f})
    {
        SCOPED_TRACE(depth);
        const MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        const auto tilt = MATH::Quaternion<float>::FromDirection(Normalized(Point{0.3f, 0.1f, 1}));
        const Point up = tilt.Rotate(Point{0, 0, 1});
        // Is at a right angle to the tilted axis, as 0.3 * 1 - 1 * 0.3 = 0. Moves along it keep
        // their height above the slope, so the floors are planes and a height can be measured
        // along the axis.
        const Point along = Normalized(Point{1, 0, -0.3f});
        const Point middle{20, 15, 14};
        const auto cut = [&](double diameter, float length, float height)
        {
            const Point way = along * (length / 2);
            host.engine->SetTool(host.MakeEndMill(diameter, 60), 0);
            host.engine->Cut({middle + up * height - way, tilt}, {middle + up * height + way, tilt});
        };
        // The first cut makes the whole slope, and the second one sinks the pocket into it. Its
        // path of 22 ends 11 from the middle, so the round ends are outside the radius of 10 that
        // is examined below.
        cut(60, 80, 0);
        cut(6, 22, -depth);
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        for (const Point& place : mesh->GetPoints())
            if (const float height = Dot(place - middle, up); height > -1 && Length(place - middle) < 10)
            {
                // Near the middle a vertex may lie only on the slope or on the pocket's floor. One
                // in between would mean that rim and foot of the wall were joined into one point.
                // Heights below -1 are left out, as they belong to the base.
                EXPECT_LT(std::min(std::abs(height), std::abs(height + depth)), 0.001f);
            }
    }
}

/// Cells side by side must agree how high the uncut stock was between their nails.
TEST(StockMesh, IsClosedWhereEngravedLinesCrossOnARoundBar)
{
    MillingHost host({0, 0, 0}, {40, 20, 10}, 1);
    host.engine->SetStockCylinder(40, 20, {0, 10, -10}, {1, 0, 0}, {0, 0, 0}, {40, 20, 10});
    host.engine->SetTool(host.MakeBallMill(0.6), 0);
    const auto getPlace = [](int i)
    {
        const float y = 10 + 9 * std::sin(1.7f * i);
        // The bar's surface is at sqrt(400 - (y - 10)^2) - 10, and the tip goes 0.2 below it. At y
        // = 10 that is 9.8 under a top of 10. Only the ends follow the bar: a straight move
        // between them cuts deeper halfway wherever it runs across the curve.
        return MillingHost::At(20 + 19 * std::cos(1.1f * i), y, std::sqrt(400 - (y - 10) * (y - 10)) - 10.2f);
    };
    for (int i = 0; i < 40; ++i)
        host.engine->Cut(getPlace(i), getPlace(i + 1));
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    // Makes sure that the lines are really in the mesh. A bar without them would be closed, too,
    // and prove nothing.
    EXPECT_GT(mesh->GetTrianglesCount(), 7000u);
    EXPECT_TRUE(IsClosed(*mesh));
}

/// The edges between its sides run between the nails, where no move tells them.
TEST(StockMesh, KeepsTheEdgesOfATaperedCasting)
{
    constexpr float kAside = 7.6f; // how far its sides lean inwards
    const auto casting = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {40, 30, 5}));
    for (auto& point : casting->GetPoints())
        if (point.z > 0)
            point += Point(point.x > 0 ? -kAside : kAside, point.y > 0 ? -kAside : kAside, 0);
    const MillingHost host({0, 0, 0}, {40, 30, 5}, 1);
    host.engine->SetMesh(casting, -1, {}, {});
    // The volume of such a body is its height / 6 times base + 4 * middle section + top. At half
    // the height the sides have moved in by half as much, so the section is 32.4 by 22.4. That
    // gives 5 / 6 * (1200 + 4 * 725.76 + 367.04) = 3725.
    const float volume =
        5 / 6.0f * (40 * 30 + 4 * (40 - kAside) * (30 - kAside) + (40 - 2 * kAside) * (30 - 2 * kAside));
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), volume, 1);
}

/// Whoever loads the simulation gets the same mesh, though its file doesn't tell how high the casting was there.
TEST(StockMesh, HasNoWellsOrSpikesBesideEngravedLinesInASlopingCasting)
{
    const auto getTop = [](float x) { return 20 - 0.4f * x; };
    const auto casting = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {40, 30, 20}));
    // Turns the box into a wedge that is 20 high at x = 0 and 4 high at x = 40.
    for (auto& point : casting->GetPoints())
        if (point.z > 0)
            point.z = getTop(point.x);
    const MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f);
    host.engine->SetMesh(casting, -1, {}, {});
    host.engine->SetTool(host.MakeBallMill(0.4), 0);
    const auto getPlace = [&](int i)
    {
        const float x = 20 + 18 * std::cos(1.1f * i);
        // The top is a plane, so a straight move between two such places stays 0.2 below it all
        // the way. Any corner that is much deeper or higher comes from the mesh and not from a
        // cut.
        return MillingHost::At(x, 15 + 13 * std::sin(1.7f * i), getTop(x) - 0.2f);
    };
    for (int i = 0; i < 20; ++i)
        host.engine->Cut(getPlace(i), getPlace(i + 1));
    const Triangles triangles = GetTriangles(*host.engine->GetMesh(nullptr, 0, false));
    float deepest = 0;
    float highest = 0;
    for (const Point& corner : triangles | std::views::join)
        if (corner.z > 0)
        {
            deepest = std::max(deepest, getTop(corner.x) - corner.z);
            highest = std::max(highest, corner.z - getTop(corner.x));
        }
    EXPECT_LT(deepest, 0.5f);
    EXPECT_LT(highest, 0.5f);

    const MillingHost other;
    LoadSimulation(*other.engine, SaveSimulation(*host.engine));
    // The order of the calls matters: the mesh in the list was made before saving, and the loaded
    // simulation has to arrive at exactly the same corners without having seen the casting.
    EXPECT_TRUE(GetTriangles(*other.engine->GetMesh(nullptr, 0, false)) == triangles);
}

/// What nobody has cut between the nails goes on as steeply as at the nails, without ledges or spikes.
TEST(StockMesh, StaysRoundBesideHolesInALyingBar)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 1);
    host.engine->SetStockCylinder(60, 20, {0, 20, 0}, {1, 0, 0}, {0, 0, 0}, {60, 40, 20});
    host.engine->SetTool(host.MakeEndMill(3.3, 40), 0);
    // Twelve holes lie diagonally across the bar, from its steep side over the top to the other
    // side. At the first one, 17.8 from the axis, the bar is just sqrt(400 - 17.8 * 17.8) = 9.1
    // high and falls by nearly 2 per unit.
    for (int i = 0; i < 12; ++i)
        host.engine->Cut(host.At(5 + 4.3f * i, 2.2f + 3.1f * i, 25), host.At(5 + 4.3f * i, 2.2f + 3.1f * i, 2));
    float farthest = 0; // from the axis
    for (const auto& triangle : GetTriangles(*host.engine->GetMesh(nullptr, 0, false)))
        for (const auto& corner : triangle)
            if (corner.z > 0) // below the axis, a height field is a block
                farthest = std::max(farthest, std::hypot(corner.y - 20, corner.z));
    // More than 20 would be a spike or a ledge beside a hole. Much less would mean that the round
    // surface had been lost.
    EXPECT_NEAR(farthest, 20, 0.15);
}

/// Its sides are nearly upright where the outermost nails stand.
TEST(StockMesh, IsAsWideAsTheBarWhereALyingBarWasFaced)
{
    constexpr float kRadius = 11;
    for (const float height : {1.0f, 2.2f, 3.5f}) // above the axis
    {
        MillingHost host({0, 0, 0}, {30, 22, 22}, 1.1f);
        host.engine->SetStockCylinder(30, kRadius, {0, 11, 11}, {1, 0, 0}, {}, {});
        host.engine->SetTool(host.MakeEndMill(40, 40), 0);
        host.engine->Cut(host.At(-30, 11, 11 + height), host.At(60, 11, 11 + height));
        float widest = 0;
        for (const auto& triangle : GetTriangles(*host.engine->GetMesh(nullptr, 0, false)))
            for (const auto& corner : triangle)
                if (corner.z > 11 + height - 0.01f)
                    widest = std::max(widest, std::abs(corner.y - 11));
        // Half the width of a circle at this height. For 3.5 it is sqrt(121 - 12.25) = 10.43,
        // which must be met within 0.05 although the precision is 1.1.
        EXPECT_NEAR(widest, std::sqrt(kRadius * kRadius - height * height), 0.05) << height;
    }
}

/// Only far away it passes the next line of nails.
TEST(StockMesh, HasStraightWallsThatRunNearlyAlongTheGrid)
{
    constexpr float kPrecision = 0.5f;
    const MillingHost host({0, 0, 0}, {100, 30, 10}, kPrecision, VerifierUtil::QDV_FM_FIELD);
    host.engine->SetTool(host.MakeEndMill(6, 40), 1);
    const MillingHost::Point from{-10, 13.2f, 5};
    // Rises by 3.6 over 120, so the wall passes from one line of nails to the next only every 0.5
    // / 0.03 = 16.7 units. A mesh that follows the nails would show steps there.
    const MillingHost::Point way{120, 3.6f, 0};
    host.engine->Cut({from, {}}, {from + way, {}});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    int count = 0;
    for (const auto& point : mesh->GetPoints())
        if (point.z == 5 && point.x > 15 && point.x < 85)
        {
            // With a way of length 1, the cross product is the distance from the path. Walls are
            // at the mill's radius of 3, and 0.05 more is allowed. Points of the floor are nearer
            // and pass, so this finds only bulges to the outside.
            EXPECT_LT(std::abs(Cross(Normalized(way), point - from).z), 3 + 0.1f * kPrecision);
            ++count;
        }
    // Makes sure that the filter above has left enough points to check.
    EXPECT_GT(count, 100);
}

/// Their floors get steeper and steeper towards the walls.
TEST(StockMesh, HasStraightWallsBesideRamps)
{
    constexpr float kPrecision = 0.5f;
    for (const float depth : {10.0f, 16.0f})
    {
        SCOPED_TRACE(depth);
        const MillingHost host({0, 0, 0}, {60, 30, 20}, kPrecision, VerifierUtil::QDV_FM_FIELD);
        host.engine->SetTool(host.MakeEndMill(8, 40), 1);
        const MillingHost::Point from{10, 10, 20};
        const MillingHost::Point way{40, 3, 0};
        // A point at distance s beside the path is last touched when the center is sqrt(16 - s *
        // s) ahead of it. In the middle that is 4, at the walls 0. For a depth of 10 the floor is
        // therefore about 1 higher at the walls, and most of that comes right beside them.
        host.engine->Cut({from, {}}, {from + way - MillingHost::Point{0, 0, depth}, {}});
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        int count = 0;
        for (const auto& point : mesh->GetPoints())
            if (point.z > 0 && point.z < 20 && point.x > 15 && point.x < 44)
            {
                EXPECT_LT(std::abs(Cross(Normalized(way), point - from).z), 4 + 0.11f * kPrecision);
                ++count;
            }
        EXPECT_GT(count, 100);
    }
}

/// Between nails the material ends there, though nothing is left of its height.
TEST(StockMesh, EndsWhereABallMillTouchesTheBase)
{
    const MillingHost host({0, 0, 0}, {23, 16, 6}, 1);
    host.engine->SetTool(MillingHost::MakeBallMill(4), 0);
    // Plunges from above the stock until the tip touches the base, then goes around a rectangle of
    // 4.5 by 4 and back to its start. Along this path the height that is left is 0.
    constexpr Point kWay[] = {{6, 10, 7}, {6, 10, 0}, {10.5f, 10, 0}, {10.5f, 6, 0}, {6, 6, 0}, {6, 10, 0}};
    for (std::size_t i = 1; i < std::size(kWay); ++i)
        host.engine->Cut({kWay[i - 1], {}}, {kWay[i], {}});
    // The engine's own volume is the reference, as the shape around the touching lines has no
    // simple formula. The mesh may differ from it by 1 percent.
    const float volume = host.engine->GetCurrentStockVolume();
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), volume, 0.01f * volume);
}

/// Chance decides to which side of their walls those nails belong that they just touch.
TEST(StockMesh, HasRoundHolesAndBossesOfRoundSizes)
{
    constexpr float kPrecision = 0.5f;
    constexpr float kMill = 4;
    for (const float radius : {1.5f, 2.5f, 3.0f, 5.0f, 10.0f})
        for (const bool isBoss : {false, true})
        {
            SCOPED_TRACE(testing::Message() << (isBoss ? "boss" : "hole") << " of radius " << radius);
            const MillingHost host({0, 0, 0}, {40, 40, 10}, kPrecision, VerifierUtil::QDV_FM_FIELD);
            // For a boss, the center of the mill runs at this distance, so that its inner edge
            // leaves the wanted radius. For both kinds it also limits which walls are checked
            // below.
            const float way = radius + kMill / 2;
            host.engine->SetTool(host.MakeEndMill(isBoss ? kMill : 2 * radius, 40), 1);
            if (isBoss)
                for (const float side : {way, -way})
                    host.engine->CircularCut(
                        host.At(20 + side, 20, 4), host.At(20 - side, 20, 4), {20, 20, 4}, {0, 0, 1});
            else
                host.engine->Cut(host.At(20, 20, 20), host.At(20, 20, 4));
            const auto mesh = host.engine->GetMesh(nullptr, 0, false);
            int count = 0;
            for (const auto& [a, b, c] : GetTriangles(*mesh))
                if (const float distance = std::hypot(a.x - 20, a.y - 20); Cross(b - a, c - a).z == 0 && distance < way)
                {
                    EXPECT_NEAR(distance, radius, 0.42f * kPrecision);
                    ++count;
                }
            EXPECT_GT(count, 20);
        }
}

/// Many nails beside the workspace see both thick bars and flat sides run past all others that they look at.
TEST(StockMesh, IsRoundWhereAThickBarTouchesTheWorkspace)
{
    constexpr float kPrecision = 0.25f;
    constexpr float kRadius = 40;
    const MillingHost host({0, 0, 0}, {1, 1, 1}, kPrecision, VerifierUtil::QDV_FM_EXTFIELD);
    // The bar fits into its workspace exactly and touches it at four places. Its curve leaves the
    // side very slowly: it is still within one precision of 0.25 at sqrt(1600 - 39.75 * 39.75) =
    // 4.5 to each side, which is about 18 nails.
    host.engine->SetStockCylinder(2, kRadius, {0, 0, 0}, {0, 0, 1}, {-kRadius, -kRadius, 0}, {kRadius, kRadius, 2});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    for (const auto& place : mesh->GetPoints())
        EXPECT_LT(std::hypot(place.x, place.y), kRadius + 0.4f * kPrecision);
}

TEST(StockMesh, IsCutToABox)
{
    const SlottedHost host;
    const auto getBox = [&](const Point& corner, const Point& oppositeCorner)
    {
        const auto mesh = host.engine->GetMeshInBoundingBox(corner, oppositeCorner, 0);
        const auto box = mesh->GetBoundingBox();
        // A mesh without triangles has a box that was never set. Two zero points stand for it, so
        // that an empty result can be compared like the others.
        return box.IsInitialized() ? std::pair(box.GetMinimum(), box.GetMaximum()) : std::pair(Point(), Point());
    };
    // The corners may be given in any order; here x and z run backwards. The box lies between the
    // walls of the slot, so only the ground remains. Its result is flat at z = 30, which shows
    // that the cut adds no faces to close the mesh.
    EXPECT_EQ(getBox({80, 28, 60}, {10, 32, 20}), std::pair(Point(10, 28, 30), Point(80, 32, 30))); // the slot's ground
    EXPECT_EQ(getBox({101, 0, 0}, {200, 60, 40}), std::pair(Point(), Point()));

    const auto whole = host.engine->GetMesh(nullptr, 0, false);
    // A box that just fits the stock must keep the faces that lie in its own sides, and must not
    // divide any triangle.
    EXPECT_EQ(host.engine->GetMeshInBoundingBox({0, 0, 0}, {100, 60, 40}, 0)->GetTrianglesCount(),
        whole->GetTrianglesCount());
    EXPECT_EQ(host.engine->GetMeshAboveZLevel(-1, 0)->GetTrianglesCount(), whole->GetTrianglesCount());
    // The walls are cut at the level itself, so new corners lie exactly at z = 35 and not at the
    // next ones above it.
    EXPECT_EQ(host.engine->GetMeshAboveZLevel(35, 0)->GetBoundingBox().GetMinimum(), Point(0, 0, 35));
}

TEST(StockMesh, HasEverythingInItsBox)
{
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        const SlottedHost host(model);
        float area = 0;
        for (const auto& [a, b, c] : GetTriangles(*host.engine->GetMeshInBoundingBox({10, 20, 20}, {50, 40, 60}, 0)))
            area += Length(Cross(b - a, c - a)) / 2;
        // Across the slot there are 10 of ground, two walls of 10 and 5.25 + 4.75 = 10 of the top
        // beside it. Over a length of 40 that is 1600. Faces that closed the box would make it
        // more.
        EXPECT_NEAR(area, 40 * (10 + 2 * 10 + 10), 40); // the ground of the slot, its walls and what is beside it
    }
}

TEST(StockMesh, NeedsAStock)
{
    const std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> engine(CreateVerifier(), &FreeVerifier);
    const misc::qdstring file("/nowhere/stock.stl");
    // A stock would make this path fail with an error, as the folder doesn't exist. Without one
    // the call has to return null before it tries to open the file.
    EXPECT_TRUE(engine->GetMesh(&file, 0, false).IsNull());
    EXPECT_TRUE(engine->GetMeshAboveZLevel(0, 0).IsNull());
    EXPECT_TRUE(engine->GetOriginalStockMesh(&file).IsNull());
}

TEST(StockMesh, HasFewerTrianglesInALowerQuality)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, model);
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdSpherMill>(12, cadcam::MakeCylinderHolder(50, 30, MillingHost::kMetric), 40,
                20, cadcam::MakeCylinderArbor(12, 4, MillingHost::kMetric), MillingHost::kMetric),
            0);
        // Stops inside the stock, so the groove has a round end. Its curved surface is what the
        // quality can make finer or coarser.
        host.engine->Cut(host.At(-10, 15, 12), host.At(25, 15, 12));
        std::size_t last = 0;
        // The smaller the number, the finer the mesh: each step down has to give more triangles.
        // The first one is compared with 0 and only shows that there is a mesh. There is no cut in
        // between, so the quality must take effect on a stock that is already finished.
        for (const int quality : {5, 3, 1})
        {
            host.engine->SetMeshExportQuality(quality);
            const std::size_t count = host.engine->GetMesh(nullptr, 0, false)->GetTriangles().size();
            EXPECT_GT(count, last) << quality;
            last = count;
        }
    }
}
} // namespace
