#include "qdVerifierCore/src/triangulation/reduction/VertexTrial.h"

#include "qdVerifierGeom/PointDistances.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Dual
{
namespace
{
constexpr std::uint32_t kNone = SurfaceFans::kNone;
constexpr float kSmooth = 0.9f; ///< the cosine of the angle between triangles that count as one side

/// The squared distance between the lines from `a` to `b` and from `c` to `d`.
float GetSquaredDistance(const Vector& a, const Vector& b, const Vector& c, const Vector& d)
{
    const Vector first = b - a;
    const Vector second = d - c;
    const Vector between = c - a;
    const float firstSquare = Dot(first, first);
    const float secondSquare = Dot(second, second);
    const float both = Dot(first, second);
    const float ofFirst = Dot(first, between);
    const float ofSecond = Dot(second, between);
    const float area = firstSquare * secondSquare - both * both;
    const auto divide = [](float share, float whole) { return whole > 0 ? std::clamp(share / whole, 0.0f, 1.0f) : 0; };
    const float onSecond =
        divide(divide(ofFirst * secondSquare - ofSecond * both, area) * both - ofSecond, secondSquare);
    const float onFirst = divide(ofFirst + onSecond * both, firstSquare);
    const Vector way = between + onSecond * second - onFirst * first;
    return Dot(way, way);
}

/// Puts triangles in their order around the vertex. Returns whether they close one ring.
bool SortRing(Fan& fan)
{
    for (auto leaf = fan.begin(); leaf + 1 != fan.end(); ++leaf)
    {
        const auto next = std::ranges::find(leaf + 1, fan.end(), leaf->last, &Leaf::next);
        if (next == fan.end())
            return false;
        std::iter_swap(leaf + 1, next);
    }
    return fan.back().last == fan.front().next;
}

bool IsStraightAbove(const VertexTrial::NewTriangle& triangle, const Vector& place)
{
    const auto& [a, b, c] = triangle.corners;
    const auto isInside = [&](const Vector& from, const Vector& to)
    { return Dot(Cross(triangle.normal, to - from), place - from) >= 0; };
    return isInside(a, b) && isInside(b, c) && isInside(c, a);
}
} // namespace

VertexTrial::Choice VertexTrial::Choose(std::uint32_t vertex)
{
    if (!TakeFan(vertex))
        return {};
    const KindBorder border(m_vertex, m_fan, m_tolerance.kinds);
    m_targets.clear();
    for (const Leaf& leaf : m_fan)
        if (border.Allows(leaf.next))
            if (const float reach = GetReach(leaf.nextPlace); reach <= 4 * m_tolerance.surface)
                m_targets.emplace_back(reach, leaf.next);
    std::ranges::sort(m_targets);
    const auto mayCome = [this]
    { return !m_mayCome || std::ranges::all_of(m_triangles, m_mayCome, &NewTriangle::corners); };
    for (const auto& [reach, target] : m_targets)
        if (const float cost = Measure(target, reach);
            cost <= m_tolerance.surface && m_fans.CanJoin(m_fan, target) && mayCome())
            return {cost, target};
    return {};
}

/// Collects the triangles around a vertex. Returns whether it can be removed at all.
bool VertexTrial::TakeFan(std::uint32_t vertex)
{
    constexpr std::size_t kLargest = 40;
    m_vertex = m_fans.GetPlace(vertex);
    m_fans.Get(vertex, m_fan);
    m_places.clear();
    if (m_fan.size() < 3 || m_fan.size() > kLargest || !SortRing(m_fan))
        return false;
    m_isFlat = IsFlat();
    for (const Leaf& leaf : m_fan)
        if (std::ranges::none_of(
                m_places, [&](const PlaceOfFan& place) { return Dot(place.normal, leaf.normal) > kSmooth; }))
            m_places.push_back({m_vertex, leaf.normal});
    for (const Leaf& leaf : m_fan)
        for (KeptPlace* place = m_keptPlaces[leaf.corner / 3]; place; place = place->next)
            m_places.push_back({place->position, leaf.normal, place});
    return true;
}

bool VertexTrial::IsFlat() const
{
    const Vector& normal = m_fan.front().normal;
    return std::ranges::all_of(m_fan,
        [&](const Leaf& leaf)
        {
            return Dot(leaf.normal, normal) > kSmooth &&
                   std::abs(Dot(normal, leaf.nextPlace - m_vertex)) <= m_tolerance.surface * kUnwatched;
        });
}

/// How far the place lies from the planes at the vertex.
float VertexTrial::GetReach(const Vector& place) const
{
    const Vector way = place - m_vertex;
    float reach = 0;
    for (const Leaf& leaf : m_fan)
        reach = std::max(reach, std::abs(Dot(leaf.normal, way)));
    return reach;
}

/// How far the surface moves from the places around the vertex that are kept of the first surface.
float VertexTrial::Measure(std::uint32_t target, float reach)
{
    if (!FindTriangles(target))
        return kNever;
    if (m_isFlat && !m_places.back().kept)
        return reach;
    const float limit = m_tolerance.surface * m_tolerance.surface;
    float farthest = 0;
    std::uint32_t under = kNone;
    for (const PlaceOfFan& place : m_places)
    {
        const Nearest nearest = FindNearest(place.position, place.normal);
        farthest = std::max(farthest, nearest.squaredDistance);
        if (farthest > limit)
            return kNever;
        if (!place.kept)
            under = nearest.triangle;
    }
    if (!m_isFlat)
        farthest = std::max(farthest, MeasureSides(under));
    return std::sqrt(farthest);
}

/// Measures how far new sides of triangles lie from the old ones. Where they cross, the surfaces are farthest from each
/// other. Each new side lies between two new triangles; one of all new triangles lies under the vertex.
float VertexTrial::MeasureSides(std::uint32_t under) const
{
    const auto middle = std::ranges::find(m_triangles, under, &NewTriangle::triangle) - m_triangles.begin();
    const float limit = m_tolerance.surface * m_tolerance.surface;
    float farthest = 0;
    for (std::ptrdiff_t side = 1; side < std::ssize(m_triangles); ++side)
    {
        const auto& [target, end, last] = m_triangles[side].corners;
        const auto cross = [&](const Vector& place)
        { farthest = std::max(farthest, GetSquaredDistance(target, end, m_vertex, place)); };
        if (side <= middle)
            for (std::ptrdiff_t i = 0; i < side; ++i)
                cross(m_triangles[i].corners[1]);
        else
            for (std::ptrdiff_t i = side; i < std::ssize(m_triangles); ++i)
                cross(m_triangles[i].corners[2]);
        if (farthest > limit)
            return kNever;
    }
    return farthest;
}

/// Finds the triangles that there would be after the vertex has moved. Returns whether they are sound.
bool VertexTrial::FindTriangles(std::uint32_t target)
{
    m_triangles.clear();
    const auto first = std::ranges::find(m_fan, target, &Leaf::next) - m_fan.begin();
    const Vector& p = m_fan[first].nextPlace;
    const bool isFar = Length(p - m_vertex) > m_tolerance.surface * kUnwatched; // else only slivers between them change
    for (std::size_t i = 1; i + 1 < m_fan.size(); ++i)
    {
        const Leaf& leaf = m_fan[(first + i) % m_fan.size()];
        const Vector a = leaf.nextPlace - p;
        const Vector b = leaf.lastPlace - p;
        const Vector cross = Cross(a, b);
        const float area = Length(cross);
        if (isFar && !(Dot(cross, leaf.normal) >= kLeastTurn * area))
            return false;
        if (const float shape = GetShape(a, b, area); isFar && shape < kThinnest)
        {
            const Vector oldA = leaf.nextPlace - m_vertex;
            const Vector oldB = leaf.lastPlace - m_vertex;
            if (shape < GetShape(oldA, oldB, Length(Cross(oldA, oldB))))
                return false;
        }
        const Vector normal = area > 0 ? cross / area : leaf.normal;
        m_triangles.push_back({leaf.corner / 3, {p, leaf.nextPlace, leaf.lastPlace}, normal});
    }
    return true;
}

/// The nearest of the new triangles that look the same way as a place does. A place at an edge belongs to both sides.
VertexTrial::Nearest VertexTrial::FindNearest(const Vector& place, const Vector& normal) const
{
    Nearest nearest;
    const auto isAlike = [&](const NewTriangle& triangle) { return Dot(triangle.normal, normal) >= kLeastTurn; };
    for (const NewTriangle& triangle : m_triangles)
        if (isAlike(triangle) && IsStraightAbove(triangle, place))
        {
            const float height = Dot(triangle.normal, place - triangle.corners[0]);
            if (height * height < nearest.squaredDistance)
                nearest = {height * height, triangle.triangle};
        }
    if (nearest.triangle != kNone)
        return nearest;
    const bool isLost = std::ranges::none_of(m_triangles, isAlike);
    for (const NewTriangle& triangle : m_triangles)
        if (isLost || isAlike(triangle))
        {
            geom::PointTriangle3Query query{place, triangle.corners, {}, {}};
            if (const float distance = SquaredDistancePointTriangle3(query); distance < nearest.squaredDistance)
                nearest = {distance, triangle.triangle};
        }
    return nearest;
}

void VertexTrial::KeepPlaces(float cost)
{
    constexpr float kLittle = 0.25f; // of the tolerance: edges that move less don't stray between their ends
    if (cost > kLittle * m_tolerance.surface)
        AddMiddlesOfEdges();
    for (const Leaf& leaf : m_fan)
        m_keptPlaces[leaf.corner / 3] = nullptr;
    const float kept = m_tolerance.surface * kUnwatched;
    for (auto& [position, normal, place] : m_places)
        if (const auto [distance, triangle] = FindNearest(position, normal); distance > kept * kept)
        {
            if (!place)
                place = &m_ownPlaces.emplace_back(position);
            place->next = std::exchange(m_keptPlaces[triangle], place);
        }
}

/// Adds the middles of sharp edges to the places that are watched. The ends of an edge may stay near the surface while
/// it strays between them.
void VertexTrial::AddMiddlesOfEdges()
{
    for (std::size_t i = 0; i < m_fan.size(); ++i)
        if (const Leaf& leaf = m_fan[i]; Dot(leaf.normal, m_fan[(i + 1) % m_fan.size()].normal) <= kSmooth)
            m_places.push_back({(m_vertex + leaf.lastPlace) / 2, leaf.normal});
}
} // namespace Verifier::Dual
