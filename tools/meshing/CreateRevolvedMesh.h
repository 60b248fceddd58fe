#pragma once

#include "geometry2d/qd2dPolyLine.h"
#include "meshes/qdTMesh.h"

namespace cadcam
{
/// The surface of an outline that is turned about the z axis: x is the radius, y the height. An open outline
/// ends on the axis. The mesh is closed, its normals point outwards, and it
/// strays from the round surface by no more than the tolerance. Empty for an outline that encloses nothing.
misc::qdAutoPointer<qdTMesh<double>> CreateRevolvedMesh(
    const qd2dPolyLine<double>& outline, double tolerance, measures::qdMeasurable::Units units);

/// The same with so many sides, for a closed outline that has the body to its left.
misc::qdAutoPointer<qdTMesh<double>> RevolveOutline(
    const qd2dPolyLine<double>& outline, int sideCount, measures::qdMeasurable::Units units);
} // namespace cadcam
