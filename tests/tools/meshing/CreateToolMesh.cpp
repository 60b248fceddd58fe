/*
 * Checks the meshes of tools by the volume they enclose. Helpers fill a list of cases, each with a
 * tool, the parts to mesh and a volume found from the tool's profile or outline, from a formula
 * or, for a mirrored copy, from the mesh of the single part. One test then meshes every case and
 * compares, after making sure that the surface is closed. The cases share only the constant arbor
 * and holder, so the helpers can run in any order. Further tests cover inches, normals of placed
 * parts, growth, extreme proportions and the messages for tools that can't be meshed.
 */
#include "tools/meshing/CreateToolMesh.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "meshes/GetTriangles.h"
#include "meshes/qdMeshHelper.h"
#include "qdverifiermath/TransformationMatrices.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/tools/RevolvedTools.h"
#include "tools/approximation/qdToolProfileContourExtractor.h"
#include "tools/approximation/qdToolToGenericToolConverter.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdGenericTool.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/sawing/qdGenericSawingTool.h"
#include "tools/shaped/qdOpticDiamondTool.h"
#include "tools/shaped/qdSpeedShapeTool.h"
#include "tools/turning/ConvertToGenericExtrudedTool.h"
#include "tools/turning/inserts/qdContourTurningTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"
#include "tools/turning/inserts/qdParallelogramTurningTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"
#include "tools/turning/inserts/qdRoundTurningTool.h"
#include "tools/turning/outlines/GetCuttingPartContour.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
using std::numbers::pi;
using Diamond = qdOpticDiamondTool;

// Expected volumes come from curves split this finely, a thousand times finer than the meshes they
// are compared with, so that a difference can be put down to the mesh.
constexpr double kFine = 1e-6;
constexpr std::uint32_t kAllParts = kCuttingPart | kNonCuttingPart | kArborPart | kHolderPart;

const auto kArbor = MakeCylinderArbor(6, 10, kMetric);
const auto kHolder = MakeCylinderHolder(50, 30, kMetric);

// The volume must be that of the chosen parts alone, in the tool's own units. A new kind of tool
// needs only another entry with a volume that doesn't rest on the mesh under test.
struct Case
{
    misc::qdAutoPointer<const qdTool> tool;
    std::uint32_t parts;
    double volume;
};

/// What the profile encloses when it turns about the axis.
double GetRevolvedVolume(const qdTool& tool, std::uint32_t parts)
{
    // Arcs become chords here, because the sum below knows only straight pieces.
    const auto profile =
        qd2dGeometryPolygonizer<double>::Polygonize(*qdToolProfileContourExtractor(tool).GetContour(parts), kFine);
    double volume = 0;
    for (std::size_t i = 1; i < profile.GetPoints().size(); ++i)
    {
        const auto& [r, low] = profile.GetPoints()[i - 1];
        const auto& [s, high] = profile.GetPoints()[i];
        // Each piece sweeps a frustum. From (4, 0) to (4, 10) that is pi / 3 * 10 * 48 = 160 pi.
        // Level pieces add nothing, and pieces that run down count negative, which is how cavities
        // and undercuts are taken off again.
        volume += pi / 3 * (high - low) * (r * r + r * s + s * s);
    }
    return volume;
}

/// A cylinder with a smaller one missing in its middle.
qdRevolvedSolidDefinition<double> MakeHollowSolid()
{
    // The outline returns to the axis at height 10, goes down to 8 and then around the cavity,
    // which has a radius of 2 and reaches from 2 to 8. The cavity side runs downwards, so it
    // subtracts from the volume: pi * (160 - 24) = 136 pi.
    const qd2dPolyLine<double> profile({{0, 0}, {4, 0}, {4, 10}, {0, 10}, {0, 8}, {2, 8}, {2, 2}, {0, 2}, {0, 0}});
    return {profile, kMetric};
}

void AddRevolvedTools(std::vector<Case>& cases)
{
    const auto add = [&](const misc::qdAutoPointer<const qdTool>& tool)
    {
        // The cast gives both values of the list one type, without which the loop couldn't deduce
        // it. Every tool is meshed once with its cutting part alone and once complete.
        for (const std::uint32_t parts : {std::uint32_t{kCuttingPart}, kAllParts})
            cases.push_back({tool, parts, GetRevolvedVolume(*tool, parts)});
    };
    for (const auto& tool : MakeRevolvedTools())
        add(tool);

    // Pairs of radius and height: a thin cylinder that widens from 3 to 5 between the heights 5
    // and 6.
    const qdTPoint2d<double> steps[] = {{3, 0}, {3, 5}, {5, 6}, {5, 20}};
    const qdCuttingPartDefinition<double> cutter(MakeRevolvedSolidFromPoints(steps, kMetric));
    add(misc::MakeAutoPointer<qdGenericRevolvedTool>(
        kHolder, kArbor, qdNonCuttingPartDefinition<double>(kMetric), cutter, kMetric));

    // Only the holder is meshed here, so the volume is that of the hollow solid alone, whatever
    // the mill's other measures are.
    const qdHolderDefinition<double> holder(MakeHollowSolid());
    cases.push_back({misc::MakeAutoPointer<qdEndMill>(10, holder, 40, 20, kArbor, kMetric), kHolderPart,
        pi * (4 * 4 * 10 - 2 * 2 * 6)});

    // A holder that isn't round. The box is 50 by 40 by 30 and has to keep its own volume of
    // 60000; turning its silhouette about the axis would give more.
    const DoubleMesh box = MakeBox<double>({-25, -20, 0}, {25, 20, 30});
    const DoubleMesh coarseBox(qdContainerMesh<double>(box.GetPoints(), box.GetTriangles(), kMetric, 0.001));
    const qdHolderDefinition<double> cadHolder{qdMeshSolidDefinition<double>(coarseBox)};
    cases.push_back(
        {misc::MakeAutoPointer<qdEndMill>(10, cadHolder, 40, 20, kArbor, kMetric), kHolderPart, 50 * 40 * 30});
}

// Adds an insert twice, as it is and converted to a generic extruded tool. Both must enclose the
// same volume, the area of the outline times the thickness, so the conversion may not change the
// shape.
void AddInsert(std::vector<Case>& cases, const misc::qdAutoPointer<const qdTypedExtrudedTool>& insert)
{
    const auto outline = qd2dGeometryPolygonizer<double>::Polygonize(GetCuttingPartContour(*insert), kFine);
    // The sign of the area depends on the direction in which the outline runs, which doesn't
    // matter for the volume.
    const double volume = std::abs(outline.GetSignedArea()) * insert->GetThickness();
    cases.push_back({insert, kCuttingPart, volume});
    cases.push_back({ConvertToGenericExtrudedTool(*insert, kFine), kCuttingPart, volume});
}

// The types are named by the caller, and the fold over the comma makes one metric insert of each
// with its default measures. The insert with a free contour needs arguments of its own and follows
// separately.
template <class... Inserts>
void AddInserts(std::vector<Case>& cases)
{
    (AddInsert(cases, misc::MakeAutoPointer<Inserts>(kMetric)), ...);

    qd2dContour<double> halfDisc;
    // The arc runs from (5, 0) over the top to (-5, 0) and the line leads back to (5, 0). The
    // pieces have to be added in this order for the contour to close.
    halfDisc.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(qdTPoint2d<double>{0, 0}, 5, 0, 180));
    halfDisc.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(qdTPoint2d<double>{-5, 0}, qdTPoint2d<double>{5, 0}));
    using HolderSolid = qdContourTurningSolidDefinition<double>;
    const HolderSolid holder(halfDisc, 4, HolderSolid::Hand::Right, HolderSolid::SK_RECTANGULAR, kMetric);
    AddInsert(cases, misc::MakeAutoPointer<qdContourTurningTool>(qdHolderDefinition<double>(holder), halfDisc, 3));
}

/// A diamond's nose with a conical clearance, summed up in thin columns: below the height of the cutting edge's centre,
/// behind the rake face, and for half diamonds on one side of a plane that leans with the clearance.
double GetNoseVolume(const Diamond& tool)
{
    constexpr int kColumns = 300;
    constexpr double kRadians = pi / 180;
    const double angle = tool.GetIncludedAngle() * kRadians;
    const double clearance = std::tan(tool.GetClearanceAngle() * kRadians);
    // Turned around so that a negative rake angle gives a positive slope. At an angle of 0 the
    // slope is zero and the rake face is the plane x = 0.
    const double rake = -std::tan(tool.GetRakeAngle() * kRadians);
    const double height = tool.GetRadius();
    // The columns start here and reach forward by the thickness, up to x = height * rake, which is
    // where the leaning rake face comes down to the height of the centre.
    const double back = height * rake - tool.GetThickness();
    const double halfWidth = tool.GetWidth() / 2;

    double sum = 0;
    for (int i = 0; i < kColumns; ++i)
        for (int j = 0; j < kColumns; ++j)
        {
            // Half a step is added to sample each column in its middle, which keeps the error of
            // the sum small.
            const double x = back + tool.GetThickness() * (i + 0.5) / kColumns;
            const double y = halfWidth * (2 * (j + 0.5) / kColumns - 1);
            // Left and right halves are mirror images with equal volumes, so one side of the plane
            // serves for both.
            if (tool.GetRadiusType() != Diamond::RT_FULL && y > x * clearance)
                continue;
            // The cone narrows towards the back, where x is negative.
            const double radius = height + clearance * x;
            // Near the middle the edge is the arc, farther out the straight flank that touches it.
            // Both agree where they meet: with a radius of 2 and an angle of 30 degrees, y = 1
            // gives sqrt(3) from either formula.
            const double depth = std::abs(y) < radius * std::sin(angle)
                                     ? std::sqrt(radius * radius - y * y)
                                     : (radius - std::abs(y) * std::sin(angle)) / std::cos(angle);
            // With a positive slope the rake face cuts the column off at height - x / rake, which
            // is the full height at x = 0 and nothing at x = height * rake. Otherwise a column
            // counts whole as long as it lies behind x = 0.
            const double front = rake > 0 ? std::min(depth, height - x / rake) : x < 0 ? depth : 0;
            // Beyond the point where the flank reaches the centre's height the depth turns
            // negative, and such columns must not reduce the sum.
            sum += std::max(0.0, front);
        }
    return sum * tool.GetThickness() * tool.GetWidth() / kColumns / kColumns;
}

void AddShapedTools(std::vector<Case>& cases)
{
    const Diamond::Shape diamonds[] = {{}, {.clearanceAngle = 10, .rakeAngle = 0, .radiusType = Diamond::RT_LEFT},
        {.clearanceAngle = 10, .rakeAngle = 0, .radiusType = Diamond::RT_RIGHT}};
    for (const auto& shape : diamonds)
    {
        const auto diamond = misc::MakeAutoPointer<Diamond>(kHolder, kArbor, shape, kMetric);
        cases.push_back({diamond, kCuttingPart, GetNoseVolume(*diamond)});
    }

    // Without slopes and corners, what the arc takes off both sides is missing from a box.
    const qdSpeedShapeTool::Shape blade{.width = 10, .conicLength = 5, .arcRadius = 30, .depth = 10};
    // The area between the arc and its tangent over a depth of 10: the rectangle of 30 by 10 less
    // the integral of sqrt(900 - y * y), about 300 - 294.35 = 5.65. Taken off twice, it leaves
    // 88.70 of the 100, or 443.5 for a length of 5.
    const double missing = 30 * 10 - (30 * 30 * std::asin(1. / 3) + 10 * std::sqrt(800)) / 2;
    cases.push_back(
        {misc::MakeAutoPointer<qdSpeedShapeTool>(kHolder, kArbor, blade, kMetric), kAllParts, 5 * (100 - 2 * missing)});
}

void AddSaws(std::vector<Case>& cases)
{
    // The blade is 100 wide, 2 thick and 500 long. The area is worked out by the caller, as its
    // formula changes with the tip and flank.
    const auto add =
        [&](std::int32_t tip, std::int32_t flank, double cornerRadius, double straight, double upperWidth, double area)
    {
        cases.push_back({misc::MakeAutoPointer<qdChainSawTool>(
                             kHolder, cornerRadius, tip, flank, 100, 2, 500, straight, upperWidth, kMetric),
            kCuttingPart, 2 * area});
    };
    // What rounding takes off two square corners of 20: each loses 400 - 100 pi, together about
    // 171.7.
    const double corners = 2 * 20 * 20 * (1 - pi / 4);
    // Full width for the first 300, then a taper from 100 to 80, which is 90 wide on average over
    // the remaining 200.
    add(0, 0, 20, 300, 80, 100 * 300 + 90 * 200 - corners);
    add(0, 0, 20, 500, 100, 100 * 500 - corners); // straight up to the top
    // The round tip is a half disc with a radius of 20, or 200 pi. Above it the blade is 40 wide
    // for 280 and then widens to 80, 60 on average.
    add(1, 0, 20, 300, 80, pi * 200 + 40 * 280 + 60 * 200);
    // The other kind of flank, here with equal widths at both ends, so the area is that of the
    // straight blade.
    add(0, 1, 20, 300, 100, 100 * 500 - corners);
    add(1, 0, 500, 300, 80, pi * 500 * 500 / 2); // a half disc
}

void AddWires(std::vector<Case>& cases)
{
    // A wire that isn't endless loses 9 pi at a rounded end: the last 3 of the cylinder would hold
    // 27 pi, half a ball with a radius of 3 holds 18 pi.
    for (const bool isEndless : {false, true})
        cases.push_back({misc::MakeAutoPointer<qdWireTool>(6, 20, kMetric, isEndless), kCuttingPart,
            pi * 9 * 20 - (isEndless ? 0 : pi * 9)});
}

/// A mirrored copy of an insert beside it.
void AddGenericTool(std::vector<Case>& cases)
{
    const auto insert = qdToolToGenericToolConverter::Convert(qdTriangleTurningTool(kMetric));
    auto parts = insert->GetCuttingParts();
    // Both entries share one definition and differ only in their placement. Mirroring turns the
    // winding of the triangles around, so the mesh has to turn it back for the faces of the copy
    // to point outwards.
    parts.emplace_back(parts.front().first,
        misc::MakeAutoPointer<qdGenericTool::Placement>(GetMirrorMatrix<double>({1, 0, 0}, {100, 0, 0})));
    // The expected volume comes from the mesh itself, so this case shows only that the copy counts
    // as much as the first. The insert's own volume is checked among the inserts.
    const double volume = GetVolume(*CreateToolMesh(*insert, kCuttingPart, kFine));
    cases.push_back({misc::MakeAutoPointer<qdGenericTool>(qdGenericTool::HolderParts{}, qdGenericTool::ArborParts{},
                         qdGenericTool::NonCuttingParts{}, parts, kMetric),
        kAllParts, 2 * volume});
}

// Half the cross product of two edges is a triangle's area. Its length has no sign, so triangles
// of either winding add up.
double GetArea(const DoubleMesh& mesh)
{
    double area = 0;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
        area += Length(Cross(mesh.GetTriangleVertex(i, 1) - mesh.GetTriangleVertex(i, 0),
                    mesh.GetTriangleVertex(i, 2) - mesh.GetTriangleVertex(i, 0))) /
                2;
    return area;
}

TEST(CreateToolMesh, EnclosesEveryKindOfTool)
{
    std::vector<Case> cases;
    AddRevolvedTools(cases);
    AddInserts<qdDiamondTurningTool, qdGrooveTurningTool, qdHexagonalTurningTool, qdOctagonalTurningTool,
        qdRoundTurningTool, qdPentagonalTurningTool, qdSquareTurningTool, qdParallelogramTurningTool,
        qdTriangleTurningTool>(cases);
    AddShapedTools(cases);
    AddSaws(cases);
    AddWires(cases);
    AddGenericTool(cases);
    for (const auto& [tool, parts, volume] : cases)
    {
        SCOPED_TRACE(testing::Message() << typeid(*tool).name() << ", parts " << parts);
        constexpr double kTolerance = 0.001;
        const auto mesh = CreateToolMesh(*tool, parts, kTolerance);
        const Topology topology = GetTopology(GetCorners(*mesh));
        EXPECT_EQ(topology.badEdges, 0);
        // A closed surface without handles has the Euler number 2, so pieces may be several but
        // none may have a hole through it. A cavity adds a surface of its own, which is why one
        // piece can't be expected for all tools.
        EXPECT_EQ(topology.eulerNumber, 2 * topology.pieces);
        // A surface that is off by the tolerance changes the volume by about the tolerance times
        // the area, so the allowance grows with the tool.
        EXPECT_NEAR(GetVolume(*mesh), volume, kTolerance * GetArea(*mesh));
    }
}

TEST(CreateToolMesh, HasAllPartsOfInsertsInInches)
{
    const qdTriangleTurningTool insert(measures::qdMeasurable::Units::Inch);
    // The same tolerance for all parts splits the curves alike, so the volumes add up to within
    // rounding.
    const auto getVolume = [&](std::uint32_t parts) { return GetVolume(*CreateToolMesh(insert, parts, 0.001)); };
    EXPECT_GT(getVolume(kHolderPart), 0);
    EXPECT_NEAR(getVolume(kAllParts), getVolume(kCuttingPart) + getVolume(kHolderPart), kFine);
}

/// CAD systems give the corners of curved faces normals of their own.
TEST(CreateToolMesh, TurnsNormalsAtCornersWithTheirPart)
{
    const auto part = misc::MakeAutoPointer<DoubleMesh>(kMetric);
    part->GetPoints() = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    // Only the corner at vertex 2 uses the tilted normal; the others have the normal of the face.
    // This tells a normal that was turned from one that was worked out anew from the triangle.
    part->GetTriangles().push_back({.vertexIndices = {0, 1, 2}, .normalIndices = {0, 0, 1}, .normal = {0, 0, 1}});
    part->GetNormals() = {{0, 0, 1}, {0, 0.6, 0.8}};
    const auto definition = misc::MakeAutoPointer<qdCuttingPartDefinition<double>>(qdMeshSolidDefinition<double>(part));
    const std::pair<qdGenericTool::Placement, DoublePoint> cases[] = {
        {GetRotationMatrix<double>({1, 0, 0}, 90), {0, -0.8, 0.6}},
        {GetMirrorMatrix<double>({0, 1, 0}, {}), {0, -0.6, 0.8}},
    };
    for (const auto& [placement, expected] : cases)
    {
        const qdGenericTool tool(
            {}, {}, {}, {{definition, misc::MakeAutoPointer<qdGenericTool::Placement>(placement)}}, kMetric);
        const auto mesh = CreateToolMesh(tool, kAllParts, kFine);
        const auto& [corners, normals, normal] = mesh->GetTriangles()[0];
        // Mirroring may change the order of the corners, so the corner is found by its vertex and
        // not by its position.
        const auto bent = std::ranges::find(corners, 2u) - corners.begin();
        EXPECT_NEAR(Length(mesh->GetNormals()[normals[bent]] - expected), 0, 1e-9);
    }
}

/// Faces move by the growth, corners may move farther.
TEST(CreateToolMesh, GrowsAndShrinksEveryFace)
{
    // Among these are a tool that narrows upwards, extruded ones and one with a cavity, which has
    // to become smaller when the tool grows.
    const misc::qdAutoPointer<const qdTool> tools[] = {misc::MakeAutoPointer<qdSpherMill>(),
        misc::MakeAutoPointer<qdDoveMill>(), misc::MakeAutoPointer<qdTriangleTurningTool>(kMetric),
        misc::MakeAutoPointer<qdChainSawTool>(),
        misc::MakeAutoPointer<qdGenericRevolvedTool>(kHolder, kArbor, qdNonCuttingPartDefinition<double>(kMetric),
            qdCuttingPartDefinition<double>(MakeHollowSolid()), kMetric)};
    for (const auto& tool : tools)
        for (const double growth : {0.1, -0.1})
        {
            SCOPED_TRACE(testing::Message() << typeid(*tool).name() << ", growth " << growth);
            constexpr double kTolerance = 0.002;
            const auto original = CreateToolMesh(*tool, kCuttingPart, kTolerance);
            const auto grown = CreateToolMesh(*tool, kCuttingPart, kTolerance, growth);
            EXPECT_EQ(GetVolume(*grown) > GetVolume(*original), growth > 0);
            const TriangleTree surface(GetTriangles(*qdMeshHelper::ToFloatMesh(*original)));
            // Any start value well above the growth will do, as the minimum only goes down from
            // here.
            double nearest = 1;
            for (std::size_t i = 0; i < grown->GetTrianglesCount(); ++i)
            {
                const auto middle =
                    (grown->GetTriangleVertex(i, 0) + grown->GetTriangleVertex(i, 1) + grown->GetTriangleVertex(i, 2)) /
                    3.;
                // The middle of a triangle lies on its face, away from the corners. The smallest
                // distance of all is taken, since those next to edges may be larger than the
                // growth.
                nearest = std::min(nearest, surface.FindNearest(middle)->distance);
            }
            // Both surfaces may be off by the tolerance, hence twice its value. Distances have no
            // sign; the direction of the growth is checked by the volumes above.
            EXPECT_NEAR(nearest, 0.1, 2 * kTolerance);
        }
}

TEST(CreateToolMesh, GrowsPartsThatDontTouch)
{
    const qdEndMill tool(10, kHolder, 50, 30, kArbor, kMetric);
    for (const double growth : {0.0, 0.05, -0.05})
    {
        const auto getVolume = [&](std::uint32_t parts)
        { return GetVolume(*CreateToolMesh(tool, parts, 0.01, growth)); };
        // The non-cutting part is left out, which leaves a gap between the two. Meshing them
        // together must give the sum of both, so neither may be dropped or joined to the other.
        EXPECT_NEAR(getVolume(kCuttingPart | kArborPart) / (getVolume(kCuttingPart) + getVolume(kArborPart)), 1, 1e-3);
    }
}

/// Where its corners meet, the blade ends in an edge.
TEST(CreateToolMesh, ClosesSpeedShapesOfAllProportions)
{
    // width, length, corner radius, conic length, conic angle, ramp angle, arc radius, depth
    const qdSpeedShapeTool::Shape shapes[] = {{10, 0, 1, 5, 20, 5, 30, 10}, {10, 0, 1, 5, 20, 60, 30, 10},
        {10, 0, 1, 5, 0, -10, 30, 50}, {10, 0, 1, 5, 0, 0, 2, 50}, {10, 0, 4.9, 8, 0, 0, 8, 50},
        {10, 0, 5, 8, 0, 0, 8, 50}};
    for (const auto& shape : shapes)
    {
        const auto mesh = CreateToolMesh(qdSpeedShapeTool(kHolder, kArbor, shape, kMetric), kCuttingPart, 0.01);
        // No bad edges, one piece and the Euler number 2. With a corner radius of 5 the two
        // corners use up the whole width of 10, while 4.9 leaves a flat of 0.2 between them.
        EXPECT_EQ(GetTopology(GetCorners(*mesh)), (Topology{0, 1, 2}));
        EXPECT_GT(GetVolume(*mesh), 1);
    }
}

TEST(CreateToolMesh, RefusesWhatHasNoShape)
{
    // The texts are compared letter by letter, spaces included, so rewording a message means
    // changing it here too.
    EXPECT_EQ(GetError([] { CreateToolMesh(qdGenericSawingTool(kHolder, 5, kMetric), kAllParts, 0.01); }),
        "qdSawingToolMeshCreator: Not implemented!");
    // Besides the default shape: a negative arc, corners of 6 that don't fit twice into a width of
    // 10, and a conic angle beyond 90 degrees.
    const qdSpeedShapeTool::Shape shapes[] = {{}, {.width = 10, .conicLength = 5, .arcRadius = -1, .depth = 10},
        {.width = 10, .cornerRadius = 6, .conicLength = 5, .arcRadius = 30, .depth = 10},
        {.width = 10, .conicLength = 5, .conicAngle = 95, .arcRadius = 30, .depth = 10}};
    for (const auto& shape : shapes)
        EXPECT_EQ(GetError([&] { CreateToolMesh(qdSpeedShapeTool(kHolder, kArbor, shape, kMetric), kAllParts, 0.01); }),
            "The dimensions of the speed shape tool don't make a blade!");
    EXPECT_EQ(
        GetError([] { CreateToolMesh(qdChainSawTool(kHolder, 60, 0, 0, 100, 2, 500, 300, 80, kMetric), 1, 0.01); }),
        " Lower/ upper blade width is not big enough for the coll det tolernace.");
    // The negative growth shrinks the profile by far more than its radius.
    EXPECT_EQ(GetError([] { CreateToolMesh(qdEndMill(), kCuttingPart, 0.01, -100); }),
        "profile tolerance larger than toolRadius");
}
} // namespace
} // namespace cadcam
