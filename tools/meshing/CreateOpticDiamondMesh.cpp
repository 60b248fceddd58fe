/*
 * Builds the nose or the shank of the insert as the convex body that lies behind a set of planes.
 * The part decides which planes bound it, every three of them are intersected, and the points
 * behind all planes go to a convex hull whose triangles become the mesh. Growth enters only as an
 * inset of the planes, before anything is intersected. The body is built for one hand and mirrored
 * at the end for the other.
 */
#include "tools/meshing/CreateOpticDiamondMesh.h"

#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "meshes/qdTriangleAccumulator.h"
#include "qdVerifierGeom/WMAdapter.h"
#include "qdverifiermath/Rounding.h"
#include "tools/shaped/OpticDiamondGeometry.h"
#include "tools/shaped/qdOpticDiamondTool.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
using namespace OpticDiamond;
using Planes = std::vector<Plane>;

constexpr double kRadians = std::numbers::pi / 180;

Edge GetEdge(const qdOpticDiamondTool& tool)
{
    return {tool.GetRadius(), tool.GetClearanceType() == qdOpticDiamondTool::CT_CONICAL,
        tool.GetClearanceAngle() * kRadians, tool.GetRakeAngle() * kRadians};
}

/// Planes that touch the clearance all along the cutting edge. An odd number, so that one of them touches its middle.
void AddFlanks(Planes& planes, const ClearanceSurface& surface, double includedAngle, double tolerance, double inset)
{
    constexpr double kWidestStep = 3 * kRadians;
    constexpr double kMost = 180;
    // A plane that moves by the inset along its normal shifts the edge by inset / cosine: with a
    // cosine of 0.5, an inset of 1 takes 2 off the radius.
    const double radius = surface.radius - inset / surface.flankCosine;
    const double step = radius > tolerance ? std::min(kWidestStep, GetArcStepAngle(tolerance, radius)) : kWidestStep;
    // Steps to each side of the middle. An angle of 40 degrees at the widest step of 3 gives 14,
    // so 29 planes from -40 to +40 degrees. The upper limit matters because GetCorners tries every
    // three planes: 361 flanks already make some 8 million triples.
    const int half = static_cast<int>(std::clamp(std::ceil(includedAngle / step), 1.0, kMost));
    for (int i = -half; i <= half; ++i)
        planes.push_back(BuildFlank(surface, includedAngle * i / half, inset).plane);
}

/// The corners of what lies behind all planes, each once.
std::vector<Vector> GetCorners(const Planes& planes)
{
    constexpr double kSameCorner = 1e-9;
    std::vector<Vector> corners;
    const auto addCorner = [&](const Vector& corner)
    {
        // A corner lies on three of these planes itself, so without the slack rounding could put
        // it in front of them.
        const bool isBody = std::ranges::all_of(
            planes, [&](const Plane& plane) { return Dot(plane.normal, corner) - plane.offset <= kRounding; });
        // Where more than three planes meet, several triples give the same corner.
        if (isBody &&
            std::ranges::none_of(corners, [&](const Vector& other) { return Length(corner - other) <= kSameCorner; }))
            corners.push_back(corner);
    };
    for (std::size_t i = 0; i < planes.size(); ++i)
        for (std::size_t j = i + 1; j < planes.size(); ++j)
            for (std::size_t k = j + 1; k < planes.size(); ++k)
                if (const auto corner = SolveThreePlanes(planes[i], planes[j], planes[k]))
                    addCorner(*corner);
    return corners;
}
} // namespace

misc::qdAutoPointer<qdTMesh<double>> CreateOpticDiamondMesh(
    const qdOpticDiamondTool& tool, std::uint32_t part, double tolerance, double growth)
{
    const double inset = -growth;
    const bool hasHalfEdge = tool.GetRadiusType() != qdOpticDiamondTool::RT_FULL;
    const Edge edge = GetEdge(tool);
    const ClearanceSurface surface = BuildClearanceSurface(edge);
    const double includedAngle = tool.GetIncludedAngle() * kRadians;
    const Faces faces = BuildToolPlanes(
        {includedAngle, tool.GetLength(), tool.GetWidth(), tool.GetThickness(), hasHalfEdge}, edge, surface, inset);

    const Plane& tip = faces[Tip];
    Planes planes{faces[Back], faces[RightSide], faces[hasHalfEdge ? Middle : LeftSide]};
    // Compared as a whole, not as a mask: anything but exactly kCuttingPart gives the shank. Nose
    // and shank meet in the tip plane, which the shank takes turned round, through the origin's
    // projection onto it.
    if (part == kCuttingPart)
        planes.insert(planes.end(), {faces[Rake], tip});
    else
        planes.insert(planes.end(), {faces[Top], faces[End], {-tip.normal, tip.Project({})}});
    AddFlanks(planes, surface, includedAngle, tolerance, inset);

    std::vector<Vector> hull;
    if (const std::vector<Vector> corners = GetCorners(planes); !corners.empty())
        WMAdapter::ConvexHull3d(corners, hull, 0.0);
    // The planes describe the full edge or the half that isn't mirrored. Mirroring in y turns
    // triangles inside out, so their second and third corners are swapped below.
    const bool isMirrored = tool.GetRadiusType() == qdOpticDiamondTool::RT_RIGHT;
    if (isMirrored)
        for (Vector& corner : hull)
            corner.y = -corner.y;

    qdTriangleAccumulator triangles(kMeshPrecision<double>);
    for (std::size_t i = 0; i < hull.size(); i += 3)
        triangles.AddTriangle(hull[i], hull[i + (isMirrored ? 2 : 1)], hull[i + (isMirrored ? 1 : 2)]);
    const auto mesh = misc::MakeAutoPointer<qdTMesh<double>>(tool.GetUnits());
    mesh->SetFromBuilder(triangles);
    mesh->UpdateAllTriangleNormals();
    return mesh;
}

qdTPoint3d<double> GetTopOfShank(const qdOpticDiamondTool& tool)
{
    // Growth has no part in this, so the arbor stays in its place when the shank grows.
    return {BuildClearanceSurface(GetEdge(tool)).point.x - tool.GetThickness(), 0, tool.GetLength()};
}
} // namespace cadcam
