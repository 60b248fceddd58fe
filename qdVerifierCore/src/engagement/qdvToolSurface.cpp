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

qdvToolSurface::qdvToolSurface(const cadcam::qd2dContour<double>& profile, float resolution, float tolerance)
    : m_resolution(resolution)
{
    ProfileDivider divider(resolution);
    profile.AcceptVisitor(divider);
    m_profile = misc::MakeAutoPointer<const cadcam::qd2dPolyLine<double>>(divider.TakeProfile());
    m_reach = std::max(tolerance, 1.1f * static_cast<float>(divider.GetDeviation()));

    const auto& points = m_profile->GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const auto direction = Normalized(points[i] - points[i - 1]);
        m_bands.push_back({Point(points[i - 1]), Point(points[i]), Point(direction.y, -direction.x), {}});
    }
    SortIntoRows();
}

/// Every band is in all rows from which a point or a patch can reach it.
void qdvToolSurface::SortIntoRows()
{
    if (m_bands.empty())
        return;
    const auto box = m_profile->GetBoundingBox();
    const float margin = std::max(m_reach, m_resolution);
    m_lowest = static_cast<float>(box.GetMinimum().y) - margin;
    m_rows.resize(GetRow(static_cast<float>(box.GetMaximum().y) + margin) + 1, {m_bands.size(), 0});
    for (std::size_t i = 0; i < m_bands.size(); ++i)
    {
        const auto [low, high] = std::minmax(m_bands[i].start.y, m_bands[i].end.y);
        for (std::size_t row = GetRow(low - margin); row <= GetRow(high + margin) && row < m_rows.size(); ++row)
        {
            m_rows[row].first = std::min(m_rows[row].first, i);
            m_rows[row].second = i + 1;
        }
    }
}

std::size_t qdvToolSurface::GetRow(float height) const
{
    return static_cast<std::size_t>(std::max(height - m_lowest, 0.0f) / m_resolution);
}

std::span<qdvToolSurface::Band> qdvToolSurface::FindBands(float height)
{
    if (m_rows.empty() || height < m_lowest || height > m_lowest + m_resolution * static_cast<float>(m_rows.size() - 1))
        return {};
    const auto& [first, last] = m_rows[GetRow(height)];
    return first < last ? std::span(m_bands).subspan(first, last - first) : std::span<Band>();
}

bool qdvToolSurface::Band::IsNear(const Point& point, float distance) const
{
    return point.x >= std::min(start.x, end.x) - distance && point.x <= std::max(start.x, end.x) + distance &&
           point.y >= std::min(start.y, end.y) - distance && point.y <= std::max(start.y, end.y) + distance;
}

qdvToolSurface::Point qdvToolSurface::Band::FindNearestPoint(const Point& point) const
{
    const Point way = end - start;
    const float square = Dot(way, way);
    return square > 0 ? start + way * std::clamp(Dot(point - start, way) / square, 0.0f, 1.0f) : start;
}

bool qdvToolSurface::IsMovingOut(const Vector& normal, const Vector& motion)
{
    constexpr float kSlowest = 0.001f;
    return motion == Vector() || Dot(normal, motion) > kSlowest;
}

float qdvToolSurface::GetPatchWidth(float radius) const
{
    constexpr float kSmallestRadius = 0.1f; // of a patch that doesn't reach all around the axis
    return m_resolution / std::max(radius, kSmallestRadius * m_resolution);
}

std::optional<qdvToolSurface::Contact> qdvToolSurface::Touch(const Vector& point, const Vector& motion)
{
    const Point place{std::hypot(point.x, point.y), point.z};
    const Point outwards = place.x > 0 ? Point(point.x / place.x, point.y / place.x) : Point(1, 0);

    const Band* nearest = nullptr;
    Point touched;
    float distance = m_reach;
    const std::span<Band> bands = FindBands(place.y);
    for (const Band& band : bands)
    {
        if (!band.IsNear(place, m_reach) || !IsMovingOut(band.GetNormal(outwards), motion))
            continue;
        const Point onBand = band.FindNearestPoint(place);
        if (const float toBand = Length(onBand - place); toBand <= distance)
        {
            nearest = &band;
            touched = onBand;
            distance = toBand;
        }
    }
    if (!nearest)
        return std::nullopt;

    const Contact contact{std::atan2(outwards.y, outwards.x), touched.x, touched.y};
    for (Band& band : bands)
    {
        const bool isInPatch = band.IsNear(touched, m_resolution / 2) &&
                               Length((band.start + band.end) / 2.0f - touched) <= m_resolution / 2;
        if (&band == nearest || (isInPatch && IsMovingOut(band.GetNormal(outwards), motion)))
            band.touched.Add(contact.angle, GetPatchWidth(contact.radius));
    }
    return contact;
}

void qdvToolSurface::TouchWhere(const FindMaterial& findMaterial, float highest, float longest)
{
    for (auto first = m_bands.begin(), next = first; first != m_bands.end(); first = next)
    {
        ++next;
        if (std::min(first->start.y, first->end.y) > highest)
            continue;
        while (next != m_bands.end() && first->IsAlongAxis() && next->IsAlongAxis() &&
               std::min(next->start.y, next->end.y) <= highest && std::abs(next->end.y - first->start.y) <= longest)
            ++next;
        const Point start = first->start;
        const Point way = std::prev(next)->end - start;
        const float width = GetPatchWidth(std::max(start.x, start.x + way.x));
        const int patches = static_cast<int>(std::ceil(qdvAngleSet::kFullTurn / width));
        const float turn = qdvAngleSet::kFullTurn / static_cast<float>(patches);
        const Point step{std::cos(turn), std::sin(turn)};
        Point outwards{std::cos(turn / 2), std::sin(turn / 2)};
        for (int i = 0; i < patches; ++i)
        {
            const float angle = (static_cast<float>(i) + 0.5f) * turn;
            const auto [from, to] = findMaterial({angle, outwards, start, start + way, first->GetNormal(outwards)});
            outwards = {outwards.x * step.x - outwards.y * step.y, outwards.x * step.y + outwards.y * step.x};
            for (auto band = first; from < to && band != next; ++band)
            {
                const float middle = Dot((band->start + band->end) / 2.0f - start, way) / Dot(way, way);
                if (middle >= from && middle <= to)
                    band->touched.Add(angle, width);
            }
        }
    }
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
