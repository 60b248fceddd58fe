#pragma once

#include "geometry2d/qd2dPolyLine.h"
#include "meshes/qdTMesh.h"

#include <cstdint>
#include <vector>

namespace WMAdapter
{
using PolyLines = std::vector<cadcam::qd2dPolyLine<double>>;
using Mesh = cadcam::qdTMesh<double>;

/// Where a point (x, y) of the plane comes to lie in space, with the coordinate c of the plane.
enum class qdMeshPlane : std::uint32_t
{
    Z, ///< (x, y, c)
    Y, ///< (x, c, y)
    X  ///< (c, x, y)
};

/// A flat mesh of what lies inside the first polyline and outside the others. Each triangle has points of its own and
/// runs counter-clockwise in the plane, clockwise when flipped. Empty for a region without area; throws as
/// `TriangulateContours`.
misc::qdAutoPointer<Mesh> CreatePlanarMesh(
    const PolyLines& region, double coordinate, Mesh::Units units, bool isFlipped, qdMeshPlane plane);

/// The same for outlines, holes, islands in them and so on, in any order.
misc::qdAutoPointer<Mesh> CreatePlanarMeshFromContours(
    const PolyLines& polyLines, double coordinate, Mesh::Units units, bool isFlipped, qdMeshPlane plane);
} // namespace WMAdapter
