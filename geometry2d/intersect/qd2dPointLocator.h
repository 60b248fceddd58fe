#pragma once

#include "geometry2d/intersect/qd2dPointLocation.h"
#include "geometry2d/intersect/qdBoundingBoxesTree.h"
#include "geometry2d/qd2dContour.h"

#include <vector>

namespace cadcam
{
/// Tells of many points whether they lie in the area that closed contours bound together; one within another is a hole,
/// one within that an island.
class qd2dPointLocator
{
public:
    explicit qd2dPointLocator(const std::vector<qd2dContour<double>>& boundary);

    qd2dLocation GetLocation(const qdTPoint2d<double>& point, double tolerance) const;

private:
    using Pieces = std::vector<qd2dContour<double>::Element>;

    Pieces m_pieces; ///< lines, and arcs that don't turn back
    qdBoundingBoxesTree m_tree;
};
} // namespace cadcam
