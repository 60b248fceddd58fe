#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

#include <array>
#include <cstdint>

namespace Verifier::Dual
{
/// Planes that touch a surface around one place, summed up so that their number doesn't matter.
class PlaneSum
{
public:
    using Vector = cadcam::qdTPoint3d<float>;
    using AlignedBox = geom::TAlignedBox3<float>;

    /// A normal of length 0 adds a point without a plane.
    void Add(const Vector& point, const Vector& normal);
    void Add(const PlaneSum& other);

    std::int32_t GetCount() const { return m_pointCount; }

    /// The point of a box where the planes meet. As far as they leave it open, it is the one next to the middle of all
    /// points that were added.
    Vector FindMeetingPoint(const AlignedBox& box) const;

private:
    friend class MeetingPointSearch;

    using Exact = cadcam::qdTPoint3d<double>;

    std::array<Exact, 3> m_rows{}; ///< the sum of what each normal makes of a place, as a matrix
    Exact m_offsets;               ///< of the planes along their normals
    Exact m_points;
    std::int32_t m_pointCount = 0;
};
} // namespace Verifier::Dual
