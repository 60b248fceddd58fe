#pragma once

#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

namespace VerifierUtil
{
/// A cylinder that stands on its base point and reaches as far as its height along the axis.
class qdvInitStockCylinder : public qdvInitStockKind<qdvInitStockCylinder>
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    /// The axis may have any length but 0.
    qdvInitStockCylinder(float radius, float height, const Point& axis, const Point& basePoint);

    float GetRadius() const { return m_radius; }
    float GetHeight() const { return m_height; }
    const Point& GetAxis() const { return m_axis; } ///< of length 1
    const Point& GetBasePoint() const { return m_basePoint; }

private:
    float m_radius;
    float m_height;
    Point m_axis;
    Point m_basePoint;
};
} // namespace VerifierUtil
