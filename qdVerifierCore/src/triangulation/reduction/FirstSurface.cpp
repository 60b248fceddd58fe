/*
 * Measures how far a straight way strays from a surface that was recorded at the start. The
 * constructor makes its triangles searchable, and `Measure` cuts those near the way with a plane,
 * which gives heights and the stretches of the way that are covered.
 */
#include "qdVerifierCore/src/triangulation/reduction/FirstSurface.h"

#include "qdVerifierGeom/PointDistances.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Verifier::Dual
{
FirstSurface::FirstSurface(std::span<const Vector> vertices, std::span<const Triangle* const> triangles)
    : m_vertices(vertices)
{
    for (const Triangle* const triangle : triangles)
        m_corners.push_back(triangle->corners);
    std::vector<std::uint32_t> numbers(triangles.size());
    std::iota(numbers.begin(), numbers.end(), 0);
    m_finder = {std::move(numbers),
        [&](std::uint32_t triangle) { return TriangleFinder::GetHull(vertices, *triangles[triangle]); }};
}

float FirstSurface::Measure(
    const Vector& from, const Vector& to, const Vector& normal, float least, float most, Stretches& stretches) const
{
    const Vector way = to - from;
    const Vector across = Cross(normal, way);
    // Scaled so that its product with a place is 0 at `from` and 1 at `to`, however high the place
    // lies along the normal.
    const Vector along = Cross(across, normal) / Dot(across, across);
    const Vector margin{most, most, most};
    const geom::TAlignedBox3<float> box{Minimum(from, to) - margin, Maximum(from, to) + margin};
    float farthest = least * least;
    stretches.clear();
    m_finder.AnyNear(box,
        [&](std::uint32_t triangle, const auto&)
        {
            const Corners& corners = m_corners[triangle];
            std::array<Vector, 3> places;
            std::array<float, 3> sides;
            for (int i = 0; i < 3; ++i)
            {
                places[i] = m_vertices[corners[i]] - from;
                sides[i] = Dot(across, places[i]);
            }
            Range<float> stretch{1, 0}; // stays so when the triangle looks away
            float distance = 0;
            for (int i = 0; i < 3; ++i)
            {
                const int next = (i + 1) % 3;
                // A corner on the plane counts as left, so the plane crosses two sides of a
                // triangle or none, and the divisor below is never 0.
                const bool isLeft = sides[i] >= 0;
                if (isLeft == (sides[next] >= 0))
                    continue;
                const Vector place = places[i] + (places[next] - places[i]) * (sides[i] / (sides[i] - sides[next]));
                const float share = Dot(along, place);
                const Vector up = place - way * share;
                distance = std::max(distance, Dot(up, up));
                (isLeft ? stretch.first : stretch.last) = std::clamp(share, 0.0f, 1.0f);
            }
            if (!(stretch.first < stretch.last)) // nor can sides that are next to nothing tell
                return false;
            // Height along the normal overstates the distance to a slanted triangle, so the ends
            // of the stretch are measured directly. This is done only where it can raise the
            // result.
            if (distance > farthest) // it may be less than straight up, from either surface
            {
                distance *= Dot(normal, normal) / 4;
                for (const float share : {stretch.first, stretch.last})
                {
                    geom::PointTriangle3Query query{way * share, places, {}, {}};
                    distance = std::max(distance, SquaredDistancePointTriangle3(query));
                }
            }
            // A triangle beyond `most` doesn't count, and its stretch stays uncovered.
            if (distance <= most * most)
            {
                farthest = std::max(farthest, distance);
                stretches.push_back(stretch);
            }
            return false;
        });
    std::ranges::sort(stretches, {}, &Range<float>::first);
    // Closes the last gap. Stretches 0 to 0.3, 0.2 to 0.5 and 0.8 to 1 leave 0.3 as the widest.
    stretches.push_back({1, 1});
    float covered = 0;
    float widest = 0;
    for (const auto& [first, last] : stretches)
    {
        widest = std::max(widest, first - covered);
        covered = std::max(covered, last);
    }
    // The middle of a gap is half its length from covered ground: 0.3 of a way of 10 adds 1.5.
    return std::sqrt(farthest) + widest * Length(way) / 2;
}
} // namespace Verifier::Dual
