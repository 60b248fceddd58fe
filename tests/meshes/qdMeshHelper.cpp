/*
 * Checks the mesh helper on boxes, whose volumes, hit points and triangle counts are known
 * beforehand. Tests spoil copies of one common box by turning, repeating or misnumbering
 * triangles, and then look at what the helper returns. Orientation is judged by signed volume:
 * positive when the triangles face outward, negative when they face inward. Splitting is judged by
 * the list of volumes, so the order of the parts counts as well.
 */
#include "meshes/qdMeshHelper.h"

#include "MeshTesting.h"

#include <numbers>

namespace cadcam
{
namespace
{
using MeshPointer = misc::qdAutoPointer<FloatMesh>;
using Options = qdMeshOrientationOptions<float>;
using Points = std::vector<FloatPoint>;

// Has 12 triangles of area 50 and a volume of 1000; tests copy it before changing anything.
const FloatMesh kBox = MakeBox<float>({0, 0, 0}, {10, 10, 10});

MeshPointer MakeBoxPointer(float low, float high)
{
    return misc::MakeAutoPointer<FloatMesh>(MakeBox<float>({low, low, low}, {high, high, high}));
}

/// Both meshes in one, each with points of its own.
FloatMesh Join(FloatMesh a, const FloatMesh& b)
{
    a.Merge(b);
    return a;
}

// Swapping two corners reverses the winding but leaves the stored normal alone, so the two
// disagree until something computes the normal anew.
void Turn(FloatMesh& mesh, std::size_t triangle)
{
    auto& corners = mesh.GetTriangles()[triangle].vertexIndices;
    std::swap(corners[0], corners[1]);
}

TEST(MeshHelper, NormalsToVectors)
{
    EXPECT_EQ(qdMeshHelper::GetNormalToVector({2, 0, 0}), FloatPoint(0, 0, 1));
    EXPECT_EQ(qdMeshHelper::GetNormalToVector({0, 0, 1}), FloatPoint(0, 1, 0));
    EXPECT_EQ(GetError(
                  [] {
                      // A length of 1e-7 already counts as zero, since no direction can be relied
                      // on there.
                      qdMeshHelper::GetNormalToVector({1e-7f, 0, 0});
                  }),
        "cadcam::qdMeshHelper::GetNormalToVector: Can't get normal to zero length vector");
}

TEST(MeshHelper, LinesMeetTheMeshOnBothSides)
{
    // The start lies inside the box, and the hit behind it at x = 0 is reported as well, before
    // the one at x = 10. The direction need not have length 1.
    const auto hits = qdMeshHelper::GetRayIntersections({1, 3, 5}, {2, 0, 0}, kBox);
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].point, FloatPoint(0, 3, 5));
    EXPECT_EQ(hits[0].normal, FloatPoint(-1, 0, 0));
    EXPECT_EQ(hits[1].point, FloatPoint(10, 3, 5));
    EXPECT_TRUE(qdMeshHelper::ArePointsDistinct(hits));

    // Through the diagonals of two faces: once for each triangle there.
    const auto onEdges = qdMeshHelper::GetRayIntersections({5, 5, 5}, {0, 0, 1}, kBox);
    // The line leaves through the centres of the bottom and top faces, where two triangles meet: 2
    // x 2 hits in two coinciding pairs, so they are not distinct.
    EXPECT_EQ(onEdges.size(), 4u);
    EXPECT_FALSE(qdMeshHelper::ArePointsDistinct(onEdges));

    EXPECT_TRUE(qdMeshHelper::GetRayIntersections({20, 3, 5}, {0, 1, 0}, kBox).empty());
    EXPECT_EQ(GetError(
                  [] {
                      qdMeshHelper::GetRayIntersections({}, {5e-4f, 0, 0}, kBox);
                  }),
        "Can`t use zero ray vector");
}

TEST(MeshHelper, FindsMeshesInsideOthers)
{
    const std::vector<MeshPointer> meshes{
        MakeBoxPointer(0, 100), MakeBoxPointer(10, 30), MakeBoxPointer(15, 20), MakeBoxPointer(200, 210)};
    // The third box lies within two others and is still flagged: the flag says whether a mesh is
    // inside another, not how deeply it is nested.
    EXPECT_EQ(qdMeshHelper::GetInnerMeshesFlags(meshes), std::vector<bool>({false, true, true, false}));
    EXPECT_TRUE(qdMeshHelper::GetInnerMeshesFlags({}).empty());
    EXPECT_EQ(GetError(
                  [] {
                      // These boxes share a corner and parts of three faces, so neither is clearly
                      // inside or outside.
                      qdMeshHelper::GetInnerMeshesFlags({MakeBoxPointer(0, 10), MakeBoxPointer(0, 40)});
                  }),
        "Can`t detect inner or outer meshes, it touches each other");
}

TEST(MeshHelper, RemovesMeshesWithoutArea)
{
    const MeshPointer box = MakeBoxPointer(0, 10);
    // The last box has edges of 1e-4 and an area of only 6e-8, so it goes together with the empty
    // mesh.
    std::vector<MeshPointer> meshes{misc::MakeAutoPointer<FloatMesh>(kMetric), box, MakeBoxPointer(0, 1e-4f)};
    qdMeshHelper::RemoveDegenerateMeshes(meshes);
    EXPECT_EQ(meshes, std::vector<MeshPointer>{box});
}

TEST(MeshHelper, EqualMeshesMayNumberTheirPointsDifferently)
{
    const Points points{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    const FloatMesh mesh = MakeMesh<float>(points, {{0, 1, 2}, {0, 1, 3}});
    // Reversing four points turns index i into 3 - i, so 0, 1, 2 becomes 3, 2, 1 with the same
    // positions. The order of the triangles does matter, as the next check shows.
    EXPECT_TRUE(
        qdMeshHelper::AreEqual(mesh, MakeMesh<float>({points.rbegin(), points.rend()}, {{3, 2, 1}, {3, 2, 0}})));
    EXPECT_FALSE(qdMeshHelper::AreEqual(mesh, MakeMesh<float>(points, {{0, 1, 3}, {0, 1, 2}})));
    EXPECT_FALSE(qdMeshHelper::AreEqual(mesh, MakeMesh<float>(points, {{0, 1, 2}})));
    FloatMesh smooth = mesh;
    smooth.GetNormals().push_back({0, 0, 1});
    EXPECT_FALSE(qdMeshHelper::AreEqual(mesh, smooth));
    FloatMesh broken = mesh;
    // Index 4 is one past the last point. The comparison answers false, even against itself,
    // instead of throwing.
    broken.GetTriangles()[1].vertexIndices[2] = 4;
    EXPECT_FALSE(qdMeshHelper::AreEqual(broken, broken));
    FloatMesh inches = mesh;
    // Passing true changes the unit and leaves the coordinates, so the units alone make the meshes
    // differ.
    inches.SetUnits(kInch, true);
    EXPECT_FALSE(qdMeshHelper::AreEqual(mesh, inches));
}

TEST(MeshHelper, ConvertsThereAndBack)
{
    FloatMesh mesh = kBox;
    mesh.SetUnits(kInch, true);
    // Each float fits a double exactly, so the way back must give equal values, not just near
    // ones.
    const MeshPointer back = qdMeshHelper::ToFloatMesh(*qdMeshHelper::ToDoubleMesh(mesh));
    EXPECT_EQ(back->GetPoints(), mesh.GetPoints());
    EXPECT_EQ(back->GetTriangles(), mesh.GetTriangles());
    EXPECT_EQ(back->GetUnits(), kInch);
}

// Volume makes the result face outward whatever the input. Area keeps the winding that covers more
// area: a box wholly inward stays at -1000, while in the mixed one 100 of 600 is turned and gives
// way to the rest. Inverting is applied on top.
TEST(OrientMesh, TurnsWhatDisagrees)
{
    FloatMesh inward = kBox;
    for (std::size_t i = 0; i < inward.GetTrianglesCount(); ++i)
        Turn(inward, i);
    FloatMesh mixed = kBox;
    Turn(mixed, 0);
    Turn(mixed, 7);
    const struct
    {
        const char* name;
        const FloatMesh& mesh;
        Options::Rule rule;
        bool invert;
        double volume;
        bool changed;
    } cases[] = {
        {"sound", kBox, Options::Rule::Volume, false, 1000, false},
        {"sound, to be inverted", kBox, Options::Rule::Volume, true, -1000, true},
        {"mixed", mixed, Options::Rule::Volume, false, 1000, true},
        {"inward", inward, Options::Rule::Volume, false, 1000, true},
        {"inward, by area", inward, Options::Rule::Area, false, -1000, false},
        {"mixed, by area", mixed, Options::Rule::Area, false, 1000, true},
    };
    for (const auto& c : cases)
    {
        // Starts with the opposite of the expected value, so a call that never sets the flag
        // fails.
        bool changed = !c.changed;
        MeshPointer result;
        qdMeshHelper::OrientMesh(changed, result, c.mesh, {.rule = c.rule, .invert = c.invert});
        EXPECT_EQ(changed, c.changed) << c.name;
        EXPECT_NEAR(GetVolume(*result), c.volume, 1e-3) << c.name;
        EXPECT_EQ(result->GetTrianglesCount(), 12u) << c.name;
        // Normals must fit the final winding even if nothing was turned: the inward box comes in
        // with normals that contradict its corners.
        for (const auto& triangle : result->GetTriangles())
            EXPECT_EQ(triangle.normal,
                GetFaceNormal(result->GetPoint(triangle.vertexIndices[0]), result->GetPoint(triangle.vertexIndices[1]),
                    result->GetPoint(triangle.vertexIndices[2])));
    }
}

TEST(OrientMesh, KeepsUnitsOfEmptyMeshesAndRefusesWrongOnes)
{
    bool changed = true;
    MeshPointer result;
    qdMeshHelper::OrientMesh(changed, result, FloatMesh(kInch), {});
    EXPECT_EQ(result->GetTrianglesCount(), 0u);
    EXPECT_EQ(result->GetUnits(), kInch);
    EXPECT_FALSE(changed);

    FloatMesh wrong = kBox;
    wrong.GetTriangles()[3].vertexIndices[1] = 8;
    EXPECT_THROW(qdMeshHelper::OrientMesh(changed, result, wrong, {}), misc::qdException);
    EXPECT_THROW(qdMeshHelper::SplitToConnectedMeshes(wrong), misc::qdException);
}

// The signed volume of each component in the order returned, rounded to drop float errors.
std::vector<double> GetVolumesOfComponents(const FloatMesh& mesh, const Options& options)
{
    bool changed = false;
    std::vector<MeshPointer> components;
    qdMeshHelper::SplitOrientedComponents(changed, components, mesh, options);
    std::vector<double> volumes;
    for (const MeshPointer& component : components)
        volumes.push_back(std::round(GetVolume(*component)));
    return volumes;
}

TEST(SplitOrientedComponents, SeparatesShellsAtEdgesThatMoreThanTwoTrianglesShare)
{
    FloatMesh inward = MakeBox<float>({10, 10, 0}, {30, 30, 10}); // meets the other box along one edge
    for (std::size_t i = 0; i < inward.GetTrianglesCount(); ++i)
        Turn(inward, i);
    // Each shell is oriented by itself: the second is turned outward to 20 x 20 x 10 = 4000
    // although the first was right already.
    EXPECT_EQ(GetVolumesOfComponents(Join(kBox, inward), {}), std::vector<double>({1000, 4000}));
}

TEST(SplitOrientedComponents, RepeatedTriangles)
{
    FloatMesh repeated = kBox;
    // The copy is triangle 12 and is turned next, so it must be recognised as a duplicate despite
    // its opposite winding.
    repeated.GetTriangles().push_back(repeated.GetTriangles()[4]);
    Turn(repeated, 12);
    EXPECT_EQ(GetVolumesOfComponents(repeated, {.skipDuplicates = true}), std::vector<double>({1000}));

    const auto countTriangles = [](const FloatMesh& mesh, const Options& options)
    {
        bool changed = false;
        MeshPointer result;
        qdMeshHelper::OrientMesh(changed, result, mesh, options);
        return result->GetTrianglesCount();
    };
    EXPECT_EQ(countTriangles(repeated, {}), 11u); // both copies go

    const FloatMesh twice = MakeMesh<float>({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 1, 2}, {0, 1, 2}});
    // Copies wound the same way both stay by default, unlike the opposite pair above; a fin angle
    // removes both, as the angle between them is zero.
    EXPECT_EQ(countTriangles(twice, {}), 2u);
    EXPECT_EQ(countTriangles(twice, {.skipDuplicates = true}), 1u);
    EXPECT_EQ(countTriangles(twice, {.finAngle = 0.01f}), 0u);

    // Two corners coincide, so the triangle has no area and is dropped.
    const FloatMesh needle = MakeMesh<float>({{0, 0, 0}, {1, 0, 0}, {0, 0, 0}}, {{0, 1, 2}});
    EXPECT_EQ(countTriangles(needle, {}), 0u);
}

TEST(SplitOrientedComponents, FinsAreCutAtTheirEdge)
{
    const auto countParts = [](float degrees, float finAngle)
    {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        // Two triangles share the edge from point 0 to point 1 and open by the given angle; at 0
        // degrees they would lie on each other. They run along that edge in opposite directions,
        // so their windings agree.
        const FloatMesh wedge = MakeMesh<float>(
            {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, std::cos(angle), std::sin(angle)}}, {{0, 1, 2}, {1, 0, 3}});
        return GetVolumesOfComponents(wedge, {.finAngle = finAngle * std::numbers::pi_v<float> / 180}).size();
    };
    EXPECT_EQ(countParts(10, 0), 1u);
    EXPECT_EQ(countParts(10, 9), 1u);
    EXPECT_EQ(countParts(10, 11), 2u);
    // Beyond 90 degrees the sine falls again, so the comparison must work on the angle itself: 110
    // stays above 100 and below 120.
    EXPECT_EQ(countParts(110, 100), 1u);
    EXPECT_EQ(countParts(110, 120), 2u);
}

TEST(SplitToConnectedMeshes, OneMeshForAllThatTouches)
{
    const FloatMesh far = MakeBox<float>({20, 20, 20}, {22, 22, 22});
    const FloatMesh atCorner = MakeBox<float>({10, 10, 10}, {11, 11, 11});
    const FloatMesh nearlyAtCorner = MakeBox<float>({10.00001f, 10, 10}, {11, 11, 11});
    const auto getVolumes = [](const FloatMesh& mesh)
    {
        std::vector<double> volumes;
        for (const MeshPointer& piece : qdMeshHelper::SplitToConnectedMeshes(mesh))
            volumes.push_back(std::round(GetVolume(*piece)));
        return volumes;
    };
    // Pieces come in the order of their first triangles, as swapping the two boxes shows.
    EXPECT_EQ(getVolumes(Join(kBox, far)), std::vector<double>({1000, 8}));
    EXPECT_EQ(getVolumes(Join(far, kBox)), std::vector<double>({8, 1000}));
    // The boxes have separate points after joining, so the common corner is found by position;
    // touching at one point is enough, 1000 + 1. A gap of 1e-5 in the next check keeps them apart.
    EXPECT_EQ(getVolumes(Join(kBox, atCorner)), std::vector<double>({1001}));
    EXPECT_EQ(getVolumes(Join(kBox, nearlyAtCorner)), std::vector<double>({1000, 1}));
    EXPECT_TRUE(getVolumes(MakeMesh<float>({{1, 2, 3}}, {})).empty());
}
} // namespace
} // namespace cadcam
