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

qdvTiltedSolid::Shadow qdvTiltedSolid::GetShadow(const Vector& path, const Range<double>& heights, double room) const
{
    const double radius = m_solid->GetLargestRadius() + room;
    const double end = m_solid->GetHalfHeight();
    const Range<double> rise = MakeRange(0.0, path.z);
    Range<double> upAxis{-end, end};
    const double above = radius * m_lean + room;
    Clip(upAxis, 0.0, m_axis.z, {heights.first - rise.last - above, heights.last - rise.first + above});
    const double around = radius * std::abs(m_axis.z) + room;
    const Range<double> along = MakeRange(0.0, path.x * m_directionX + path.y * m_directionY);
    const Range<double> beside = MakeRange(0.0, path.y * m_directionX - path.x * m_directionY);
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
    const double directionX = m_directionX; // copies let the compiler vectorize the loop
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

/// A point of a solid's surface, with its normal as `outwards * normalOut + axis * normalUp`.
struct SurfacePoint
{
    double height;   ///< along the axis, from the solid's middle
    Vector outwards; ///< from the axis to the point
    double distance; ///< the length of `outwards`
    double normalUp = 0;
    double normalOut = 0;

    /// `point` is where a nail enters or leaves the solid, relative to the point of the axis at the height `place`.
    /// Within `near` of the edge between a wall and an outer disc, the one that faces the nail more counts.
    __attribute__((always_inline)) SurfacePoint(
        const qdvConvexSolid& solid, const Vector& axis, const Vector& point, bool isUpper, double place, double near)
    {
        const double above = Dot(point, axis);
        height = above + place;
        outwards = point - axis * above;
        distance = Length(outwards);
        const double side = (axis.z > 0) == isUpper ? 1 : -1; // the outer disc on which such nails can end
        const qdvConvexSolid::Disc& disc = side > 0 ? solid.GetDiscs().back() : solid.GetDiscs().front();
        const bool facesNails = std::abs(axis.z) * distance > (isUpper ? outwards.z : -outwards.z);
        if (std::abs(axis.z) > kUpright && side * (height - disc.height) >= -near && // no nail ends on a vertical disc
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
    constexpr double kNear =
        0.05 / kOverlap; // 0.05 nail distances: earlier steps may have moved the nail's end by this
    return SurfacePoint(*m_solid, m_axis, point, isUpper, 0, kNear * m_solid->GetOverlap()).GetNormal(m_axis);
}

/// The surface that a solid leaves is the envelope of its positions. Its normal is at right angles to the movement, and
/// is one of these:
///
/// - The normal of a wall or a disc that slides along the surface.
/// - Near an edge, the direction at right angles to both the edge and the movement. The edge leaves the surface if this
///   direction lies between the normals beside the edge.
/// - At the start and the end of a path, the normal of the solid itself.
///
/// Points where nails end are only exact within `near`, so all comparisons are tolerant.
Vector qdvTiltedSolid::GetSweptNormal(const qdvConvexSolid& solid, const Vector& axis, const Vector& fromPivot,
    const Motion& motionOfSolid, bool isUpper, bool isOnPath, double near)
{
    const auto& [passing, turning] = motionOfSolid;
    const Vector motion = passing + turning * Dot(axis, fromPivot) - axis * Dot(turning, fromPivot); // at the point
    // Cosines between normals and the movement.
    constexpr double kFaceAlong = 0.06; // an outer disc slides along its own plane if it is smaller
    constexpr double kWallAlong = 0.25; // the same for walls; larger, as points on narrow tips are less exact
    constexpr double kSlowest = 0.03;   // surfaces and edges don't pass the nail any more if it is smaller
    constexpr double kBetween = 0.07;   // how far an edge's normal may lie outside of the normals beside the edge
    const SurfacePoint point(solid, axis, fromPivot, isUpper, solid.GetPivot(), near);
    const double upwards = Dot(motion, axis);
    const double outwards = Dot(motion, point.outwards);
    const double passed = upwards * point.normalUp + outwards * point.normalOut;
    const double length = std::max(Length(motion), kParallel);
    const bool slides = std::abs(passed) < (point.normalOut == 0 ? kFaceAlong : kWallAlong) * length;

    // How far away an edge may seem that really leaves the surface. If a surface passes the nail slowly, it can move on
    // as far as its edge while the nail's end changes by less than `near`. The errors of two steps can add up.
    constexpr double kSteps = 1.5;
    Vector across = point.outwards * upwards - axis * outwards; // at right angles to the movement and to edges
    const double toRim = Length(across) / std::max(point.distance, kParallel);
    const bool passes = std::abs(passed) >= kSlowest * length;
    const double unseen = passes ? kSteps * near * std::max(toRim / std::abs(passed), 1.0) : near;
    if (const auto rim = solid.FindRim(point.height, point.distance, slides || !isOnPath ? unseen : near + length))
    {
        across = cadcam::Normalized(across);
        const double side = Dot(across, point.outwards * (rim->x / point.distance) + axis * rim->y);
        const double leastSide = Dot(*rim, *rim) / 2; // for the normals beside the edge themselves
        if (toRim > kSlowest * length && std::abs(side) > leastSide - kBetween)
            return side < 0 ? -across : across;
    }
    const Vector normal = point.GetNormal(axis);
    return slides && isOnPath ? cadcam::Normalized(normal - motion * (passed / (length * length))) : normal;
}
} // namespace Verifier::SI
