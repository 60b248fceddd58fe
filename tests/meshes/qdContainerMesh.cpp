/*
 * Checks how meshes are built, merged, converted and validated, on shapes small enough to work out
 * by hand. Loose triangles go into a builder, SetFromBuilder joins and sorts their corners, and
 * the tests compare the resulting points and corner indices. Other tests merge two meshes, or
 * change one that shares its storage with another holder. Expected failures run in a lambda
 * through GetError or GetErrorCode, so error texts and codes are part of the checked behaviour.
 */
#include "MeshTesting.h"

#include "tests/GetError.h"

#include <limits>
#include <random>

namespace cadcam
{
namespace
{
using Points = std::vector<FloatPoint>;

// Sorting by x, then y, then z puts (0, 1, 0) at index 1 and (1, 0, 0) at index 2, so the first
// triangle's corners become 0, 2, 1. The winding is kept, hence the normal still points along +z.
TEST(ContainerMesh, BuilderJoinsCoincidingPointsInTheOrderOfTheirCoordinates)
{
    qdTMeshBuilder<float> builder(1e-6f);
    builder.AddTriangle({0, 0, 0}, {1, 0, 0}, {0, 1, 0});
    builder.AddTriangle({1, 0, 0}, {1, 1, 0}, {0, 1, 0});
    FloatMesh mesh(kInch);
    mesh.SetFromBuilder(builder);
    EXPECT_EQ(mesh.GetPoints(), Points({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {1, 1, 0}}));
    EXPECT_EQ(GetCorners(mesh), std::vector<Corners>({{0, 2, 1}, {2, 3, 1}}));
    EXPECT_EQ(mesh.GetTriangles()[0].normal, FloatPoint(0, 0, 1));

    // An empty builder empties the mesh, but units and precision stay the mesh's own; the
    // builder's 0.5 is not taken over.
    mesh.SetFromBuilder(qdTMeshBuilder<float>(0.5f));
    EXPECT_EQ(mesh.GetPoints().size() + mesh.GetTrianglesCount(), 0u);
    EXPECT_EQ(mesh.GetPrecision(), 1e-6f);
    EXPECT_EQ(mesh.GetUnits(), kInch);
}

// With a precision of 1e-6, 8e-7 joins 0, but 1.6e-6 stays: it is near the dropped 8e-7 and too
// far from 0, the first of its run. Comparing neighbours instead would let long chains collapse
// into one point.
TEST(ContainerMesh, NearPointsAreJoinedWithTheFirstOfTheirRunOnly)
{
    const struct
    {
        std::vector<float> x;
        Points joined;
    } cases[] = {
        {{0, 5e-7f}, {{0, 0, 0}}},
        {{2e-6f, 0}, {{0, 0, 0}, {2e-6f, 0, 0}}},
        {{0, 8e-7f, 1.6e-6f}, {{0, 0, 0}, {1.6e-6f, 0, 0}}},
    };
    for (const auto& c : cases)
    {
        qdTMeshBuilder<float> builder(1e-6f);
        for (const float x : c.x)
            builder.AddTriangle({x, 0, 0}, {5, 0, 0}, {5, 5, 0});
        FloatMesh mesh(kMetric);
        mesh.SetFromBuilder(builder);
        // The fixed corners (5, 0, 0) and (5, 5, 0) sort behind the tested ones, so leaving out
        // the last two points leaves the joined ones.
        EXPECT_EQ(Points(mesh.GetPoints().begin(), mesh.GetPoints().end() - 2), c.joined);
    }
}

/// Points whose x differ by less than the precision have no order that sorting can rely on; equal ones must meet
/// anyway.
TEST(ContainerMesh, EqualPointsMeetHoweverCloseTheOthersAre)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<float> nearly0(0, 1e-5f);
    std::uniform_real_distribution<float> anywhere(0, 100);
    Points points;
    for (int i = 0; i < 300; ++i)
        points.push_back({nearly0(random), anywhere(random), anywhere(random)});

    // Each point goes in three times: as corner 0 of triangle i and as a later corner of the two
    // triangles before it, wrapping round at the end.
    qdTMeshBuilder<float> builder(1e-6f);
    for (std::size_t i = 0; i < points.size(); ++i)
        builder.AddTriangle(points[i], points[(i + 1) % points.size()], points[(i + 2) % points.size()]);
    FloatMesh mesh(kMetric);
    mesh.SetFromBuilder(builder);
    // Fewer points would mean that different ones were joined, more that equal copies were kept
    // apart.
    EXPECT_EQ(mesh.GetPoints().size(), points.size());
    for (std::size_t i = 0; i < points.size(); ++i)
        EXPECT_EQ(mesh.GetTriangleVertex(i, 0), points[i]);
}

TEST(ContainerMesh, BuilderLeavesOutDegenerateTrianglesAndRefusesInfiniteOnes)
{
    constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
    const qdTMeshBuilder<float> builder(1e-6f);
    // 3e38 is still accepted, while 3.1e38 below counts as infinite although a float can hold it.
    EXPECT_TRUE(builder.IsValidTriangle({0, 0, 0}, {3e38f, 0, 0}, {0, 1, 0}));
    EXPECT_FALSE(builder.IsValidTriangle({0, 0, 0}, {1e-6f, 0, 0}, {0, 1, 0}));
    EXPECT_FALSE(builder.IsValidTriangle({0, 0, 0}, {1, 0, 0}, {2, 0, 0}));
    // The coinciding corners settle the answer first: the result is false, not the error that
    // 3.1e38 raises below.
    EXPECT_FALSE(builder.IsValidTriangle({1, 0, 0}, {1, 0, 0}, {3.1e38f, 0, 0}));
    for (const float wrong : {3.1e38f, -3.1e38f, kNan})
        EXPECT_EQ(GetError(
                      [&] {
                          builder.IsValidTriangle({0, 0, 0}, {1, 0, 0}, {0, wrong, 0});
                      }),
            "Operation failed because meshes have infinity points");
}

TEST(ContainerMesh, MergeSortedUnifiesCommonPoints)
{
    FloatMesh mesh = MakeMesh<float>({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}}, {{0, 2, 1}});
    const FloatMesh other = MakeMesh<float>({{0, 1, 0}, {1, 0, 0}, {2, 0, 0}}, {{0, 1, 2}});
    // Needs both point lists sorted. The other mesh's points 0, 1, 2 land at 1, 2, 3, so its
    // triangle is renumbered and the two common points are stored once.
    mesh.MergeSorted(other);
    EXPECT_EQ(mesh.GetPoints(), Points({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {2, 0, 0}}));
    EXPECT_EQ(GetCorners(mesh), std::vector<Corners>({{0, 2, 1}, {1, 2, 3}}));

    FloatMesh empty(kMetric);
    empty.MergeSorted(other);
    EXPECT_EQ(empty.GetTriangles(), other.GetTriangles());
}

TEST(ContainerMesh, MergeAppendsWithItsOwnPointsAndNormals)
{
    FloatMesh mesh = MakeMesh<float>({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 1, 2}});
    mesh.GetNormals() = {{0, 0, 1}};
    FloatMesh other = mesh;
    // Merging moves normal indices on by the one normal already there, 0 to 1, while -1 refers to
    // no normal and must stay -1.
    other.GetTriangles()[0].normalIndices = {0, -1, 0};
    // This wrong normal must not survive: the merged triangle gets one that fits its corners.
    other.GetTriangles()[0].normal = {7, 7, 7};
    mesh.Merge(other);
    EXPECT_EQ(GetCorners(mesh), std::vector<Corners>({{0, 1, 2}, {3, 4, 5}}));
    EXPECT_EQ(mesh.GetTriangles()[1].normalIndices, (std::array<std::int32_t, 3>{1, -1, 1}));
    EXPECT_EQ(mesh.GetTriangles()[1].normal, FloatPoint(0, 0, 1));

    // Source and target are the same object. Two triangles become four, and the new indices are
    // shifted by the 6 points present before the merge.
    mesh.Merge(mesh);
    EXPECT_EQ(GetCorners(mesh), std::vector<Corners>({{0, 1, 2}, {3, 4, 5}, {6, 7, 8}, {9, 10, 11}}));
}

TEST(ContainerMesh, MeshesOfDifferentUnitsOrPrecisionStayApart)
{
    const FloatMesh box = MakeBox<float>({0, 0, 0}, {1, 1, 1});
    FloatMesh inches(box.GetPoints(), box.GetTriangles(), kInch);
    qdContainerMesh<float> coarse(box.GetPoints(), box.GetTriangles(), kMetric, 3e-6f);
    const qdContainerMesh<float> nearly(box.GetPoints(), box.GetTriangles(), kMetric, 1.5e-6f);
    for (const auto merge : {&qdContainerMesh<float>::Merge, &qdContainerMesh<float>::MergeSorted})
    {
        // Different units give 3512 and a precision too far off gives 3515, whereas 1.5e-6 is
        // still close enough to merge.
        EXPECT_EQ(GetErrorCode([&] { (inches.*merge)(box); }), 3512u);
        EXPECT_EQ(GetErrorCode([&] { (coarse.*merge)(box); }), 3515u);
        EXPECT_EQ(GetErrorCode([&] { FloatMesh(box).Merge(nearly); }), 0u);
    }
    // A refused merge leaves its target as it was: two boxes of 12 triangles.
    EXPECT_EQ(inches.GetTrianglesCount() + coarse.GetTrianglesCount(), 24u);
}

/// Meshes of one origin often share their points; changing one must not move or misplace the others' triangles.
TEST(ContainerMesh, ChangingAsAWholeLeavesTheOtherHoldersAlone)
{
    const FloatMesh box = MakeBox<float>({0, 0, 0}, {10, 10, 10});
    qdTMeshBuilder<float> builder(1e-6f);
    builder.AddTriangle({9, 0, 0}, {1, 0, 0}, {0, 1, 0});
    const std::pair<const char*, std::function<void(FloatMesh&)>> changes[] = {
        {"convert", [](FloatMesh& mesh) { mesh.SetUnits(kInch, false); }},
        {"merge sorted",
            [&](FloatMesh& mesh) {
                mesh.MergeSorted(MakeBox<float>({-5, -5, -5}, {5, 5, 5}));
            }},
        {"merge", [&](FloatMesh& mesh) { mesh.Merge(box); }},
        {"build", [&](FloatMesh& mesh) { mesh.SetFromBuilder(builder); }},
        {"assign",
            [&](FloatMesh& mesh) {
                mesh = MakeBox<float>({1, 1, 1}, {2, 2, 2});
            }},
    };
    for (const auto& [name, change] : changes)
    {
        FloatMesh mesh = box;
        // Uses the same point and triangle storage as mesh, so a change made in place would show
        // up here.
        const FloatMesh holder(mesh.GetSharedPoints(), mesh.GetSharedTriangles(), kMetric);
        change(mesh);
        EXPECT_NE(mesh.GetPoints(), box.GetPoints()) << name;
        EXPECT_EQ(holder.GetPoints(), box.GetPoints()) << name;
        EXPECT_EQ(holder.GetTriangles(), box.GetTriangles()) << name;
    }

    // Clear behaves differently: it empties the shared points themselves, so the holder loses them
    // too.
    FloatMesh mesh = box;
    const FloatMesh holder(mesh.GetSharedPoints(), mesh.GetSharedTriangles(), kMetric);
    mesh.Clear();
    EXPECT_TRUE(holder.GetPoints().empty());
}

TEST(ContainerMesh, ConvertingMovesPointsOnly)
{
    DoubleMesh mesh = MakeMesh<double>({{25.4, 0, 0}, {0, 254, 0}, {0, 0, 1}}, {{0, 1, 2}});
    const DoublePoint normal = mesh.GetTriangles()[0].normal;
    // Passing false converts the coordinates, 25.4 mm to 1 inch. Scaling all axes alike keeps
    // directions, so the normal must stay exactly equal.
    mesh.SetUnits(kInch, false);
    EXPECT_NEAR(mesh.GetPoint(0).x, 1, 1e-12);
    EXPECT_NEAR(mesh.GetPoint(1).y, 10, 1e-12);
    EXPECT_EQ(mesh.GetTriangles()[0].normal, normal);
}

TEST(ContainerMesh, MovingAPointUpdatesAllTrianglesAroundIt)
{
    // Point 0 is the tip of a pyramid over the other four. Moving it into their plane flattens all
    // four triangles, so each normal must become +z.
    const Points rim{{0, 0, 1}, {1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}};
    FloatMesh mesh = MakeMesh<float>(rim, {{0, 1, 2}, {0, 2, 3}, {0, 3, 4}, {0, 4, 1}});
    mesh.SetPointPosition(0, {0, 0, 0}, true);
    for (const auto& triangle : mesh.GetTriangles())
        EXPECT_EQ(triangle.normal, FloatPoint(0, 0, 1));
}

TEST(ContainerMesh, WrongIndicesAndPointsAreErrors)
{
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
    const FloatMesh box = MakeBox<float>({0, 0, 0}, {1, 1, 1});
    EXPECT_NO_THROW(box.Validate());

    FloatMesh wrong = box;
    // The box has points 0 to 7, so 8 is the first index out of range.
    wrong.GetTriangles()[3].vertexIndices[1] = 8;
    const std::string text = "Index out of bounds. Max index accepted: 7, index given: 8.";
    EXPECT_EQ(GetError([&] { wrong.Validate(); }), text);
    EXPECT_EQ(GetError([&] { wrong.GetTriangleVertex(3, 1); }), text);
    EXPECT_EQ(GetError([&] { wrong.GetBoundingBox(); }), text);
    EXPECT_EQ(GetError([&] { wrong.UpdateAllTriangleNormals(); }), text);
    EXPECT_EQ(GetError([&] { FloatMesh(box).Merge(wrong); }), text);
    EXPECT_EQ(GetError([&] { FloatMesh(box).MergeSorted(wrong); }), text);

    FloatMesh withoutNormals = box;
    // Without stored normals even index 0 is out of range; adding one normal makes it valid.
    // Below, -2 is refused, so not every negative index passes.
    withoutNormals.GetTriangles()[0].normalIndices[2] = 0;
    EXPECT_THROW(withoutNormals.Validate(), misc::qdIdxRangeException<std::uint64_t>);
    withoutNormals.GetNormals().push_back({0, 0, 1});
    EXPECT_NO_THROW(withoutNormals.Validate());
    withoutNormals.GetTriangles()[0].normalIndices[2] = -2;
    EXPECT_THROW(withoutNormals.Validate(), misc::qdIdxRangeException<std::uint64_t>);

    for (const float coordinate : {kNan, kInfinity, -kInfinity})
    {
        FloatMesh nowhere = box;
        nowhere.GetPoints()[7].z = coordinate;
        EXPECT_EQ(GetErrorCode([&] { nowhere.Validate(); }), 3514u);
    }

    FloatMesh empty(kMetric);
    // For an empty mesh the highest index, 0 - 1, wraps round to the largest 64-bit number in the
    // text; index 0 is refused all the same.
    EXPECT_EQ(GetError([&] { empty.SetPoint(0, {}, false); }),
        "Index out of bounds. Max index accepted: 18446744073709551615, index given: 0.");
    EXPECT_EQ(GetError(
                  [&] {
                      // A vector of length 1e-4 is too short to be taken as a normal.
                      wrong.SetTriangleNormalVector(0, {0, 0, 1e-4f});
                  }),
        "cadcam::qdContainerMesh<float,struct cadcam::qdTPoint3d<float>,struct cadcam::qdTPoint3d<float> >"
        "::SetTriangleNormalVector: Triangle invalid normal. ");
    EXPECT_THROW(box.GetTriangles()[0].GetNormalIndex(3), misc::qdIdxRangeException<std::uint64_t>);
}
} // namespace
} // namespace cadcam
