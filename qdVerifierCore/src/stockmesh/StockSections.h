#pragma once

#include "meshes/qdTMesh.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"

#include <vector>

/// Sections of a stock's mesh with planes, and the height of the stock above a region.
namespace Verifier::StockSections
{
using Point = cadcam::qdTPoint3d<float>;
using AlignedBox = geom::TAlignedBox3<float>;
using Region = std::vector<VerifierUtil::qdPolyLine3dTreeNode>;

struct Inexactness
{
    float ofFlatSides = 0; ///< how far the mesh strays from those that lie in a plane
    float ofOutlines = 0;  ///< points of outlines are left out if these then change by no more than that
};

/// Returns the section of a mesh with each of the planes `Dot(direction, point) == level`. Without a direction, all
/// sections are empty.
std::vector<Region> FindSections(const cadcam::qdTMesh<float>& mesh, const Point& direction,
    const std::vector<float>& levels, const Inexactness& allowed = {});

// The part of a box in which the mesh must be known for `FindSections` or `FindTop`. Invalid if there is none.
AlignedBox FindSpaceOfPlanes(const AlignedBox& box, const Point& direction, const std::vector<float>& levels);
AlignedBox FindSpaceOfRegion(const AlignedBox& box, const Point& direction, const Region& region);

struct Top
{
    float height = -3e38f; ///< this value means that there is no point
    Point point;
};

/// The highest point of the mesh within a region, and its height above a level. Heights are measured along the
/// direction, and the region extends endlessly along it. Throws if an outline of the region isn't closed.
Top FindTop(const cadcam::qdTMesh<float>& mesh, const Point& direction, float level, const Region& region);
} // namespace Verifier::StockSections
