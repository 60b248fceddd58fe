#include "qdVerifierCore/src/offsetter/OffsetSurface.h"

#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
constexpr double kNothing = 1e-7; ///< part of the offset that counts as being on the surface
} // namespace

OffsetSurface::Sample OffsetSurface::Measure(const Point& place) const
{
    const auto nearest = m_target.FindNearest(place);
    if (!nearest)
        return {std::numeric_limits<double>::max(), {}};
    const Point way = (place - nearest->point) * m_side;
    return {(nearest->distance - m_distance) * m_side, nearest->distance > 0 ? way / nearest->distance : Point{}};
}

double OffsetSurface::GetLargestError(const std::array<Point, 3>& corners, double least) const
{
    constexpr int kHalvings = 16;
    constexpr double kSlack = 0.02;
    const double tooFar = FindTooFar(corners, least, least * kSlack, kHalvings);
    const auto tooNear = m_target.FindNearest(corners, m_distance - least);
    return std::max(tooFar, tooNear ? m_distance - tooNear->distance : 0);
}

/// By how much the places between the corners are too far from the target, if that is more than what is known.
double OffsetSurface::FindTooFar(const std::array<Point, 3>& corners, double known, double slack, int halvings) const
{
    double most = std::numeric_limits<double>::max();
    for (const Point& corner : corners)
    {
        // No place is farther from a triangle than the farthest corner.
        const auto nearest = m_target.FindNearest(corner);
        known = std::max(known, nearest->distance - m_distance);
        double farthest = 0;
        for (const Point& other : corners)
            farthest = std::max(farthest, Length(other - nearest->triangle->GetNearestPoint(other)));
        most = std::min(most, farthest - m_distance);
    }
    if (most <= known + slack || halvings == 0)
        return std::max(most, known);
    const auto getLength = [&](int i) { return Length(corners[(i + 1) % 3] - corners[i]); };
    const int longest = std::ranges::max({0, 1, 2}, {}, getLength);
    const Point& start = corners[longest];
    const Point& end = corners[(longest + 1) % 3];
    const Point& opposite = corners[(longest + 2) % 3];
    const Point middle = (start + end) / 2;
    known = FindTooFar({start, middle, opposite}, known, slack, halvings - 1);
    return FindTooFar({middle, end, opposite}, known, slack, halvings - 1);
}

OffsetSurface::Point OffsetSurface::Push(Point place) const
{
    constexpr int kMostSteps = 20;
    for (int i = 0; i < kMostSteps; ++i)
    {
        const Sample sample = Measure(place);
        if (std::abs(sample.height) <= m_distance * kNothing)
            break;
        place -= sample.direction * sample.height;
    }
    return place;
}

std::optional<OffsetSurface::Point> OffsetSurface::FindAlong(
    const Point& place, const Point& upwards, double limit) const
{
    constexpr int kMostSteps = 30;
    constexpr double kSteep = 0.2;
    double way = 0;
    for (int i = 0; i < kMostSteps && std::abs(way) <= limit; ++i)
    {
        const Sample sample = Measure(place + upwards * way);
        if (std::abs(sample.height) <= m_distance * kNothing)
            return place + upwards * way;
        const double slope = Dot(sample.direction, upwards);
        way -= sample.height / (slope > kSteep ? slope : 1); // the height is what it can go without missing anything
    }
    return {};
}

std::optional<OffsetSurface::Point> OffsetSurface::FindEdge(
    Point place, std::span<const Point> around, double limit) const
{
    using Vector = Dual::PlaneSum::Vector;
    const Point start = place;
    const auto side = static_cast<float>(limit);
    for (double part : {0.5, 0.1, 0.02})
    {
        Dual::PlaneSum planes; // told from the place, where floats are exact
        for (const Point& other : around)
        {
            const Point way = (other - start) * part;
            const Sample sample = Measure(place + way);
            planes.Add(Vector(way - sample.direction * sample.height), Vector(sample.direction));
        }
        place += Point(planes.FindMeetingPoint({{-side, -side, -side}, {side, side, side}}));
    }
    place = Push(place);
    return Length(place - start) <= limit ? std::optional(place) : std::nullopt;
}
} // namespace Verifier
