#include "qdVerifierCore/SolidIntersection/src/swept/MovingSolid.h"

#include "qdVerifierCore/SolidIntersection/src/swept/RoundUp.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
/// The nails of some samples as seen from the solid at their times.
struct MovingSolid::View
{
    TiltedNails nails;
    NailLane alongs; ///< from the solid's middle, along the path and beside it
    NailLane besides;
    NailLane heights;  ///< Z of the solid's middle
    NailLane advances; ///< how fast the solid moves in the direction of its axis
};

void MovingSolid::Set(
    const qdvConvexSolid& solid, const Path& path, const Vector& axisHalfWay, const TurningAxis& axis, double room)
{
    m_solid = &solid;
    m_path = path;
    m_axisHalfWay = axisHalfWay;
    m_axis = axis;
    m_room = room;
}

/// If the solid turns, nails are moved a little towards its middle, so that it also covers those that it just touches.
template <class GetAxis>
inline __attribute__((always_inline)) void MovingSolid::Look(const NailLane& alongs, const NailLane& besides,
    const NailSamples& samples, const GetAxis& getAxis, View& view) const
{
    constexpr double kNearest = 0.9;
    const double off = m_axis.turn == Vector{} ? 0 : m_room;
    const double nearer = std::max(1 - off / m_solid->GetBoundingRadius(), kNearest);
    const double nearerAside = std::max(1 - off / m_solid->GetLargestRadius(), kNearest);
    const Vector axis = m_axisHalfWay; // copies let the compiler vectorize the loop
    const Path path = m_path;
    const double pivot = m_solid->GetPivot();
    TiltedNails& nails = view.nails;
    const std::int32_t count = nails.count;
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double time = samples.times[i];
        const Vector now = getAxis(time);
        const double lean = std::sqrt(now.x * now.x + now.y * now.y);
        const bool leans = lean > kParallel;
        const double scale = 1 / (leans ? lean : 1);
        const double leanX = scale * (leans ? now.x : 1);
        const double leanY = scale * (leans ? now.y : 0);
        const double x = alongs[samples.lanes[i]] - path.length * time - (axis.x - now.x) * pivot;
        const double y = besides[samples.lanes[i]] - (axis.y - now.y) * pivot;
        nails.lean[i] = lean;
        nails.up[i] = now.z;
        nails.along[i] = (x * leanX + y * leanY) * nearer;
        nails.side[i] = (y * leanX - x * leanY) * nearerAside;
        view.heights[i] = path.startZ + path.rise * time + (axis.z - now.z) * pivot;
        view.alongs[i] = x;
        view.besides[i] = y;
        view.advances[i] = path.length * now.x + path.rise * now.z;
    }
}

namespace
{
/// The normals of the solid's walls at points of its surface: their sines along the axis, and cosines away from it.
inline __attribute__((always_inline)) void FindNormals(const qdvConvexSolid& solid, const NailLane& heights,
    const NailLane& radii, std::int32_t count, NailLane& sines, NailLane& cosines)
{
    const auto& discs = solid.GetDiscs();
    for (std::size_t j = 0; j + 1 < discs.size(); ++j)
    {
        const qdvConvexSolid::Wall wall = solid.GetWalls()[j];
        const double bottom = j == 0 ? -qdvNailInterval::kFar : discs[j].height;
        const double scale = wall.IsArc() ? 1 / wall.arcRadius : 0;
        const double sine = wall.IsArc() ? -wall.centerHeight * scale : wall.lowerSine;
        const double cosine = wall.IsArc() ? -wall.centerDistance * scale : std::sqrt(1 - sine * sine);
#pragma omp simd
        for (std::int32_t i = 0; i < count; ++i)
        {
            const bool isAbove = heights[i] > bottom;
            sines[i] = isAbove ? heights[i] * scale + sine : sines[i];
            cosines[i] = isAbove ? radii[i] * scale + cosine : cosines[i];
        }
    }
}
} // namespace

/// An end of an interval moves along its nail as fast as the surface passes there: by the speed of the surface along
/// its normal, divided by the normal's part along the nail.
///
/// At the edge between a wall and an outer disc, both surfaces pass the nail. There are two cases in which the end is
/// farthest just now, so that its speed is 0:
///
/// - Both surfaces bound this end, and would move it in opposite directions.
/// - Each surface bounds another end, so that the nail only grazes the edge, and the solid is about to leave the nail.
inline __attribute__((always_inline)) void MovingSolid::FindSpeeds(const View& view, NailSamples& samples) const
{
    const TiltedNails& nails = view.nails;
    const NailIntervals& pierced = samples.intervals;
    const std::int32_t count = nails.count;
    NailLane ends;
    NailLane ups; // along the axis, from the solid's middle
    NailLane radii;
    NailLane sines;
    NailLane cosines;
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        ends[i] = samples.sides[i] > 0 ? pierced.high[i] : pierced.low[i];
        const double across = nails.up[i] * nails.along[i] - nails.lean[i] * ends[i];
        ups[i] = nails.lean[i] * nails.along[i] + nails.up[i] * ends[i];
        radii[i] = std::sqrt(across * across + nails.side[i] * nails.side[i]);
    }
    FindNormals(*m_solid, ups, radii, count, sines, cosines);
    const Path path = m_path; // copies let the compiler vectorize the loop
    const Vector turn = m_axis.turn;
    const double pivot = m_solid->GetPivot();
    const double halfHeight = m_solid->GetHalfHeight();
    const double lowerRadius = m_solid->GetDiscs().front().radius;
    const double upperRadius = m_solid->GetDiscs().back().radius;
    const double near = m_room + GetTurnAccuracy(*m_solid);
    const double square = Dot(turn, turn);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        // The velocity of the surface: `advance` along the axis, and `outwards` from it. All of the following parts are
        // multiplied by the radius.
        const double sine = sines[i] * radii[i];
        const double forwards = view.alongs[i] * path.length + ends[i] * path.rise;
        const double lengthened = (samples.times[i] - 0.5) * square; // `turn` is a chord, but the axis keeps its length
        const double turned =
            view.alongs[i] * turn.x + view.besides[i] * turn.y + ends[i] * turn.z - ups[i] * lengthened;
        const double advance = view.advances[i] - turned;
        const double outwards = forwards - pivot * turned - ups[i] * advance;
        const double speed = cosines[i] * outwards + sine * advance;
        const double up = cosines[i] * (ends[i] - ups[i] * nails.up[i]) + sine * nails.up[i];

        const bool isAtEnd = std::abs(ups[i]) > halfHeight - near;
        const double inside = (ups[i] < 0 ? lowerRadius : upperRadius) - radii[i];
        const bool isAtEdge = isAtEnd & (std::abs(inside) < near);
        const double flat = nails.up[i] * ups[i];
        const bool isGrazed = isAtEdge & (flat * up < 0);
        const bool isFlat = isAtEnd & ((isGrazed ? flat * samples.sides[i] : inside) > 0);
        const double ofWall = speed / (std::abs(up) > kParallel ? up : kParallel);
        const double ofFlat = advance / (std::abs(nails.up[i]) > kParallel ? nails.up[i] : kParallel);
        const double rate = isFlat ? ofFlat : ofWall;
        const double other = isFlat ? ofWall : ofFlat;
        const bool isFarthest = isAtEdge & (rate * (isGrazed ? rate - other : other) <= 0);
        samples.speeds[i] = isFarthest ? 0 : rate;
    }
}

__attribute__((target_clones("avx2", "default"))) void MovingSolid::Intersect(
    const NailLane& alongs, const NailLane& besides, NailSamples& samples) const
{
    View view;
    const std::int32_t count = RoundUp(samples.count);
    view.nails.count = count;
    for (std::int32_t i = samples.count; i < count; ++i) // the loops also compute these
    {
        samples.lanes[i] = samples.lanes[0];
        samples.times[i] = samples.times[0];
        samples.sides[i] = samples.sides[0];
    }
    const bool isTurning = m_axis.turn != Vector{};
    if (isTurning)
        Look(
            alongs, besides, samples, [axis = m_axis](double time) { return axis.GetAt(time); }, view);
    else
        Look(
            alongs, besides, samples, [axis = m_axisHalfWay](double) { return axis; }, view);
    NailIntervals& pierced = samples.intervals;
    PierceSolid(*m_solid, view.nails, pierced);
    if (isTurning)
        FindSpeeds(view, samples);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        pierced.low[i] += view.heights[i];
        pierced.high[i] += view.heights[i];
    }
}
} // namespace Verifier::SI
