#include "qdVerifierCore/src/engagement/qdvToolSurface.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
/// Divides a profile into pieces that are no longer than the resolution.
class ProfileDivider : public cadcam::qd2dElementVisitor<double>
{
public:
    using Point = cadcam::qdTPoint2d<double>;

    explicit ProfileDivider(double resolution) : m_resolution(resolution) {}

    using qd2dElementVisitor::Visit;

    void Visit(const cadcam::qd2dPoint<double>&) override {}

    void Visit(const cadcam::qd2dLine<double>& line) override
    {
        if (m_profile.GetPoints().empty())
        {
            m_profile.AddPoint({0, line.GetStartPoint().y});
            GoTo(line.GetStartPoint());
        }
        GoTo(line.GetEndPoint());
    }

    void Visit(const cadcam::qd2dArc<double>& arc) override
    {
        const double radius = arc.GetRadius();
        const double halfChord = std::min(m_resolution / 2, radius);
        const double deviation = radius - std::sqrt(radius * radius - halfChord * halfChord);
        if (!(deviation > 0))
            return;
        m_deviation = std::max(m_deviation, deviation);
        const auto chords = cadcam::qd2dGeometryPolygonizer<double>::Polygonize(arc, deviation);
        for (auto chord = chords.BeginLines(); chord != chords.EndLines(); ++chord)
            Visit(*chord);
    }

    /// The surface is closed up to the axis at both ends.
    cadcam::qd2dPolyLine<double> TakeProfile()
    {
        if (!m_profile.GetPoints().empty())
            GoTo({0, m_profile.GetEndPoint().y});
        return std::move(m_profile);
    }
    double GetDeviation() const { return m_deviation; }

private:
    void GoTo(const Point& point)
    {
        const Point from = m_profile.GetEndPoint();
        const Point way = Point{std::max(point.x, 0.0), point.y} - from;
        const int count = static_cast<int>(Length(way) / m_resolution) + 1;
        for (int i = 1; i <= count; ++i)
            m_profile.AddPoint(from + way * (static_cast<double>(i) / count));
    }

    double m_resolution;
    double m_deviation = 0;
    cadcam::qd2dPolyLine<double> m_profile;
};
} // namespace

qdvToolSurface::qdvToolSurface(const cadcam::qd2dContour<double>& profile, float resolution) : m_resolution(resolution)
{
    ProfileDivider divider(resolution);
    profile.AcceptVisitor(divider);
    m_profile = misc::MakeAutoPointer<const cadcam::qd2dPolyLine<double>>(divider.TakeProfile());
    m_deviation = static_cast<float>(divider.GetDeviation());

    const auto& points = m_profile->GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const auto direction = Normalized(points[i] - points[i - 1]);
        m_bands.push_back({Point(points[i - 1]), Point(points[i]), Point(direction.y, -direction.x), {}});
        m_largestRadius = std::max(m_largestRadius, m_bands.back().end.x);
    }
}

qdvToolSurface::Point qdvToolSurface::Band::FindNearestPoint(const Point& point) const
{
    const Point way = end - start;
    const float square = Dot(way, way);
    return square > 0 ? start + way * std::clamp(Dot(point - start, way) / square, 0.0f, 1.0f) : start;
}

std::optional<qdvToolSurface::Contact> qdvToolSurface::Touch(const Probe& probe)
{
    const auto& [x, y, height] = probe.point;
    const float radius = std::hypot(x, y);
    if (radius > m_largestRadius + probe.reach)
        return std::nullopt;

    const Point outwards = radius > 0 ? Point(x / radius, y / radius) : Point(1, 0);
    const auto movesIntoMaterial = [&](const Band& band)
    {
        constexpr float kSlowest = 0.001f;
        constexpr float kSteepest = 0.5f;
        const Vector normal{outwards.x * band.normal.x, outwards.y * band.normal.x, band.normal.y};
        return std::abs(Dot(normal, probe.along)) < kSteepest &&
               (probe.motion == Vector() || Dot(normal, probe.motion) > kSlowest);
    };
    const auto isWithin = [](const Point& a, const Point& b, float distance)
    { return Dot(a - b, a - b) <= distance * distance; };

    const Band* nearest = nullptr;
    Point place;
    float distance = probe.reach;
    for (const Band& band : m_bands)
    {
        const Point point = band.FindNearestPoint({radius, height});
        if (isWithin(point, {radius, height}, distance) && movesIntoMaterial(band))
        {
            nearest = &band;
            place = point;
            distance = Length(point - Point(radius, height));
        }
    }
    if (!nearest)
        return std::nullopt;

    constexpr float kSmallestRadius = 0.1f; // of a patch that doesn't reach all around the axis
    const float angle = std::atan2(outwards.y, outwards.x);
    const float width = m_resolution / std::max(place.x, kSmallestRadius * m_resolution);
    for (Band& band : m_bands)
        if (&band == nearest ||
            (isWithin((band.start + band.end) / 2.0f, place, m_resolution / 2) && movesIntoMaterial(band)))
            band.touched.Add(angle, width);
    return Contact{angle, place.x, place.y};
}

void qdvToolSurface::Clear()
{
    for (Band& band : m_bands)
        band.touched.Clear();
}

float qdvToolSurface::GetTouchedArea() const
{
    float area = 0;
    for (const Band& band : m_bands)
        area += band.GetLength() * (band.start.x + band.end.x) * std::numbers::pi_v<float> * band.touched.GetShare();
    return area;
}

qdvToolSurface::AngleIntervals qdvToolSurface::GetTouchedAngles() const
{
    AngleIntervals angles;
    angles.reserve(m_bands.size());
    for (const Band& band : m_bands)
        angles.push_back(band.touched.GetRanges());
    return angles;
}
} // namespace Verifier
