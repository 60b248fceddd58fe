/*
 * Describes a box stock that has no fields of its own: its corners are read from the base's
 * bounding box, so the two can't disagree.
 */
#pragma once

#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

namespace VerifierUtil
{
/// An upright box between two opposite corners.
class qdvInitStockCube : public qdvInitStockKind<qdvInitStockCube>
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    qdvInitStockCube(const Point& corner, const Point& oppositeCorner) : qdvInitStockKind(Box(corner, oppositeCorner))
    {
    }

    const Point& GetMinimum() const { return GetBoundingBox().GetMinimum(); }
    const Point& GetMaximum() const { return GetBoundingBox().GetMaximum(); }
};
} // namespace VerifierUtil
