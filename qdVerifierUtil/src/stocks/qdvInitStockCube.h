#pragma once

#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

namespace VerifierUtil
{
/// An upright box between two opposite corners.
class qdvInitStockCube : public qdvInitStockGeometry
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    qdvInitStockCube(const Point& corner, const Point& oppositeCorner)
        : qdvInitStockGeometry(Box(corner, oppositeCorner))
    {
    }

    const Point& GetMinimum() const { return GetBoundingBox().GetMinimum(); }
    const Point& GetMaximum() const { return GetBoundingBox().GetMaximum(); }

    void Accept(qdvInitStockGeometryVisitor& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qdvInitStockGeometry> Clone() const override
    {
        return misc::MakeAutoPointer<qdvInitStockCube>(*this);
    }
};
} // namespace VerifierUtil
