#pragma once

#include "meshes/qdTMesh.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"

#include <vector>

/// What parallel planes and regions in them tell of a stock.
namespace Verifier::StockSections
{
using Point = cadcam::qdTPoint3d<float>;
using AlignedBox = geom::TAlignedBox3<float>;
using Region = std::vector<VerifierUtil::qdPolyLine3dTreeNode>;

/// The section of a mesh with each plane whose points have that product with the direction. The lines may stray by the
/// tolerance where that saves points, and sides of the mesh that only rounding parts from the plane lie in it. A
/// direction of length 0 has no planes.
std::vector<Region> FindSections(
    const cadcam::qdTMesh<float>& mesh, const Point& direction, const std::vector<float>& levels, float tolerance);

// What part of a box matters for these questions. It isn't valid when none does.
AlignedBox FindSpaceOfPlanes(const AlignedBox& box, const Point& direction, const std::vector<float>& levels);
AlignedBox FindSpaceOfRegion(const AlignedBox& box, const Point& direction, const Region& region);

struct Top
{
    float height = -3e38f; ///< when there is none
    Point point;
};

/// How high the mesh reaches above a level, seen along the direction inside the region or on its border. Throws for a
/// region with an open line.
Top FindTop(const cadcam::qdTMesh<float>& mesh, const Point& direction, float level, const Region& region);
} // namespace Verifier::StockSections
