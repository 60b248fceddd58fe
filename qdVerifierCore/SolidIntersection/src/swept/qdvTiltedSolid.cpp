#include "qdVerifierCore/SolidIntersection/src/swept/qdvTiltedSolid.h"

#include "qdVerifierCore/SolidIntersection/src/swept/RoundUp.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
qdvTiltedSolid::qdvTiltedSolid(const qdvConvexSolid& solid, const Vector& axis)
    : m_solid(&solid), m_axis(cadcam::Normalized(axis))
{
    if (m_axis == Vector{})
        m_axis = {0, 0, 1};
    m_lean = std::hypot(m_axis.x, m_axis.y);
    if (m_lean <= kParallel)
        return;
    m_directionX = m_axis.x / m_lean;
    m_directionY = m_axis.y / m_lean;
}

double qdvTiltedSolid::GetReach(double lean) const
{
    return m_solid->GetHalfHeight() * std::abs(lean) +
           m_solid->GetLargestRadius() * std::sqrt(std::max(1 - lean * lean, 0.0));
}

qdvTiltedSolid::Shadow qdvTiltedSolid::GetShadow(const Vector& way, const Range<double>& heights, double room) const
{
    const double radius = m_solid->GetLargestRadius() + room;
    const double end = m_solid->GetHalfHeight();
    const Range<double> rise = MakeRange(0.0, way.z);
    Range<double> upAxis{-end, end};
    const double above = radius * m_lean + room;
    Clip(upAxis, 0.0, m_axis.z, {heights.first - rise.last - above, heights.last - rise.first + above});
    const double around = radius * std::abs(m_axis.z) + room;
    const Range<double> along = MakeRange(0.0, way.x * m_directionX + way.y * m_directionY);
    const Range<double> beside = MakeRange(0.0, way.y * m_directionX - way.x * m_directionY);
    return {Band({0, m_directionX, m_directionY}), Band({0, -m_directionY, m_directionX}),
        {along.first + upAxis.first * m_lean - around, along.last + upAxis.last * m_lean + around},
        {beside.first - radius, beside.last + radius}};
}

qdvNailInterval qdvTiltedSolid::GetInterval(double x, double y) const
{
    NailIntervals intervals;
    GetIntervals(&x, 0, y, 1, intervals);
    return intervals.Get(0);
}

void qdvTiltedSolid::GetIntervals(
    const double* columns, double middle, double y, std::int32_t count, NailIntervals& intervals) const
{
    TiltedNails nails;
    nails.lean.fill(m_lean);
    nails.up.fill(m_axis.z);
    nails.count = RoundUp(count);
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double x = columns[std::min(i, count - 1)] - middle;
        nails.along[i] = x * m_directionX + y * m_directionY;
        nails.side[i] = y * m_directionX - x * m_directionY;
    }
    PierceSolid(*m_solid, nails, intervals);
}

namespace
{
using Vector = qdvTiltedSolid::Vector;

/// A point, seen from an axis through the solid's middle.
struct PointAtAxis
{
    PointAtAxis(const Vector& axis, const Vector& point)
        : height(Dot(point, axis)), outwards(point - axis * height), distance(Length(outwards))
    {
    }

    double height;
    Vector outwards;
    double distance;
};

inline Vector FindNormal(const qdvConvexSolid& solid, const Vector& axis, const PointAtAxis& point, double near)
{
    const auto& [height, outwards, distance] = point;
    const auto& discs = solid.GetDiscs();
    if (height <= discs.front().height + near && distance < discs.front().radius - near)
        return -axis;
    if (height >= discs.back().height - near && distance < discs.back().radius - near)
        return axis;

    const qdvConvexSolid::Wall& wall = solid.GetWalls()[solid.FindWall(height)];
    const double sine =
        wall.IsArc() ? std::clamp((height - wall.centerHeight) / wall.arcRadius, -1.0, 1.0) : wall.lowerSine;
    const Vector radial = distance > 0 ? outwards / distance : Vector{};
    return radial * std::sqrt(1 - sine * sine) + axis * sine;
}
} // namespace

Vector qdvTiltedSolid::GetNormal(const qdvConvexSolid& solid, const Vector& axis, const Vector& point, double near)
{
    return FindNormal(solid, axis, PointAtAxis(axis, point), near);
}

Vector qdvTiltedSolid::GetNormalOfWay(
    const qdvConvexSolid& solid, const Vector& axis, const Vector& point, const Vector& way, double near)
{
    constexpr double kAlong = 0.1; // the cosine to normals of what the solid leaves, but for rounding
    const PointAtAxis place(axis, point);
    const Vector normal = FindNormal(solid, axis, place, near);
    const double square = std::max(Dot(way, way), kParallel * kParallel);
    const double passed = Dot(normal, way);
    if (passed * passed < kAlong * kAlong * square)
        return normal - way * (passed / square);

    const auto& [height, outwards, distance] = place;
    if (!solid.IsAtRim(height, distance))
        return normal;
    const Vector across = cadcam::Normalized(Cross(Cross(axis, outwards), way));
    const Vector middle = outwards * solid.GetHalfHeight() + axis * (height * distance);
    return Dot(across, middle) < 0 ? -across : across;
}
} // namespace Verifier::SI
