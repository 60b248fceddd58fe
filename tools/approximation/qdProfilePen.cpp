/*
 * Builds a contour piece by piece, each starting at the stored position. A skipped step doesn't
 * move that position, so the next piece still joins exactly.
 */
#include "tools/approximation/qdProfilePen.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "qdverifiermath/MATH.h"

namespace cadcam
{
namespace
{
constexpr double kShortestStep = 1e-9;
}

void qdProfilePen::LineTo(const Point& end)
{
    if (Length(end - m_position) <= kShortestStep)
        return;
    m_contour.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(m_position, end));
    m_position = end;
}

void qdProfilePen::LineTo(const Point& end, double maxHeight)
{
    if (end.y <= maxHeight)
        return LineTo(end);
    // From (0, 0) towards (4, 8) with a limit of 2, the line ends at (1, 2). At or above the limit
    // nothing is drawn, which also keeps the divisor above zero.
    if (m_position.y < maxHeight)
        LineTo(
            {m_position.x + (end.x - m_position.x) * (maxHeight - m_position.y) / (end.y - m_position.y), maxHeight});
}

void qdProfilePen::ArcTo(const Point& center, const Point& end, bool isClockwise)
{
    if (Length(end - m_position) <= kShortestStep)
        return;
    m_contour.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(center, m_position, end, isClockwise));
    m_position = end;
}

void qdProfilePen::RoundCorner(double radius, double flankAngle)
{
    // From (3, 0), radius 2 and 90 degrees give the centre (3, 2) and the end (5, 2).
    const Point center = m_position + Point{0, radius};
    ArcTo(center, center + Point{MATH::SinDeg(flankAngle), -MATH::CosDeg(flankAngle)} * radius);
}
} // namespace cadcam
