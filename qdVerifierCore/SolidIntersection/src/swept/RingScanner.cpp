/*
 * Finds the heights that each nail loses to a solid on an arc or a helix, and the surface normals
 * at the ends of these intervals. Set derives the radius, centre, turn and rise that all later
 * calls read, so the step must stay the same until the normals of its hits are computed. For each
 * nail, ScanRow takes the discs at the first and last moment of contact and the sector of the ring
 * between them. The time stored in a hit tells GetNormal where the solid was, or that the hit
 * belongs to the ring.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/RingScanner.h"

#include <cmath>

namespace Verifier::SI
{
void RingScanner::Set(const StraightStep& step, bool hasUpperSide)
{
    const Vector path = step.to - step.from;
    const Vector toCenter = Cross(step.bend, path);
    // The cross product drops the part of the path along the axis, so this is half the chord of
    // the arc alone. With a bend of length 0.2 and a chord of 6, `half` is 3, the radius 5 and
    // `fromChord` 4.
    const double half = Length(toCenter) / Length(step.bend) / 2;
    m_bend = step.bend;
    // On a half circle, rounding can make `half` the larger one, and the arcsine and the root
    // below would be undefined. The turn is at most half a circle, which the clipping in ScanNails
    // relies on.
    m_radius = std::max(1 / Length(step.bend), half);
    m_turn = 2 * std::asin(half / m_radius);
    const double fromChord = std::sqrt(m_radius * m_radius - half * half);
    SetStep(step, hasUpperSide, m_radius - fromChord);
    m_center = (m_start + m_end) / 2 + cadcam::Normalized(toCenter) * fromChord;
    const qdvConvexSolid& solid = m_solid.GetSolid();
    const bool isCylinder = solid.GetWalls().size() == 1 && solid.GetShaft().first < solid.GetShaft().last;
    m_rise = isCylinder ? Dot(path, GetAxis()) : 0; // for other solids it is only a rounding error
}

/// The position of the solid at a time from 0 to 1, relative to the arc's centre.
StepScanner::Vector RingScanner::GetMiddle(double time) const
{
    // The centre lies halfway along the rise, so adding half of it moves the start into the plane
    // of the turn. The result leaves out the motion along the axis; GetNormal adds it where
    // needed.
    const Vector start = m_start - m_center + GetAxis() * (m_rise / 2);
    return start * std::cos(time * m_turn) + Cross(m_bend, start) * (m_radius * std::sin(time * m_turn));
}

/// The heights between which a nail runs through a circle at right angles to the axis. `nail` is relative to the
/// circle's centre. The range has no length if the nail misses the circle.
StepScanner::Range RingScanner::GetChord(const Vector& nail, double radius) const
{
    const double beside = GetAxis().x * nail.y - GetAxis().y * nail.x;
    const double half = std::sqrt(std::max(radius * radius - beside * beside, 0.0));
    return half > 0 ? Range{-nail.z - half, -nail.z + half} : Range{kFar, kFar};
}

void RingScanner::ScanRow(
    double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    m_rise == 0 ? ScanNails<false>(y, stretch, columns, scan, hits) : ScanNails<true>(y, stretch, columns, scan, hits);
}

template <bool kRises>
void RingScanner::ScanNails(
    double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    const qdvConvexSolid& solid = m_solid.GetSolid();
    const bool isAlongRow = GetAxis().y == 0;
    const Vector start = m_start - m_center;
    const Vector end = m_end - m_center;
    const Vector aheadOfStart = Cross(m_bend, start);
    const Vector aheadOfEnd = Cross(m_bend, end);
    NailLane middles;
    middles.fill(m_center.x);
    ForBlocks(FindMaterial(stretch, columns, scan), scan.alike,
        [&](std::int32_t block, std::int32_t count)
        {
            const double* const places = columns.GetPlaces() + block;
            NailIntervals discs; // for nails moved sideways to the axis, so that `high` is the radius of their disc
            if constexpr (!kRises)
                m_solid.GetIntervals(
                    isAlongRow ? places : middles.data(), m_center.x, isAlongRow ? 0 : y - m_center.y, count, discs);
            for (std::int32_t i = 0; i < count; ++i)
            {
                const Vector nail = Vector{places[i], y, 0} - m_center;
                // A negative `high`, as in an empty interval, gives the radius 0. Ring and hole
                // then coincide and leave nothing between them.
                const double disc = kRises ? solid.GetLargestRadius() : std::max(discs.high[i], 0.0);
                Range times{0, 1};
                // Keeps the times at which the nail is between the cylinder's end faces. If the
                // nail is 1 along the axis from the centre, with a rise of 4 and a half height of
                // 2, its place in the solid is 3 - 4t, which leaves 0.25 to 1.
                if (kRises)
                    Clip(times, Dot(nail, GetAxis()) + m_rise / 2, -m_rise,
                        {-solid.GetHalfHeight(), solid.GetHalfHeight()});
                if (times.first > times.last)
                    continue;
                const auto add = [&](float time, const Range& lost)
                {
                    const Place place = time == 0 ? Place::Start : time == 1 ? Place::End : Place::Between;
                    const auto low = static_cast<float>(lost.first);
                    const auto high = static_cast<float>(lost.last);
                    if (scan.HasMaterial(block + i, low, high) && !IsLeftToNext(scan, places[i], y))
                        hits.emplace_back(
                            block + i, place, place, low, high, time, time, scan.CountFollowers(block + i));
                };
                const Vector first = times.first > 0 ? GetMiddle(times.first) : start;
                const Vector last = times.last < 1 ? GetMiddle(times.last) : end;
                // A disc that first meets the nail in mid-arc belongs to the middle of the step,
                // not to its start.
                if (scan.parts & (times.first > 0 ? Middle : Start))
                    add(static_cast<float>(times.first), GetChord(nail - first, disc));
                if (scan.parts & (times.last < 1 ? Middle : End))
                    add(static_cast<float>(times.last), GetChord(nail - last, disc));
                if (!(scan.parts & Middle))
                    continue;
                Range ring = GetChord(nail, m_radius + disc);
                const Vector aheadOfFirst = kRises ? Cross(m_bend, first) : aheadOfStart;
                const Vector aheadOfLast = kRises ? Cross(m_bend, last) : aheadOfEnd;
                Clip(ring, Dot(nail, aheadOfFirst), aheadOfFirst.z, {0, kFar});
                Clip(ring, Dot(nail, aheadOfLast), aheadOfLast.z, {-kFar, 0});
                const Range hole = GetChord(nail, std::max(m_radius - disc, 0.0));
                // With the radius 5, a disc of 1 and a nail through a centre at height 0, the ring
                // spans -6 to 6 and the hole -4 to 4, so -6 to -4 and 4 to 6 are lost. If the nail
                // misses the hole, this first interval is the whole ring.
                add(kAnyTime, {ring.first, std::min(ring.last, hole.first)});
                add(kAnyTime, {std::max(ring.first, hole.last), ring.last});
            }
        });
}

/// The normal of the ring, or of the disc that the hit belongs to. Discs between both ends of the arc only occur on a
/// helix: it is the rim of the cylinder that leaves the surface there.
StepScanner::Vector RingScanner::GetNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    const Vector fromCenter = Vector{x, y, isUpper ? hit.highest : hit.lowest} - m_center;
    const Vector outwards = fromCenter - GetAxis() * Dot(fromCenter, GetAxis());
    const bool isOfRing = hit.lowTime == kAnyTime;
    const Vector place = isOfRing ? cadcam::Normalized(outwards) * m_radius : GetMiddle(hit.lowTime);
    if (isOfRing || hit.lowPlace != Place::Between)
        return m_solid.GetNormal(fromCenter - place, isUpper);
    // The moving rim traces the surface here, so the normal is at right angles to both the rim's
    // tangent and the solid's velocity.
    const Vector motion = Cross(m_bend, place) * (m_radius * m_turn) + GetAxis() * m_rise;
    const Vector normal = cadcam::Normalized(Cross(Cross(GetAxis(), outwards - place), motion));
    // The cross product can point either way. The direction from the solid's middle at this time,
    // including its shift along the axis, decides the sign.
    const Vector fromMiddle = fromCenter - place - GetAxis() * (m_rise * (hit.lowTime - 0.5));
    return Dot(normal, fromMiddle) < 0 ? -normal : normal;
}
} // namespace Verifier::SI
