/*
 * Models the surface of a round tool element as bands between neighbouring points of a finely
 * divided profile, and marks on each band the angles at which it met material. The constructor
 * divides the profile and files the bands in rows by the sum of radius and height. Touch uses the
 * row of a point to test few bands, and marks the nearest one that moves into the point, with its
 * neighbours. The marks add up until Clear, and GetTouched reads them out.
 */
#include "qdVerifierCore/src/engagement/qdvToolSurface.h"

#include "geometry2d/ForEachElement.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"

#include <span>

namespace Verifier
{
namespace
{
/// Divides a profile into pieces that are no longer than the resolution, and closes it up to the axis at both ends.
/// Tells how far the pieces stray from its arcs.
cadcam::qd2dPolyLine<double> Divide(
    const cadcam::qd2dContour<double>& profile, double resolution, double& largestDeviation)
{
    using Point = cadcam::qdTPoint2d<double>;
    cadcam::qd2dPolyLine<double> divided;
    const auto goTo = [&](const Point& point)
    {
        const Point from = divided.GetEndPoint();
        const Point way = Point{std::max(point.x, 0.0), point.y} - from;
        // One more than the whole resolutions in the way, so no piece is longer than the
        // resolution: a way of 2.5 at resolution 1 becomes three pieces of about 0.83.
        const int count = static_cast<int>(Length(way) / resolution) + 1;
        for (int i = 1; i <= count; ++i)
            divided.AddPoint(from + way * (static_cast<double>(i) / count));
    };
    const auto addLine = [&](const cadcam::qd2dLine<double>& line)
    {
        if (divided.GetPoints().empty())
        {
            divided.AddPoint({0, line.GetStartPoint().y});
            goTo(line.GetStartPoint());
        }
        goTo(line.GetEndPoint());
    };
    const auto addArc = [&](const cadcam::qd2dArc<double>& arc)
    {
        const double radius = arc.GetRadius();
        // The deviation is that of a chord as long as the resolution. Radius 5 and resolution 6
        // give half a chord of 3 and a deviation of 5 - 4 = 1. The limit to the radius keeps the
        // root real for arcs smaller than the resolution.
        const double halfChord = std::min(resolution / 2, radius);
        const double deviation = radius - std::sqrt(radius * radius - halfChord * halfChord);
        if (!(deviation > 0))
            return;
        largestDeviation = std::max(largestDeviation, deviation);
        const auto chords = cadcam::qd2dGeometryPolygonizer<double>::Polygonize(arc, deviation);
        for (auto chord = chords.BeginLines(); chord != chords.EndLines(); ++chord)
            addLine(*chord);
    };
    ForEachElement(profile, addLine, addArc, [](const cadcam::qd2dPoint<double>&) {});
    if (!divided.GetPoints().empty())
        goTo({0, divided.GetEndPoint().y});
    return divided;
}
} // namespace

qdvToolSurface::qdvToolSurface(const cadcam::qd2dContour<double>& profile, float resolution, float tolerance)
    : m_resolution(resolution)
{
    double deviation = 0;
    m_profile = misc::MakeAutoPointer<const cadcam::qd2dPolyLine<double>>(Divide(profile, resolution, deviation));
    // Material on a true arc lies off the chord that replaces it. The reach must cover that gap
    // even when the tolerance is smaller, or Touch would miss such points.
    m_reach = std::max(tolerance, 1.1f * static_cast<float>(deviation));

    const auto& points = m_profile->GetPoints();
    if (points.empty())
        return;
    m_lowest = static_cast<float>(m_profile->GetBoundingBox().GetMinimum().y);
    // A point at distance d from a band can differ from it by up to sqrt(2) * d in the sum of
    // radius and height, namely when both are off by the same amount.
    const float margin = std::numbers::sqrt2_v<float> * m_reach;
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const Band& band = m_bands.emplace_back(Point(points[i - 1]), Point(points[i]));
        const auto [low, high] = std::minmax({band.start.x + band.start.y, band.end.x + band.end.y});
        const std::size_t last = GetRow(high + margin);
        // New rows start with an empty range, its first behind its end, so the minimum below works
        // and Touch finds nothing in rows without bands. A range can also span bands of other
        // rows; Touch checks the distance of each.
        m_rows.resize(std::max(m_rows.size(), last + 1), {points.size(), 0});
        for (std::size_t row = GetRow(low - margin); row <= last; ++row)
            m_rows[row] = {std::min(m_rows[row].first, i - 1), i};
    }
}

std::size_t qdvToolSurface::GetRow(float radiusAndHeight) const
{
    constexpr float kMostRows = 1e9f;
    // Four rows for each resolution: with the lowest height 0 and resolution 2, a sum of 5 falls
    // into row 10. Clamping comes before the cast, since converting a negative or too large float
    // to an unsigned integer is undefined.
    return static_cast<std::size_t>(std::clamp(4 * (radiusAndHeight - m_lowest) / m_resolution, 0.0f, kMostRows));
}

qdvToolSurface::Band::Band(const Point& from, const Point& to)
    : start(from), end(to), direction(Normalized(to - from)), length(Length(to - from))
{
}

bool qdvToolSurface::IsStraight(const Band& first, const Band& last) const
{
    constexpr float kCorner = 0.3f; // sine of the turn
    const float turn = std::abs(Cross(first.direction, last.direction));
    const bool areAlike = (first.direction.x == 0) == (last.direction.x == 0); // plunges only slide along cylinders
    // The distance is weighed with the turn: at resolution 1, a turn of 0.2 passes over a length
    // of 4 (0.8) but not over 6 (1.2).
    return areAlike && turn < kCorner &&
           turn * Length(last.end - first.start) <= m_resolution; // eight times what an arc strays
}

float qdvToolSurface::GetPatchWidth(float radius) const
{
    constexpr float kSmallestRadius = 0.1f; // of a patch that doesn't reach all around the axis
    // An angle whose arc is as long as the resolution, so 0.25 for radius 4 at resolution 1. The
    // smallest radius avoids a division by zero on the axis and limits the angle to 10, which is
    // more than a full turn.
    return m_resolution / std::max(radius, kSmallestRadius * m_resolution);
}

std::optional<qdvToolSurface::Contact> qdvToolSurface::Touch(const Vector& point, const Vector& motion)
{
    const Point across{point.x, point.y};
    const Point place{Length(across), point.z};
    // A point on the axis has no direction of its own; it counts as straight ahead.
    const Point outwards = place.x > 0 ? across * (1 / place.x) : Point(1, 0);

    const std::size_t row = GetRow(place.x + place.y);
    if (row >= m_rows.size())
        return std::nullopt;

    Band* nearest = nullptr;
    Point touched;
    float squareDistance = m_reach * m_reach;
    const auto [firstOfRow, endOfRow] = m_rows[row];
    for (std::size_t i = firstOfRow; i < endOfRow; ++i)
    {
        Band& band = m_bands[i];
        const Point onBand = band.FindNearestPoint(place);
        const float toBand = Dot(onBand - place, onBand - place);
        // Bands that don't move into the material are passed over even when they are nearer, so at
        // an edge the contact goes to the side that cuts.
        if (toBand <= squareDistance && IsMovingOut(band.GetNormal(outwards), motion))
        {
            nearest = &band;
            touched = onBand;
            squareDistance = toBand;
        }
    }
    if (!nearest)
        return std::nullopt;

    const Contact contact{std::atan2(outwards.y, outwards.x), touched.x, touched.y, outwards.y * touched.x};
    const auto isInPatch = [&](const Band& band)
    {
        const Point way = band.GetMiddle() - touched;
        return Dot(way, way) <= m_resolution * m_resolution / 4 && IsMovingOut(band.GetNormal(outwards), motion);
    };
    // The patch grows both ways from the nearest band and ends at the first one whose middle is
    // more than half a resolution away or that doesn't move out. The nearest band itself is marked
    // in any case.
    Band* first = nearest;
    while (first != m_bands.data() && isInPatch(first[-1]))
        --first;
    Band* end = nearest + 1;
    while (end != m_bands.data() + m_bands.size() && isInPatch(*end))
        ++end;
    for (Band& band : std::span(first, end))
        band.touched.Add(contact.angle, GetPatchWidth(contact.radius));
    return contact;
}

void qdvToolSurface::Clear()
{
    for (Band& band : m_bands)
        band.touched.Clear();
}

float qdvToolSurface::GetTouched(std::vector<TouchedAngles>& angles) const
{
    float area = 0;
    for (std::size_t i = 0; i < m_bands.size(); ++i)
    {
        const Band& band = m_bands[i];
        for (const auto& [from, to] : band.touched.GetRanges())
            angles.push_back({i, static_cast<float>(from), static_cast<float>(to)});
        // The side of a truncated cone, pi * (r1 + r2) * length, times the touched share. Length
        // 2, both radii 3 and a share of 0.25 give about 9.4.
        area += band.length * (band.start.x + band.end.x) * std::numbers::pi_v<float> * band.touched.GetShare();
    }
    return area;
}
} // namespace Verifier
