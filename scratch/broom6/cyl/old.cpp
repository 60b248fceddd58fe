/*
 * Finds where an upright line enters and leaves a cylinder with flat ends, and the normals there.
 * The constructor brings the axis to length 1, pointing up or level, with m_base at its lower end.
 * IntersectNail relies on that: it cuts the endless cylinder first, then lets the base cap only
 * the entry and the top only the exit.
 */
#include "CylinderRasterizer.h"

#include "foundation/qdException.h"

#include <cmath>

namespace Verifier
{
CylinderRasterizer::CylinderRasterizer(const Point& axis, const Point& basePoint, float radius, float height)
    : m_radius(std::abs(radius))
{
    // Compares the squared length, so axes up to about 0.001 long are refused. The negated test
    // also catches NaN.
    if (!(Dot(axis, axis) > kSmallest))
        misc::ThrowException("Cannot rasterize cylinder with zero cylinder-axis!");
    if (!(m_radius > kSmallest))
        misc::ThrowException("Cannot rasterize cylinder with zero radius!");
    if (!(std::abs(height) > kSmallest))
        misc::ThrowException("Cannot rasterize cylinder with zero height!");

    m_axis = Normalized(axis);
    m_base = basePoint;
    m_top = basePoint + m_axis * height;
    // m_top is already placed with the old sign, so the axis now runs from m_base to m_top again.
    if (height < 0)
        m_axis = -m_axis;
    if (m_axis.z < 0)
    {
        m_axis = -m_axis;
        std::swap(m_base, m_top);
    }

    m_levelLength = std::hypot(m_axis.x, m_axis.y);
    if (m_levelLength > kSmallest)
        m_levelDirection = {m_axis.x / m_levelLength, m_axis.y / m_levelLength, 0};
}

std::optional<CylinderRasterizer::Hit> CylinderRasterizer::IntersectNail(float x, float y) const
{
    const Point fromBase{x - m_base.x, y - m_base.y, 0};
    const float along = Dot(m_levelDirection, fromBase);
    const Point beside = fromBase - m_levelDirection * along;
    const float squaredDistance = Dot(beside, beside);
    if (squaredDistance > m_radius * m_radius)
        return {};
    // An upright axis has no level direction, and the division by m_levelLength below would fail.
    if (m_levelLength <= kSmallest)
        return Hit{m_base.z, m_top.z, {0, 0, -1}, {0, 0, 1}};

    // The line enters and leaves through the side, unless an end of the cylinder comes first.
    const float halfWidth = std::sqrt(m_radius * m_radius - squaredDistance);
    const float middle = m_base.z + along * m_axis.z / m_levelLength;
    const Point upwards{
        -m_axis.z * m_levelDirection.x, -m_axis.z * m_levelDirection.y, m_levelLength}; ///< across the axis
    Hit hit{middle - halfWidth / m_levelLength, middle + halfWidth / m_levelLength, beside - upwards * halfWidth,
        beside + upwards * halfWidth};

    const auto getDistance = [&](float height, const Point& end) { return Dot(m_axis, Point{x, y, height} - end); };
    const auto findHeight = [&](const Point& end)
    { return end.z - (m_axis.x * (x - end.x) + m_axis.y * (y - end.y)) / m_axis.z; };
    const bool isLevel = m_axis.z <= kSmallest;
    if (getDistance(hit.entry, m_base) < -kSmallest)
    {
        // A level axis gives the same distance at any height, so the whole line lies beyond this
        // end; findHeight would divide by zero.
        if (isLevel)
            return {};
        hit.entry = findHeight(m_base);
        hit.entryNormal = -m_axis;
    }
    if (getDistance(hit.exit, m_top) > kSmallest)
    {
        if (isLevel)
            return {};
        hit.exit = findHeight(m_top);
        hit.exitNormal = m_axis;
    }
    // The line meets the end planes outside the side. An entry beyond the top also lands here, as
    // its exit was lowered to the top.
    if (hit.entry > hit.exit)
        return {};
    return hit;
}
} // namespace Verifier
