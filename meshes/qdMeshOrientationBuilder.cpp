/*
 * Gives each connected part of a set of triangles one winding and writes it out with new normals.
 * Orient checks the indices, then builds an Orientation, whose constructor sets duplicates aside
 * and links sides that meet at an edge. From each triangle not yet taken, AddComponent walks those
 * links, marks what has to turn, and lets volume or area decide between the two windings. The
 * taken flags are shared by these steps, so a triangle is written at most once. GetResult welds
 * points given by position and then goes the same way.
 */
#include "meshes/qdMeshOrientationBuilder.h"

#include "meshes/PointWelding.h"
#include "meshes/TriangleSides.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace cadcam
{
namespace
{
using Corners = std::array<std::uint32_t, 3>;
// Marks a side without a neighbour: a border, or an edge where the link was cut.
constexpr std::uint32_t kNone = 0xffffffff;

/// Side 0 of a triangle leads from corner 0 to corner 1. All sides are numbered through: three for each triangle.
std::uint32_t GetNextSide(std::uint32_t side)
{
    return side % 3 == 2 ? side - 2 : side + 1;
}

/// One walk over the triangles.
template <class T>
class Orientation
{
public:
    using Points = typename qdMeshOrientationBuilder<T>::Points;
    using Triangle = typename qdContainerMesh<T>::Triangle;
    using Triangles = typename qdContainerMesh<T>::Triangles;

    Orientation(const std::vector<Corners>& triangles, const Points& points, const qdMeshOrientationOptions<T>& options)
        : m_triangles(triangles),
          m_points(points),
          m_options(options),
          m_neighbours(3 * triangles.size(), kNone),
          m_hasCutEdge(triangles.size()),
          m_isTaken(triangles.size()),
          m_isTurned(triangles.size())
    {
        const auto equalPairs = FindEqualTriangles();
        // Must come before ConnectSides: the sides of a duplicate would make three or more at an
        // edge that two triangles share, and the edge would be cut.
        if (options.skipDuplicates)
            for (const auto& [first, second] : equalPairs)
                m_isTaken[second] = true;
        ConnectSides();
        // Needs the marks that ConnectSides has set. Two equal triangles on their own are linked
        // to each other and stay when finAngle is 0; with a positive finAngle and some area they
        // count as a fin, their edges are cut and both are dropped.
        if (!options.skipDuplicates)
            for (const auto& [first, second] : equalPairs)
                if (m_hasCutEdge[first]) // they are the two sides of a wall without thickness
                    m_isTaken[first] = m_isTaken[second] = true;
    }

    bool IsTaken(std::uint32_t triangle) const { return m_isTaken[triangle]; }

    /// Adds the triangles that are connected to this one; returns whether any was turned.
    bool AddComponent(std::uint32_t first, Triangles& result);

private:
    std::uint32_t GetCorner(std::uint32_t side) const { return m_triangles[side / 3][side % 3]; }
    qdTPoint3d<double> GetPoint(std::uint32_t side) const
    {
        return static_cast<qdTPoint3d<double>>(m_points[GetCorner(side)]);
    }
    bool RunsUpwards(std::uint32_t side) const { return GetCorner(side) < GetCorner(GetNextSide(side)); }

    std::vector<std::pair<std::uint32_t, std::uint32_t>> FindEqualTriangles() const;
    void ConnectSides();
    bool IsFin(std::uint32_t side, std::uint32_t otherSide) const;
    std::vector<std::uint32_t> Walk(std::uint32_t first);
    Triangle MakeTriangle(std::uint32_t triangle) const;

    const std::vector<Corners>& m_triangles;
    const Points& m_points;
    const qdMeshOrientationOptions<T>& m_options;
    std::vector<std::uint32_t> m_neighbours; ///< for each side the one of another triangle at the same edge
    std::vector<bool> m_hasCutEdge;          ///< the triangle has an edge that several others share, or one
    std::vector<bool> m_isTaken;
    // Whether the triangle leaves with the opposite of its winding in m_triangles; final only once
    // AddComponent has applied its rule.
    std::vector<bool> m_isTurned;
};

// Links sides only in pairs. An edge with one side is a border and stays unlinked without a mark;
// three or more sides, or a pair that forms a fin, stay unlinked and mark their triangles as cut.
template <class T>
void Orientation<T>::ConnectSides()
{
    std::vector<TriangleSide> sides;
    sides.reserve(m_neighbours.size());
    for (std::uint32_t triangle = 0; triangle < m_triangles.size(); ++triangle)
        if (!m_isTaken[triangle])
            AddSides(triangle, m_triangles[triangle], sides);
    ForEachEdge(sides,
        [this](std::span<const TriangleSide> edge)
        {
            if (edge.size() == 2 && !IsFin(edge[0].number, edge[1].number))
            {
                m_neighbours[edge[0].number] = edge[1].number;
                m_neighbours[edge[1].number] = edge[0].number;
            }
            else if (edge.size() > 1)
                for (const TriangleSide& side : edge)
                    m_hasCutEdge[side.number / 3] = true;
        });
}

/// Each triangle with the same corners as an earlier one, after that one.
template <class T>
std::vector<std::pair<std::uint32_t, std::uint32_t>> Orientation<T>::FindEqualTriangles() const
{
    std::vector<std::pair<Corners, std::uint32_t>> sorted;
    sorted.reserve(m_triangles.size());
    for (Corners corners : m_triangles)
    {
        // Sorted corners compare equal whatever the winding or starting corner: (2,0,1) and
        // (1,0,2) both become (0,1,2).
        std::ranges::sort(corners);
        sorted.emplace_back(corners, static_cast<std::uint32_t>(sorted.size()));
    }
    SortByNumber(
        sorted, [](const auto& triangle) { return triangle.first[0]; }, std::less());

    std::vector<std::pair<std::uint32_t, std::uint32_t>> result;
    // Equal triangles 4, 7 and 9 give the pairs (4,7) and (7,9), so marking each second one leaves
    // just the first.
    for (std::size_t i = 1; i < sorted.size(); ++i)
        if (sorted[i].first == sorted[i - 1].first)
            result.emplace_back(sorted[i - 1].second, sorted[i].second);
    return result;
}

/// Whether the two triangles close up like a fin at their edge.
template <class T>
bool Orientation<T>::IsFin(std::uint32_t side, std::uint32_t otherSide) const
{
    if (!(m_options.finAngle > 0))
        return false;
    // Both cross products use the same edge vector, so the angle between them is the opening
    // between the triangles, whichever way each is wound: 0 when folded shut, pi when flat. With
    // finAngle 0.1 the link is cut up to an opening of 0.1 radians.
    const auto start = GetPoint(side);
    const auto edge = GetPoint(GetNextSide(side)) - start;
    const auto across = Cross(edge, GetPoint(GetNextSide(GetNextSide(side))) - start);
    const auto otherAcross = Cross(edge, GetPoint(GetNextSide(GetNextSide(otherSide))) - start);
    const double lengths = std::sqrt(Dot(across, across) * Dot(otherAcross, otherAcross));
    return lengths > 0 && Dot(across, otherAcross) >= std::cos(double{m_options.finAngle}) * lengths;
}

/// The connected triangles, breadth first, turned to agree with the first one. Those that agree already come first:
/// where a mesh is so tangled that no winding suits all, nothing behind the tangle is turned.
template <class T>
std::vector<std::uint32_t> Orientation<T>::Walk(std::uint32_t first)
{
    std::vector<std::uint32_t> found;
    std::vector<std::uint32_t> disputed; // sides whose neighbour has the other winding
    const auto take = [&](std::uint32_t triangle, bool isTurned)
    {
        if (m_isTaken[triangle])
            return;
        m_isTaken[triangle] = true;
        m_isTurned[triangle] = isTurned;
        found.push_back(triangle);
    };
    take(first, false);
    for (std::size_t i = 0, next = 0; i < found.size(); ++i)
    {
        const std::uint32_t triangle = found[i];
        for (std::uint32_t side = 3 * triangle; side < 3 * triangle + 3; ++side)
        {
            const std::uint32_t otherSide = m_neighbours[side];
            if (otherSide == kNone)
                continue;
            // Neighbours of one winding run along their edge in opposite directions.
            if (RunsUpwards(side) == RunsUpwards(otherSide))
                disputed.push_back(side);
            else
                take(otherSide / 3, m_isTurned[triangle]);
        }
        // Runs only when found is used up, and stops once a take adds a triangle, so that one's
        // agreeing neighbours are followed before the next disputed side. A triangle reached
        // across a disputed side gets the opposite state of the one it was reached from.
        for (; i + 1 == found.size() && next < disputed.size(); ++next)
            take(m_neighbours[disputed[next]] / 3, !m_isTurned[disputed[next] / 3]);
    }
    return found;
}

template <class T>
bool Orientation<T>::AddComponent(std::uint32_t first, Triangles& result)
{
    const std::vector<std::uint32_t> component = Walk(first);

    double volume = 0;
    double areaKept = 0;
    double areaTurned = 0;
    // Measuring from a point of the mesh keeps the products small when the mesh lies far from
    // zero; a closed part has the same volume from every origin.
    const auto origin = static_cast<qdTPoint3d<double>>(m_points.front());
    for (const std::uint32_t triangle : component)
    {
        const auto a = GetPoint(3 * triangle) - origin;
        const auto normal = GetFaceNormal(a, GetPoint(3 * triangle + 1) - origin, GetPoint(3 * triangle + 2) - origin);
        // Any corner gives the same product, as all lie in the triangle's plane; a turned triangle
        // has the opposite normal and so the opposite sign. Only the sign of the sum matters, so
        // no constant factor is applied.
        volume += m_isTurned[triangle] ? -Dot(a, normal) : Dot(a, normal);
        (m_isTurned[triangle] ? areaTurned : areaKept) += Length(normal);
    }

    const bool isAreaRule = m_options.rule == qdMeshOrientationOptions<T>::Rule::Area;
    const double value = isAreaRule ? areaKept - areaTurned : volume;
    // With areas 3 kept and 5 turned, the area rule gives -2 and everything flips: the 5 go back
    // to their input winding and the 3 are turned. A value of 0 flips nothing unless invert is
    // set.
    const bool turnAll = (value < 0) != m_options.invert;
    for (const std::uint32_t triangle : component)
    {
        m_isTurned[triangle] = m_isTurned[triangle] != turnAll;
        result.push_back(MakeTriangle(triangle));
    }
    // After a flip the turned triangles are those Walk had kept. Triangles without area don't
    // count as a change.
    return (turnAll ? areaKept : areaTurned) > 0;
}

template <class T>
typename Orientation<T>::Triangle Orientation<T>::MakeTriangle(std::uint32_t triangle) const
{
    Triangle result{.vertexIndices = m_triangles[triangle]};
    // Swapping two corners reverses the winding, (4,7,9) to (7,4,9); the normal is computed
    // afterwards and so follows it.
    auto& [a, b, c] = result.vertexIndices;
    if (m_isTurned[triangle])
        std::swap(a, b);
    result.normal = GetFaceNormal(m_points[a], m_points[b], m_points[c]);
    return result;
}
} // namespace

template <class T>
void qdMeshOrientationBuilder<T>::AddTriangle(std::uint32_t i0, std::uint32_t i1, std::uint32_t i2)
{
    if (i0 != i1 && i1 != i2 && i2 != i0)
        m_triangles.push_back({i0, i1, i2});
}

template <class T>
void qdMeshOrientationBuilder<T>::AddTriangle(const Point& p0, const Point& p1, const Point& p2)
{
    for (const Point& point : {p0, p1, p2})
        CheckFinite(point);
    const auto first = static_cast<std::uint32_t>(m_points.size());
    m_points.insert(m_points.end(), {p0, p1, p2});
    AddTriangle(first, first + 1, first + 2);
}

template <class T>
void qdMeshOrientationBuilder<T>::Orient(
    const Points& points, bool separate, bool& changed, std::vector<misc::qdAutoPointer<Triangles>>& components) const
{
    // Orientation looks up points by these indices without a check of its own, so this has to come
    // first.
    for (const Corners& corners : m_triangles)
        for (const std::uint32_t corner : corners)
            CheckIndex(corner, points.size());

    changed = false;
    Orientation<T> orientation(m_triangles, points, m_options);
    for (std::uint32_t triangle = 0; triangle < m_triangles.size(); ++triangle)
    {
        if (orientation.IsTaken(triangle))
            continue;
        if (separate || components.empty())
            components.push_back(misc::MakeAutoPointer<Triangles>());
        changed |= orientation.AddComponent(triangle, *components.back());
    }
}

template <class T>
std::pair<misc::qdAutoPointer<typename qdMeshOrientationBuilder<T>::Triangles>,
    misc::qdAutoPointer<typename qdMeshOrientationBuilder<T>::Points>>
qdMeshOrientationBuilder<T>::GetResult(bool& changed) const
{
    const EqualPoints<T> equal = GroupEqualPoints<T>(m_points);
    const auto points = misc::MakeAutoPointer<Points>();
    points->reserve(equal.groups.size());
    for (const auto& group : equal.groups)
        points->push_back(group.position);

    // A second builder, because group numbers replace the old indices; a triangle with two corners
    // in one group drops out on the way.
    qdMeshOrientationBuilder welded(m_options);
    welded.Reserve(m_triangles.size());
    for (const auto& [i0, i1, i2] : m_triangles)
        welded.AddTriangle(equal.groupOfPoint[i0], equal.groupOfPoint[i1], equal.groupOfPoint[i2]);

    std::vector<misc::qdAutoPointer<Triangles>> components;
    welded.Orient(*points, false, changed, components);
    return {components.empty() ? misc::MakeAutoPointer<Triangles>() : components.front(), points};
}

template class qdMeshOrientationBuilder<float>;
template class qdMeshOrientationBuilder<double>;
} // namespace cadcam
