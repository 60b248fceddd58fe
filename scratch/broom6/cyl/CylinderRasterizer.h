#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <optional>

namespace Verifier
{
/// Tells where upright lines pass through a cylinder.
class CylinderRasterizer
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    /// A negative height turns the cylinder to the other side of its base. Throws for one without axis, radius or
    /// height.
    CylinderRasterizer(const Point& axis, const Point& basePoint, float radius, float height);

    /// Normals point out of the cylinder and have any length.
    struct Hit
    {
        float entry;
        float exit;
        Point entryNormal;
        Point exitNormal;
    };

    /// Nothing where the line misses the cylinder.
    std::optional<Hit> IntersectNail(float x, float y) const;

private:
    static constexpr float kSmallest = 1e-6f;

    Point m_axis; ///< of length 1, never downwards
    Point m_base;
    Point m_top;
    float m_radius;
    float m_levelLength;    ///< of the axis seen from above
    Point m_levelDirection; ///< along which the axis then runs
};
} // namespace Verifier
