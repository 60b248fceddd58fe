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
    NailLane columns;
    columns.fill(x);
    NailIntervals intervals;
    GetIntervals(columns.data(), 0, y, 1, intervals);
    return intervals.Get(0);
}

__attribute__((target_clones("avx2", "default"))) void qdvTiltedSolid::GetIntervals(
    const double* columns, double middle, double y, std::int32_t count, NailIntervals& intervals) const
{
    const double directionX = m_directionX; // the compiler must know that nothing changes them
    const double directionY = m_directionY;
    TiltedNails nails;
    nails.lean.fill(m_lean);
    nails.up.fill(m_axis.z);
    nails.count = RoundUp(count);
#pragma omp simd
    for (std::int32_t i = 0; i < nails.count; ++i)
    {
        const double x = columns[i] - middle;
        nails.along[i] = x * directionX + y * directionY;
        nails.side[i] = y * directionX - x * directionY;
    }
    PierceSolid(*m_solid, nails, intervals);
}

namespace
{
using Vector = qdvTiltedSolid::Vector;

/// A point of the surface, and the parts of its normal: along the axis, and along the way from there to the point.
struct SurfacePoint
{
    double height; ///< along the axis
    Vector outwards;
    double distance;
    double normalUp = 0;
    double normalOut = 0;

    /// It ends a nail, and may be seen from any place on the axis. At a rim, nails meet the side that faces them more.
    __attribute__((always_inline)) SurfacePoint(
        const qdvConvexSolid& solid, const Vector& axis, const Vector& point, bool isUpper, double place, double near)
    {
        const double above = Dot(point, axis);
        height = above + place;
        outwards = point - axis * above;
        distance = Length(outwards);
        const double side = (axis.z > 0) == isUpper ? 1 : -1; // only one of the outer discs looks that way
        const qdvConvexSolid::Disc& disc = side > 0 ? solid.GetDiscs().back() : solid.GetDiscs().front();
        const bool facesNails = std::abs(axis.z) * distance > (isUpper ? outwards.z : -outwards.z);
        if (std::abs(axis.z) > kUpright && side * (height - disc.height) >= -near && // nails along it don't end there
            distance < disc.radius + (facesNails ? near : -near))
            normalUp = side;
        else
        {
            const qdvConvexSolid::Wall& wall = solid.GetWalls()[solid.FindWall(height)];
            normalUp =
                wall.IsArc() ? std::clamp((height - wall.centerHeight) / wall.arcRadius, -1.0, 1.0) : wall.lowerSine;
            normalOut = distance > 0 ? std::sqrt(1 - normalUp * normalUp) / distance : 0;
        }
    }

    Vector GetNormal(const Vector& axis) const { return outwards * normalOut + axis * normalUp; }
};
} // namespace

Vector qdvTiltedSolid::GetNormal(const Vector& point, bool isUpper) const
{
    constexpr double kNear = 0.05 / kOverlap; // in nail distances: so far ways before may have put the nail's end off
    return SurfacePoint(*m_solid, m_axis, point, isUpper, 0, kNear * m_solid->GetOverlap()).GetNormal(m_axis);
}

Vector qdvTiltedSolid::GetNormalOfWay(const qdvConvexSolid& solid, const Vector& axis, const Vector& fromPivot,
    const Vector& way, bool isUpper, bool isOnWay, double near)
{
    constexpr double kFaceAlong = 0.06; // the cosine to normals of what faces leave, but for rounding
    constexpr double kWallAlong = 0.25; // the same of walls: nails meet those of narrow tips inexactly
    constexpr double kSlowest = 0.03;   // the same where a surface or a rim still passes nails
    constexpr double kBetween = 0.07;   // the sine by which normals of rims may seem to lean too far
    const SurfacePoint point(solid, axis, fromPivot, isUpper, solid.GetPivot(), near);
    const double upwards = Dot(way, axis);
    const double outwards = Dot(way, point.outwards);
    const double passed = upwards * point.normalUp + outwards * point.normalOut;
    const double length = std::max(Length(way), kParallel);
    const bool slides = std::abs(passed) < (point.normalOut == 0 ? kFaceAlong : kWallAlong) * length;

    // The slower a surface passes the nail, the farther it goes on to its rim before the nail's end is off by more. Two
    // steps may leave that out.
    constexpr double kSteps = 1.5;
    Vector across = point.outwards * upwards - axis * outwards; // square to the way and to rims
    const double toRim = Length(across) / std::max(point.distance, kParallel);
    const bool passes = std::abs(passed) >= kSlowest * length;
    const double unseen = passes ? kSteps * near * std::max(toRim / std::abs(passed), 1.0) : near;
    if (const auto rim = solid.FindRim(point.height, point.distance, slides || !isOnWay ? unseen : near + length))
    {
        // Between the normals of what meets there.
        across = cadcam::Normalized(across);
        const double side = Dot(across, point.outwards * (rim->x / point.distance) + axis * rim->y);
        if (toRim > kSlowest * length && std::abs(side) > Dot(*rim, *rim) / 2 - kBetween)
            return side < 0 ? -across : across;
    }
    const Vector normal = point.GetNormal(axis);
    return slides && isOnWay ? cadcam::Normalized(normal - way * (passed / (length * length))) : normal;
}
} // namespace Verifier::SI
