#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"

#include "foundation/Require.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>

namespace VerifierUtil
{
namespace
{
using Point = qdvInitStockCylinder::Point;

/// An axis that was normalized before stays the same to the last bit, so loaded stocks are equal to saved ones.
Point NormalizeAxis(const Point& axis)
{
    const float length = Length(axis);
    misc::Require(length > 0, "Cannot define cylinder-stock with zero axis!");
    return std::abs(length - 1) < Verifier::Math::Epsilon() ? axis : axis / length;
}
} // namespace

qdvInitStockCylinder::qdvInitStockCylinder(float radius, float height, const Point& axis, const Point& basePoint)
    : m_radius(radius), m_height(height), m_axis(NormalizeAxis(axis)), m_basePoint(basePoint)
{
    // The faces are discs, which reach least where the axis points.
    const auto getReach = [this](float axisComponent)
    { return std::abs(m_radius) * std::sqrt(std::max(0.0f, 1 - axisComponent * axisComponent)); };
    const Point reach{getReach(m_axis.x), getReach(m_axis.y), getReach(m_axis.z)};
    const Point topPoint = basePoint + m_axis * height;

    Box box(basePoint - reach, basePoint + reach);
    box.Extend(Box(topPoint - reach, topPoint + reach));
    SetBoundingBox(box);
}
} // namespace VerifierUtil
