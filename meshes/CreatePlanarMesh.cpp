/*
 * Builds a flat triangle mesh at a fixed coordinate from closed polylines. Loose contours are
 * first sorted into regions; each region is put in outline-first order, triangulated by itself and
 * merged into one mesh. The order matters because `CreatePlanarMesh` knows the outline only by its
 * first place.
 */
#include "meshes/CreatePlanarMesh.h"

#include "geometry2d/regions/TriangulateContours.h"
#include "geometry2d/regions/qd2dMultipleClosedPolyLine.h"
#include "meshes/qdTriangleAccumulator.h"
#include "qdverifiermath/PlaceOnAxis.h"
#include "qdverifiermath/Rounding.h"

namespace WMAdapter
{
namespace
{
using cadcam::qd2dMultipleClosedPolyLine;

/// The polylines with the outline first.
PolyLines GetOutlineAndHoles(const qd2dMultipleClosedPolyLine& region)
{
    PolyLines polyLines;
    // Holes go to the end and the outline to the front, so it comes first even if the region lists
    // it last.
    for (std::size_t i = 0; i < region.GetCount(); ++i)
        polyLines.insert(region.IsHole(i) ? polyLines.end() : polyLines.begin(), region.GetContour(i));
    return polyLines;
}
} // namespace

misc::qdAutoPointer<Mesh> CreatePlanarMesh(
    const PolyLines& region, double coordinate, Mesh::Units units, bool isFlipped, qdMeshPlane plane)
{
    // The enumerators run against the axes: Z (0) gives axis 2, Y (1) gives 1 and X (2) gives 0.
    const int axis = static_cast<int>(qdMeshPlane::X) - static_cast<int>(plane);
    cadcam::qdTriangleAccumulator triangles(cadcam::kRounding);
    for (const auto& [corners] : TriangulateContours(region))
    {
        const auto lift = [&](int corner) { return cadcam::PlaceOnAxis(axis, coordinate, corners[corner]); };
        triangles.AddTriangle(lift(0), lift(isFlipped ? 2 : 1), lift(isFlipped ? 1 : 2));
    }
    return misc::MakeAutoPointer<Mesh>(triangles.GetPoints(), triangles.GetTriangles(), units);
}

misc::qdAutoPointer<Mesh> CreatePlanarMeshFromContours(
    const PolyLines& polyLines, double coordinate, Mesh::Units units, bool isFlipped, qdMeshPlane plane)
{
    const auto mesh = misc::MakeAutoPointer<Mesh>(units);
    for (const auto& region : qd2dMultipleClosedPolyLine::BuildRegions(polyLines, true))
        mesh->Merge(*CreatePlanarMesh(GetOutlineAndHoles(region), coordinate, units, isFlipped, plane));
    return mesh;
}
} // namespace WMAdapter
