#include "qdVerifierCore/src/offsetter/OffsetSurface.h"

#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <cmath>

namespace Verifier
{
OffsetSurface::Sample OffsetSurface::Measure(const Point& place) const
{
    const auto nearest = m_target.FindNearest(place);
    if (!nearest)
        return {std::numeric_limits<double>::max(), {}};
    const Point way = place - nearest->point;
    return {nearest->distance - m_distance, nearest->distance > 0 ? way / nearest->distance : Point{}};
}

OffsetSurface::Point OffsetSurface::Push(Point place) const
{
    constexpr int kMostSteps = 20;
    const double smallest = m_distance * 1e-7;
    for (int i = 0; i < kMostSteps; ++i)
    {
        const Sample sample = Measure(place);
        if (std::abs(sample.error) <= smallest)
            break;
        place -= sample.direction * sample.error;
    }
    return place;
}

std::optional<OffsetSurface::Point> OffsetSurface::FindBetween(std::span<const Point> places, double limit) const
{
    using Vector = Dual::PlaneSum::Vector;
    Point middle;
    for (const Point& place : places)
        middle += place / static_cast<double>(places.size());

    Dual::PlaneSum planes; // told from the middle, where floats are exact
    for (const Point& place : places)
    {
        const Point onSurface = Push(place);
        planes.Add(Vector(onSurface - middle), Vector(Measure(onSurface).direction));
    }
    const auto side = static_cast<float>(limit);
    const Point meeting = middle + Point(planes.FindMeetingPoint({{-side, -side, -side}, {side, side, side}}));
    const Point result = Push(meeting);
    if (!(Length(result - middle) <= limit))
        return {};
    return result;
}

OffsetSurface::Deviation OffsetSurface::FindWorstPlace(const Point& from, const Point& to, double tolerance) const
{
    constexpr int kParts = 8;
    const Point way = to - from;
    const auto measure = [&](double t) { return std::abs(Measure(from + way * t).error); };
    double worst = 0.5;
    double error = measure(worst);
    for (int i = 1; i < kParts; ++i)
        if (const double t = static_cast<double>(i) / kParts; i != kParts / 2)
            if (const double candidate = measure(t); candidate > error)
            {
                worst = t;
                error = candidate;
            }
    const double nextToNothing = tolerance / 20;
    if (error > nextToNothing)
        for (double step = 0.5 / kParts; step * Length(way) > nextToNothing; step /= 2)
            for (const double t : {worst - step, worst + step})
                if (const double candidate = measure(t); candidate > error)
                {
                    worst = t;
                    error = candidate;
                    break;
                }
    return {error, from + way * worst};
}
} // namespace Verifier
