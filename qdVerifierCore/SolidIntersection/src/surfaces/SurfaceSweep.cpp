/*
 * Builds the closed boundary of the space that a triangle surface passes through in one movement,
 * and finds normals on it. The constructor expresses the step as a velocity in the surface's own
 * coordinates, where it stays the same throughout the movement, so the border between triangles
 * looking ahead and looking back does not shift on the surface. Straight steps take this border
 * from whole edges, screws from divided triangles whose rims are placed at several moments.
 * GetNormal reads triangle numbers by the scheme with which AddTo gives them out, so the two have
 * to change together.
 */
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceSweep.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace Verifier::SI
{
namespace
{
using Vector = ClosedSurface::Vector;
} // namespace

SurfaceSweep::SurfaceSweep(const ClosedSurface& surface, const SurfaceStep& step, const ScrewFineness& fineness)
    : m_surface(surface),
      m_step(step),
      m_first(step.GetMiddle(0)),
      m_last(step.GetMiddle(1)),
      m_velocity{surface.middle, step.to - step.from, {}},
      m_start(Place(surface.points, 0))
{
    const auto toSurface = [&step](const Vector& direction) { return step.rotation.Conjugated().Rotate(direction); };
    if (!step.IsStraight())
    {
        const Vector axis = cadcam::Normalized(step.turn);
        // The difference of the end positions is a chord, so only its part along the axis is a
        // velocity. The rest comes from turn and arm: with an arm of 10 and half a turn it is 31.4
        // per movement, while the chord is only 20.
        m_velocity.ofMiddle = axis * Dot(m_velocity.ofMiddle, axis) + Cross(step.turn, step.GetArm());
        m_velocity.spin = toSurface(step.turn);
    }
    m_velocity.ofMiddle = toSurface(m_velocity.ofMiddle);
    if (step.IsStraight())
        FindStraightRims();
    else
        FollowScrew(fineness);
}

void SurfaceSweep::FindStraightRims()
{
    m_looksAhead.resize(m_surface.triangles.size());
    std::ranges::transform(m_surface.triangles, m_looksAhead.begin(),
        [way = m_velocity.ofMiddle](const auto& triangle) { return Dot(triangle.normal, way) > 0; });
    // An edge is a rim if just one of its two triangles looks ahead. The rim is directed so that
    // this triangle is on its left, which gives the walls a consistent winding and lets their
    // normals point outwards.
    for (const ClosedSurface::Edge& edge : m_surface.edges)
        if (m_looksAhead[edge.left] > m_looksAhead[edge.right])
            m_rims.push_back({edge.from, edge.to, edge.left, edge.right});
        else if (m_looksAhead[edge.left] < m_looksAhead[edge.right])
            m_rims.push_back({edge.to, edge.from, edge.right, edge.left});
}

void SurfaceSweep::FollowScrew(const ScrewFineness& fineness)
{
    // Points on arcs are connected by chords, which may be off by `error`.
    const double radius = std::min(Length(m_step.GetArm()) + m_surface.radius, GetReach(fineness.stock));
    // A chord over an angle a leaves its arc by about radius * a * a / 8, solved here for the
    // angle. With a radius of 80 and an error of 0.001 that is 0.01, so a quarter turn of 1.571
    // takes 158 pieces.
    const double angle = std::sqrt(8 * fineness.error / radius);
    const int count = std::max(static_cast<int>(std::ceil(Length(m_step.turn) / angle)), 1);

    m_end = Place(m_surface.points, 1);
    m_divided = DivideFaces(m_surface, m_velocity, 1. / count, fineness.error, MakeFindSides(fineness.stock));
    m_rims = std::move(m_divided.rims);
    const auto append = [](std::vector<Vector>& places, const std::vector<Vector>& others)
    { places.insert(places.end(), others.begin(), others.end()); };
    // The new points go behind the surface's own, the order that GetPoint and the corners of the
    // divided faces rely on.
    append(m_start, Place(m_divided.points, 0));
    append(m_end, Place(m_divided.points, 1));

    // Rims share points, so each point gets a new number at its first use and is placed once per
    // moment. Rims 7-9 and 9-4 become 0-1 and 1-2, and m_rimPoints keeps 7, 9, 4 for GetPoint.
    constexpr std::uint32_t kNone = 0xffffffff;
    std::vector<std::uint32_t> indices(m_start.size(), kNone);
    std::vector<Vector> points;
    for (Rim& rim : m_rims)
        for (std::uint32_t* point : {&rim.from, &rim.to})
        {
            std::uint32_t& index = indices[*point];
            if (index == kNone)
            {
                index = static_cast<std::uint32_t>(points.size());
                points.push_back(GetPoint(*point));
                m_rimPoints.push_back(*point);
            }
            *point = index;
        }
    // There is one more place than pieces. The first and last shares are exactly 0 and 1, so the
    // walls meet the faces placed there.
    for (int i = 0; i <= count; ++i)
        m_rimPlaces.push_back(Place(points, static_cast<double>(i) / count));
}

/// The distance of the box's farthest corner from the axis of the screw.
double SurfaceSweep::GetReach(const geom::TAlignedBox3<float>& box) const
{
    const Vector axis = cadcam::Normalized(m_step.turn);
    const Vector onAxis = m_step.from - m_step.GetArm();
    std::array<cadcam::qdTPoint3d<float>, 8> corners;
    box.GetCorners(corners, geom::CornerOrder::FirstAxisFastest);
    double reach = 0;
    for (const auto& corner : corners)
        reach = std::max(reach, Length(Cross(Vector(corner) - onAxis, axis)));
    return reach;
}

FindSides SurfaceSweep::MakeFindSides(const geom::TAlignedBox3<float>& box) const
{
    // For up to half a turn, a point leaves the straight line between its ends by no more than
    // this. At 100 from the axis, a turn of 60 degrees gives 100 * (1 - cos 30) = 13.4.
    const double bulge = (Length(m_step.GetArm()) + m_surface.radius) * (1 - std::cos(Length(m_step.turn) / 2));
    const auto find = [box, bulge](const Vector& place)
    {
        return (place.x < box.min.x - bulge) | (place.x > box.max.x + bulge) << 1 | (place.y < box.min.y - bulge) << 2 |
               (place.y > box.max.y + bulge) << 3 | (place.z < box.min.z - bulge) << 4 |
               (place.z > box.max.z + bulge) << 5;
    };
    return [this, find](const Vector& point)
    {
        const auto place = [&](const MATH::Frame<double>& middle)
        { return middle.position + middle.rotation.Rotate(point - m_surface.middle); };
        // Only sides that the point is beyond at both ends remain: 33 (below min.x and above
        // max.z) at the start and 1 at the end give 1.
        return static_cast<std::uint8_t>(find(place(m_first)) & find(place(m_last)));
    };
}

const Vector& SurfaceSweep::GetPoint(std::uint32_t index) const
{
    const std::size_t count = m_surface.points.size();
    return index < count ? m_surface.points[index] : m_divided.points[index - count];
}

std::vector<Vector> SurfaceSweep::Place(const std::vector<Vector>& points, double share) const
{
    const MATH::Frame<double> frame = m_step.GetMiddle(share);
    const Vector x = frame.rotation.Rotate({1, 0, 0});
    const Vector y = frame.rotation.Rotate({0, 1, 0});
    const Vector z = frame.rotation.Rotate({0, 0, 1});
    std::vector<Vector> places(points.size());
    for (std::size_t i = 0; i < points.size(); ++i)
    {
        const Vector p = points[i] - m_surface.middle;
        Vector& place = places[i]; // assigning whole points would copy them over the stack
        place.x = frame.position.x + x.x * p.x + y.x * p.y + z.x * p.z;
        place.y = frame.position.y + x.y * p.x + y.y * p.y + z.y * p.z;
        place.z = frame.position.z + x.z * p.x + y.z * p.y + z.z * p.z;
    }
    return places;
}

geom::TAlignedBox3<float> SurfaceSweep::GetBox() const
{
    geom::TAlignedBox3<float> box;
    const auto extend = [&box](const std::vector<Vector>& places)
    {
        for (const Vector& place : places)
            box.Extend(cadcam::qdTPoint3d<float>(place));
    };
    extend(m_start);
    if (m_step.IsStraight())
    {
        const cadcam::qdTPoint3d<float> way(m_step.to - m_step.from);
        box.Extend({box.min + way, box.max + way});
    }
    extend(m_end);
    std::ranges::for_each(m_rimPlaces, extend);
    return box;
}

Vector SurfaceSweep::GetNormal(std::uint32_t triangle, const Vector& place) const
{
    const auto toSurface = [&](const MATH::Frame<double>& middle)
    { return m_surface.middle + middle.rotation.Conjugated().Rotate(place - middle.position); };

    if (triangle < NailCrossings::kWall)
    {
        // Names below the triangle count are faces at the start, the next ones the same faces at
        // the end: with 500 triangles, 720 is triangle 220 at the end.
        const auto count = static_cast<std::uint32_t>(m_surface.triangles.size());
        const MATH::Frame<double>& middle = triangle < count ? m_first : m_last;
        return middle.rotation.Rotate(GetFaceNormal(triangle % count, toSurface(middle)));
    }

    // For a wall, find which point of the rim passed this place, and when. Half way through this piece of the wall, the
    // place is off the rim's start by `length` along the rim and by a share of the movement.
    const std::uint32_t index = triangle - NailCrossings::kWall;
    // Walls are numbered rim by rim within each piece of the movement. With 40 rims and 10 pieces,
    // index 95 is rim 15 in piece 2, whose middle is at share 0.25.
    const std::uint32_t wall = index / static_cast<std::uint32_t>(m_rims.size());
    const Rim& rim = m_rims[index % m_rims.size()];
    const double walls = m_step.IsStraight() ? 1 : static_cast<double>(m_rimPlaces.size() - 1);
    const double halfWay = (wall + 0.5) / walls;
    const Vector from = GetPoint(m_step.IsStraight() ? rim.from : m_rimPoints[rim.from]);
    const Vector to = GetPoint(m_step.IsStraight() ? rim.to : m_rimPoints[rim.to]);
    const Vector velocity = m_velocity.GetAt((from + to) / 2);
    const Vector across = Cross(to - from, velocity);
    const double square = Dot(across, across);
    // A rim without length, or one that moves along itself, spans no area and has no normal. The
    // test also catches NaN.
    if (!(square > 0))
        return {};
    const Vector beside = toSurface(m_step.GetMiddle(halfWay)) - from;
    // This solves beside = length * (to - from) + time * velocity by cross products, each of which
    // removes one of the two unknowns. Clamping keeps the place on the rim and within this piece
    // of the movement.
    const double length = std::clamp(Dot(Cross(beside, velocity), across) / square, 0., 1.);
    const double share =
        halfWay + std::clamp(Dot(Cross(to - from, beside), across) / square, -0.5 / walls, 0.5 / walls);
    return m_step.GetMiddle(share).rotation.Rotate(GetRimNormal(rim, from + (to - from) * length, to - from));
}

Vector SurfaceSweep::GetFaceNormal(std::uint32_t triangle, const Vector& place) const
{
    const ClosedSurface::Triangle& face = m_surface.triangles[triangle];
    Vector sum;
    for (int k = 0; k < 3; ++k)
    {
        const Vector next = m_surface.points[face.corners[(k + 1) % 3]] - place;
        const Vector last = m_surface.points[face.corners[(k + 2) % 3]] - place;
        // Twice the area of the part opposite corner k, which is the corner's weight. Places
        // slightly outside the triangle would give negative weights, which become 0. The sum is
        // normalised later, so the weights need no division.
        const double share = std::max(Dot(Cross(next, last), face.normal), 0.0);
        sum += Vector(m_surface.cornerNormals[face.cornerNormals[k]]) * share;
    }
    const Vector normal = cadcam::Normalized(sum);
    return normal == Vector{} ? face.normal : normal;
}

/// The normal of a wall, at right angles to the movement. If the surface on either side of the rim continues smoothly
/// into the wall, the wall gets that surface's normal, or its own one otherwise. Where both sides imitate the same
/// round surface, larger differences are allowed.
Vector SurfaceSweep::GetRimNormal(const Rim& rim, const Vector& place, const Vector& along) const
{
    constexpr double kSoft = 0.9;
    constexpr double kGoesOn = 0.996;
    const Vector velocity = m_velocity.GetAt(place);
    const Vector wallNormal = cadcam::Normalized(Cross(along, velocity));
    const Vector normals[]{GetFaceNormal(rim.ahead, place), GetFaceNormal(rim.behind, place)};
    const double nearest = Dot(normals[0], normals[1]) > kGoesOn ? kSoft : kGoesOn;
    for (const Vector& normal : normals)
    {
        const Vector square = cadcam::Normalized(normal - velocity * (Dot(normal, velocity) / Dot(velocity, velocity)));
        if (Dot(square, wallNormal) > nearest)
            return square;
    }
    return wallNormal;
}
} // namespace Verifier::SI
