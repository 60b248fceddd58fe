/*
 * Converts between points and angle, radius and height about an axis. The constructor builds three
 * perpendicular directions from the normal and the start, and both conversions rely on them.
 */
#include "qdVerifierUtil/src/moves/qdvTurnPath.h"

#include "foundation/qdException.h"

#include <string>

namespace VerifierUtil
{
qdvTurnPath::qdvTurnPath(const Point& center, const Point& normal, const Point& start, const char* caller)
{
    constexpr float kShortestNormalSquared = 1e-12f;
    // Negated, so that a normal with a component that is no number is refused as well.
    if (!(Dot(normal, normal) > kShortestNormalSquared))
        misc::ThrowException((std::string(caller) + ": CirclePlaneNormal must not be zero!").c_str());

    m_axis = Normalized(normal);
    const Point arm = start - center;
    const Point radial = arm - m_axis * Dot(arm, m_axis);
    m_center = start - radial; // at its height, so that rounding leaves level arcs level
    m_radius = Length(radial);
    m_toStart = Normalized(radial);
    // Axis cross start direction points counterclockwise, which makes positive angles run that
    // way.
    m_ahead = Cross(m_axis, m_toStart);
}

qdvTurnPath::Point qdvTurnPath::GetPoint(float sine, float cosine, float radius, float height) const
{
    return m_center + (m_toStart * cosine + m_ahead * sine) * radius + m_axis * height;
}

qdvTurnPath::Coordinates qdvTurnPath::GetCoordinates(const Point& point) const
{
    const Point arm = point - m_center;
    const float height = Dot(arm, m_axis);
    const Point radial = arm - m_axis * height;
    return {std::atan2(Dot(radial, m_ahead), Dot(radial, m_toStart)), Length(radial), height};
}
} // namespace VerifierUtil
