#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

#include <array>
#include <cstdint>

namespace Verifier::Dual
{
/// Finds the point where several planes meet, or come nearest to it: the one with the least sum of squared distances.
/// Planes that touch the surface around an edge or a corner of the part meet just there.
///
/// The planes are only kept as sums, so that their number doesn't matter. This is known as a quadric error function
/// (Garland, Heckbert: Surface Simplification Using Quadric Error Metrics, 1997).
class PlaneSum
{
public:
    using Vector = cadcam::qdTPoint3d<float>;
    using AlignedBox = geom::TAlignedBox3<float>;

    /// A normal of length 0 adds a point without a plane.
    void Add(const Vector& point, const Vector& normal);
    void Add(const PlaneSum& other);

    std::int32_t GetCount() const { return m_pointCount; }

    /// Returns the point of the box that is nearest to all planes. If several are, as on a flat face or along an edge,
    /// it is the one next to the middle of all points that were added.
    Vector FindMeetingPoint(const AlignedBox& box) const;

private:
    friend class MeetingPointSearch;

    using Exact = cadcam::qdTPoint3d<double>;

    std::array<Exact, 3> m_rows{}; ///< the sum of the products of each normal with itself, as a matrix
    Exact m_offsets;               ///< the sum of the normals, each times the distance of its plane from the origin
    Exact m_points;
    std::int32_t m_pointCount = 0;
};
} // namespace Verifier::Dual
