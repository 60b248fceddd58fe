/*
 * Finds what nails lose to a solid that moves on an arc, and the normals at the ends of the lost
 * intervals. Set prepares the centre, the radius and the directions of travel at both ends, which
 * the other methods read. ScanRow reduces the solid to one disc per nail and cuts the nail with
 * the two end discs and the ring between them. GetNormal relies on the place stored in each hit to
 * choose the solid's position.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/RingWay.h"

#include <cmath>

namespace Verifier::SI
{
void RingWay::Set(const StraightStep& step, bool hasUpperSide)
{
    const Vector way = step.to - step.from;
    const double half = Length(way) / 2;
    // Keeps the root below real if rounding makes half the chord of a half circle longer than the
    // radius.
    m_radius = std::max(1 / Length(step.bend), half);
    const double fromChord = std::sqrt(m_radius * m_radius - half * half);
    SetStep(step, hasUpperSide, m_radius - fromChord);
    m_center = (m_start + m_end) / 2 + cadcam::Normalized(Cross(step.bend, way)) * fromChord;
    // The directions of travel at both ends are also the normals of the planes through the arc's
    // axis that bound the ring's sector in ScanRow.
    m_aheadOfStart = Cross(step.bend, m_start - m_center);
    m_aheadOfEnd = Cross(step.bend, m_end - m_center);
}

/// What a nail has in common with a circle that lies across the axis; no length when it misses.
SweptWay::Range RingWay::GetChord(const Vector& nail, const Vector& center, double radius) const
{
    const double beside = Cross(GetAxis(), nail - center).z;
    // With the radius 13 and a nail 5 beside the centre, `half` is 12, so a circle at height 20
    // takes the nail from 8 to 32.
    const double half = std::sqrt(std::max(radius * radius - beside * beside, 0.0));
    return half > 0 ? Range{center.z - half, center.z + half} : Range{kFar, kFar};
}

void RingWay::ScanRow(
    double y, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const
{
    const bool isAlongRow = GetAxis().y == 0;
    NailLane middles;
    middles.fill(m_center.x);
    ForBlocks(FindMaterial(stretch, columns, scan), scan.alike,
        [&](std::int32_t block, std::int32_t count)
        {
            const double* const places = columns.GetPlaces() + block;
            NailIntervals discs; // through the axis a nail would have their radii
            m_solid.GetIntervals(
                isAlongRow ? places : middles.data(), m_center.x, isAlongRow ? 0 : y - m_center.y, count, discs);
            for (std::int32_t i = 0; i < count; ++i)
            {
                const Vector nail{places[i], y, 0};
                const double disc = std::max(discs.high[i], 0.0);
                const auto add = [&](Place place, const Range& lost)
                {
                    const auto low = static_cast<float>(lost.first);
                    const auto high = static_cast<float>(lost.last);
                    if (scan.HasMaterial(block + i, low, high) && !IsLeftToNext(scan, nail.x, y))
                        hits.emplace_back(
                            block + i, place, place, low, high, 0.0f, 0.0f, scan.CountFollowers(block + i));
                };
                if (scan.parts & Start)
                    add(Place::Start, GetChord(nail, m_start, disc));
                if (scan.parts & End)
                    add(Place::End, GetChord(nail, m_end, disc));
                if (!(scan.parts & Middle))
                    continue;
                Range ring = GetChord(nail, m_center, m_radius + disc);
                // A point of the nail at height z is ahead of the start if the dot product plus z
                // times the slope is at least 0. The next line likewise drops what lies beyond the
                // end. Two planes suffice, as the arc is at most half a circle.
                Clip(ring, Dot(nail - m_center, m_aheadOfStart), m_aheadOfStart.z, {0, kFar});
                Clip(ring, Dot(nail - m_center, m_aheadOfEnd), m_aheadOfEnd.z, {-kFar, 0});
                const Range hole = GetChord(nail, m_center, std::max(m_radius - disc, 0.0));
                add(Place::Between, {ring.first, std::min(ring.last, hole.first)});
                add(Place::Between, {std::max(ring.first, hole.last), ring.last});
            }
        });
}

/// Of the solid as it stands when it makes that end.
SweptWay::Vector RingWay::GetNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    const Vector point{x, y, isUpper ? hit.highest : hit.lowest};
    const Vector fromCenter = point - m_center;
    const Vector outwards = cadcam::Normalized(fromCenter - GetAxis() * Dot(fromCenter, GetAxis()));
    // A point of the ring belongs to the position on the arc in its own direction from the centre.
    // With the radius 5 and a point 4 from the centre, the offset is 1 towards the centre, as fits
    // the wall of the hole.
    const Vector middle = hit.lowPlace == Place::Start ? m_start
                          : hit.lowPlace == Place::End ? m_end
                                                       : m_center + outwards * m_radius;
    return m_solid.GetNormal(point - middle, isUpper);
}
} // namespace Verifier::SI
