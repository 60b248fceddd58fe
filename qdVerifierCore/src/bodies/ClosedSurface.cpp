#include "qdVerifierCore/src/bodies/ClosedSurface.h"

#include "foundation/qdvDsu.h"
#include "meshes/TriangleTree.h"
#include "meshes/WeldVertices.h"
#include "meshes/qdMeshOrientationBuilder.h"
#include "qdVerifierCore/src/bodies/JoinTriangles.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <utility>

namespace Verifier::SI
{
namespace
{
using Vector = ClosedSurface::Vector;
using Edge = ClosedSurface::Edge;
using Corners = std::array<std::uint32_t, 3>;
using Part = std::vector<Corners>; ///< connected triangles

std::vector<Part> FindParts(const cadcam::qdTMesh<float>& mesh)
{
    cadcam::qdMeshOrientationOptions<float> options;
    options.skipDuplicates = true;
    options.rule = cadcam::qdMeshOrientationOptions<float>::Rule::Area; // keeps cavities
    cadcam::qdMeshOrientationBuilder<float> builder(options);
    builder.Reserve(mesh.GetTrianglesCount());
    for (const auto& triangle : mesh.GetTriangles())
        builder.AddTriangle(triangle.vertexIndices[0], triangle.vertexIndices[1], triangle.vertexIndices[2]);

    std::vector<misc::qdAutoPointer<cadcam::qdTMesh<float>::Triangles>> components;
    bool changed = false;
    builder.Orient(mesh.GetPoints(), true, changed, components);
    std::vector<Part> parts;
    for (const auto& component : components)
    {
        Part& part = parts.emplace_back();
        part.reserve(component->size());
        for (const auto& triangle : *component)
            part.push_back({triangle.vertexIndices[0], triangle.vertexIndices[1], triangle.vertexIndices[2]});
    }
    return parts;
}

/// The volumes of all parts, including the covers of their holes. The surface first contains the triangles of all
/// parts, and then the covers.
std::vector<double> GetVolumes(const std::vector<Part>& parts, const ClosedSurface& surface)
{
    std::vector<std::size_t> owners;
    std::vector<Vector> origins;
    for (const Part& part : parts)
    {
        owners.insert(owners.end(), part.size(), origins.size());
        origins.push_back(surface.points[part.front()[0]]);
    }
    const std::size_t count = owners.size();
    owners.resize(surface.triangles.size());
    for (const ClosedSurface::Edge& edge : surface.edges)
        if (const auto [first, last] = std::minmax(edge.left, edge.right); first < count && last >= count)
        {
            owners[last] = owners[first];
            origins[owners[first]] = surface.points[surface.triangles[last].corners[2]];
        }

    std::vector<double> volumes(parts.size());
    for (std::size_t i = 0; i < owners.size(); ++i)
    {
        const auto& [a, b, c] = surface.triangles[i].corners;
        const Vector& origin = origins[owners[i]];
        volumes[owners[i]] +=
            Dot(surface.points[a] - origin, Cross(surface.points[b] - origin, surface.points[c] - origin)) / 6;
    }
    return volumes;
}

void TurnOver(Part& part)
{
    for (Corners& corners : part)
        std::swap(corners[1], corners[2]);
}

/// Turns parts over that are inside out, except those that lie inside another part: these are cavities. Returns whether
/// any was turned.
bool TurnOutwards(std::vector<Part>& parts, std::vector<double> volumes, const std::vector<Vector>& points)
{
    const bool isInsideOut = std::accumulate(volumes.begin(), volumes.end(), 0.0) < 0;
    if (isInsideOut)
        for (std::size_t i = 0; i < parts.size(); ++i)
        {
            TurnOver(parts[i]);
            volumes[i] = -volumes[i];
        }
    if (std::ranges::all_of(volumes, [](double volume) { return volume >= 0; }))
        return isInsideOut;

    std::vector<cadcam::TriangleTree::Triangle> triangles;
    const auto getPoint = [&points](std::uint32_t index) { return cadcam::TriangleTree::Point(points[index]); };
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (volumes[i] >= 0)
            for (const auto& [a, b, c] : parts[i])
                triangles.push_back({{getPoint(a), getPoint(b), getPoint(c)}, static_cast<std::int32_t>(i)});
    const cadcam::TriangleTree solids(std::move(triangles));
    bool isAnyTurned = isInsideOut;
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (volumes[i] < 0 && !solids.IsInside(points[parts[i].front()[0]], {2, 0, 1}, true))
        {
            TurnOver(parts[i]);
            isAnyTurned = true;
        }
    return isAnyTurned;
}

/// Groups of triangle corners that meet in the same point and are joined along edges.
class CornerGroups
{
public:
    explicit CornerGroups(const ClosedSurface& surface) : m_surface(surface), m_corners(3 * surface.triangles.size()) {}

    void JoinAlong(const ClosedSurface::Edge& edge)
    {
        for (const std::uint32_t point : {edge.from, edge.to})
            m_corners.Unite(GetCorner(edge.left, point), GetCorner(edge.right, point));
    }

    /// Identifies the group by one of its corners.
    std::uint32_t Find(std::uint32_t triangle, std::uint32_t point) { return Find(GetCorner(triangle, point)); }
    std::uint32_t Find(std::uint32_t corner) { return m_corners.Find(corner); }

private:
    std::uint32_t GetCorner(std::uint32_t triangle, std::uint32_t point) const
    {
        const auto& corners = m_surface.triangles[triangle].corners;
        return 3 * triangle + (corners[0] == point ? 0 : corners[1] == point ? 1 : 2);
    }

    const ClosedSurface& m_surface;
    qdvDsu m_corners;
};

/// Gives the corners of triangles common normals where the surface is smooth. At the tip of a cone each triangle keeps
/// its own, although neighbours nearly lie in a plane.
void SmoothNormals(ClosedSurface& surface, double softest)
{
    CornerGroups groups(surface);
    for (const ClosedSurface::Edge& edge : surface.edges)
        if (Dot(surface.triangles[edge.left].normal, surface.triangles[edge.right].normal) > softest)
            groups.JoinAlong(edge);

    constexpr std::uint32_t kNone = 0xffffffff;
    std::vector<std::uint32_t> normalOfGroup(3 * surface.triangles.size(), kNone);
    for (std::uint32_t i = 0; i < surface.triangles.size(); ++i)
    {
        ClosedSurface::Triangle& triangle = surface.triangles[i];
        const auto& [a, b, c] = triangle.corners;
        const cadcam::qdTPoint3d<float> weighted(
            Cross(surface.points[b] - surface.points[a], surface.points[c] - surface.points[a]));
        for (std::uint32_t k = 0; k < 3; ++k)
        {
            std::uint32_t& normal = normalOfGroup[groups.Find(3 * i + k)];
            if (normal == kNone)
            {
                normal = static_cast<std::uint32_t>(surface.cornerNormals.size());
                surface.cornerNormals.emplace_back();
            }
            surface.cornerNormals[normal] += weighted;
            triangle.cornerNormals[k] = normal;
        }
    }
    for (auto& normal : surface.cornerNormals)
        normal = cadcam::Normalized(normal);

    const double farthest = (1 + softest) / 2; // allows the surface to bend in two directions at the same point
    for (ClosedSurface::Triangle& triangle : surface.triangles)
    {
        const auto flat = static_cast<std::uint32_t>(surface.cornerNormals.size());
        surface.cornerNormals.emplace_back(triangle.normal);
        const auto isOfTip = [&](std::uint32_t normal)
        { return Dot(Vector(surface.cornerNormals[normal]), triangle.normal) < farthest; };
        std::ranges::replace_if(triangle.cornerNormals, isOfTip, flat);
    }
}

void Complete(ClosedSurface& surface, double softest)
{
    if (softest < 1)
        SmoothNormals(surface, softest);
    cadcam::qd3dBoundingBox<double> box;
    for (const Vector& point : surface.points)
        box.Extend(point);
    surface.box = {cadcam::qdTPoint3d<float>(box.GetMinimum()), cadcam::qdTPoint3d<float>(box.GetMaximum())};
    surface.middle = (box.GetMinimum() + box.GetMaximum()) / 2;
    surface.radius = 0;
    for (const Vector& point : surface.points)
        surface.radius = std::max(surface.radius, Length(point - surface.middle));
}

/// Splits triangles at a height, so that each lies on one side of it.
void SplitTriangles(ClosedSurface& surface, double height)
{
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> crossings;
    const auto getCrossing = [&](std::uint32_t a, std::uint32_t b)
    {
        const std::pair<std::uint32_t, std::uint32_t> ends = std::minmax(a, b);
        const auto [crossing, isNew] = crossings.try_emplace(ends, static_cast<std::uint32_t>(surface.points.size()));
        if (isNew)
        {
            const Vector from = surface.points[ends.first];
            const Vector way = surface.points[ends.second] - from;
            surface.points.push_back(from + way * ((height - from.z) / way.z));
        }
        return crossing->second;
    };
    const auto isBelow = [&](std::uint32_t point) { return surface.points[point].z < height; };
    const std::size_t count = surface.triangles.size();
    for (std::size_t i = 0; i < count; ++i)
    {
        Corners corners = surface.triangles[i].corners;
        const auto belowCount = std::ranges::count_if(corners, isBelow);
        if (belowCount == 0 || belowCount == 3)
            continue;
        const bool isLonelyBelow = belowCount == 1;
        std::ranges::rotate(corners, std::ranges::find(corners, isLonelyBelow, isBelow));
        const auto& [lonely, next, last] = corners;
        const std::uint32_t toNext = getCrossing(lonely, next);
        const std::uint32_t toLast = getCrossing(lonely, last);
        surface.triangles[i].corners = {lonely, toNext, toLast};
        surface.triangles.push_back({{toNext, next, last}, {}});
        surface.triangles.push_back({{toNext, last, toLast}, {}});
    }
}

/// Finds where a corner point moves if each face around it moves outwards by 1: the least-squares solution, and the
/// shortest one if there are several.
class CornerWay
{
public:
    /// The weight only matters if no point satisfies all faces.
    void AddFace(const Vector& normal, double weight)
    {
        const Vector weighted = normal * weight;
        for (int i = 0; i < 3; ++i)
            m_rows[i] += weighted * normal[i];
        m_sum += weighted;
    }

    Vector Get() const
    {
        auto [x, y, z] = m_rows;
        const double rest = 1e-6 * (x.x + y.y + z.z); // keeps the system solvable in directions that no face determines
        if (!(rest > 0))
            return {};
        x.x += rest;
        y.y += rest;
        z.z += rest;
        const double determinant = Dot(x, Cross(y, z));
        const Vector way =
            Vector{Dot(m_sum, Cross(y, z)), Dot(m_sum, Cross(z, x)), Dot(m_sum, Cross(x, y))} / determinant;
        constexpr double kLongest = 3; // limit for sharp tips
        const double length = Length(way);
        return length > kLongest ? way * (kLongest / length) : way;
    }

private:
    std::array<Vector, 3> m_rows{}; ///< sum of the matrices n * transposed n
    Vector m_sum;
};

/// Whether the edge is so sharp that it must become round when its faces move outwards.
bool SticksOut(const ClosedSurface& surface, const Edge& edge)
{
    constexpr double kBlunt = 0.9; // the cosine between normals
    const Vector& left = surface.triangles[edge.left].normal;
    const Vector& right = surface.triangles[edge.right].normal;
    return Dot(left, right) < kBlunt &&
           Dot(Cross(left, right), surface.points[edge.to] - surface.points[edge.from]) > 0;
}

/// Moves all faces outwards by the offset, or inwards if it is negative. Around convex edges and corners the new
/// surface is round, and nowhere nearer than the offset.
class SurfaceMover
{
public:
    SurfaceMover(const ClosedSurface& surface, double offset) : m_old(surface), m_offset(offset), m_groups(surface) {}

    ClosedSurface Move()
    {
        std::vector<const Edge*> roundEdges;
        for (const Edge& edge : m_old.edges)
            if (m_offset > 0 && SticksOut(m_old, edge))
                roundEdges.push_back(&edge);
            else
                m_groups.JoinAlong(edge);
        MoveTriangles();
        for (const Edge* edge : roundEdges)
            AddRounding(*edge);

        const std::size_t pointCount = m_new.points.size();
        JoinTriangles(m_new);
        RoundCorners(pointCount);
        return std::move(m_new);
    }

private:
    static constexpr std::uint32_t kArcPoints = 4; ///< pieces of the arc that connects the two faces of an edge

    std::uint32_t AddPoint(std::uint32_t source, const Vector& way)
    {
        m_new.points.push_back(m_old.points[source] + way);
        m_sources.push_back(source);
        return static_cast<std::uint32_t>(m_new.points.size() - 1);
    }

    void MoveTriangles()
    {
        constexpr std::uint32_t kNone = 0xffffffff;
        const auto& triangles = m_old.triangles;
        m_pointOfGroup.assign(3 * triangles.size(), kNone);
        std::vector<CornerWay> ways;
        for (std::uint32_t i = 0; i < triangles.size(); ++i)
        {
            const auto& [corners, normal, cornerNormals] = triangles[i];
            const Vector& origin = m_old.points[corners[0]];
            const double area = Length(Cross(m_old.points[corners[1]] - origin, m_old.points[corners[2]] - origin));
            ClosedSurface::Triangle& moved = m_new.triangles.emplace_back();
            for (std::uint32_t k = 0; k < 3; ++k)
            {
                std::uint32_t& point = m_pointOfGroup[m_groups.Find(3 * i + k)];
                if (point == kNone)
                {
                    point = AddPoint(corners[k], {});
                    ways.emplace_back();
                }
                ways[point].AddFace(normal, std::sqrt(area));
                moved.corners[k] = point;
            }
        }
        geom::TAlignedBox3<double> box;
        for (const Vector& point : m_old.points)
            box.Extend(point);
        constexpr double kMostShrinking = 0.49; // as a share of each side of the box, so that something remains
        const Vector farthest = box.GetSize() * kMostShrinking;
        for (std::size_t i = 0; i < ways.size(); ++i)
        {
            const Vector way = ways[i].Get() * m_offset;
            m_new.points[i] += m_offset > 0 ? way : Maximum(Minimum(way, farthest), -farthest);
        }
    }

    /// The arc around an old point, from one of its new positions to another. Successive edges share it.
    std::uint32_t GetArc(std::uint32_t from, std::uint32_t to)
    {
        const auto [arc, isNew] = m_arcs.try_emplace({from, to}, static_cast<std::uint32_t>(m_new.points.size()));
        if (!isNew)
            return arc->second;
        const std::uint32_t source = m_sources[from];
        const Vector first = m_new.points[from] - m_old.points[source];
        const Vector last = m_new.points[to] - m_old.points[source];
        const double angle = std::atan2(Length(Cross(first, last)), Dot(first, last));
        const double sine = std::max(std::sin(angle), 1e-6);
        const double growth = 1 / std::cos(angle / (2 * kArcPoints)); // moves chords outside of the true arc
        for (std::uint32_t i = 0; i < kArcPoints; ++i)
        {
            const double passed = angle * (i + 0.5) / kArcPoints;
            AddPoint(source, (first * std::sin(angle - passed) + last * std::sin(passed)) * (growth / sine));
        }
        return arc->second;
    }

    std::array<std::uint32_t, kArcPoints + 2> GetArcPoints(const Edge& edge, std::uint32_t point)
    {
        const std::uint32_t left = m_pointOfGroup[m_groups.Find(edge.left, point)];
        const std::uint32_t right = m_pointOfGroup[m_groups.Find(edge.right, point)];
        std::array<std::uint32_t, kArcPoints + 2> points{left};
        points.back() = right;
        const std::uint32_t arc = GetArc(std::min(left, right), std::max(left, right));
        for (std::uint32_t i = 0; i < kArcPoints; ++i)
            points[i + 1] = arc + (left < right ? i : kArcPoints - 1 - i);
        return points;
    }

    void AddRounding(const Edge& edge)
    {
        const auto from = GetArcPoints(edge, edge.from);
        const auto to = GetArcPoints(edge, edge.to);
        for (std::size_t i = 0; i + 1 < from.size(); ++i)
        {
            m_new.triangles.push_back({{from[i], from[i + 1], to[i + 1]}, {}});
            m_new.triangles.push_back({{from[i], to[i + 1], to[i]}, {}});
        }
    }

    /// Between the rounded edges at a corner there is now only a flat cover. This moves its middle outwards, and a ring
    /// of points between the middle and the border.
    void RoundCorners(std::size_t firstMiddle)
    {
        // By the two points between which each one lies.
        std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> ring;
        const auto moveOut = [this](Vector& place, const Vector& source)
        {
            constexpr double kGrowth = 1.05; // keeps 98% of the triangles there outside of the true surface
            place = source + cadcam::Normalized(place - source) * (m_offset * kGrowth);
        };
        const auto getRingPoint = [&](std::uint32_t border, std::uint32_t middle, const Vector& source)
        {
            const auto [point, isNew] =
                ring.try_emplace({border, middle}, static_cast<std::uint32_t>(m_new.points.size()));
            if (isNew)
            {
                m_new.points.push_back((m_new.points[border] + m_new.points[middle]) / 2);
                moveOut(m_new.points.back(), source);
            }
            return point->second;
        };

        std::vector<bool> isRound(m_new.points.size() - firstMiddle);
        const std::size_t count = m_new.triangles.size();
        for (std::size_t i = 0; i < count; ++i)
        {
            const auto [from, to, middle] = m_new.triangles[i].corners; // the order of corners in a cover
            if (middle < firstMiddle)
                continue;
            const Vector& source = m_old.points[m_sources[from]];
            if (!isRound[middle - firstMiddle])
                moveOut(m_new.points[middle], source);
            isRound[middle - firstMiddle] = true;
            const std::uint32_t nearFrom = getRingPoint(from, middle, source);
            const std::uint32_t nearTo = getRingPoint(to, middle, source);
            m_new.triangles[i].corners = {from, to, nearTo};
            m_new.triangles.push_back({{from, nearTo, nearFrom}, {}});
            m_new.triangles.push_back({{nearFrom, nearTo, middle}, {}});
        }
        JoinTriangles(m_new);
    }

    const ClosedSurface& m_old;
    ClosedSurface m_new;
    double m_offset;
    CornerGroups m_groups;
    std::vector<std::uint32_t> m_pointOfGroup;
    std::vector<std::uint32_t> m_sources;                                    ///< for each new point the old one
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> m_arcs; ///< index of each arc's first point
};
} // namespace

ClosedSurface MakeClosedSurface(const cadcam::qdTMesh<float>& mesh, double offset, double softest)
{
    cadcam::qdTMesh<float> welded(mesh);
    cadcam::WeldVertices(welded, 0);
    ClosedSurface surface;
    for (const auto& point : welded.GetPoints())
        surface.points.emplace_back(point);

    std::vector<Part> parts = FindParts(welded);
    if (parts.empty())
        return {};
    const std::size_t pointCount = surface.points.size();
    const auto join = [&]
    {
        surface.points.resize(pointCount);
        surface.triangles.clear();
        surface.triangles.reserve(welded.GetTrianglesCount());
        for (const Part& part : parts)
            for (const Corners& corners : part)
                surface.triangles.push_back({corners, {}});
        JoinTriangles(surface);
    };
    join();
    if (TurnOutwards(parts, GetVolumes(parts, surface), surface.points))
        join();
    const bool hadHoles = surface.points.size() > pointCount;
    if (offset != 0)
        surface = SurfaceMover(surface, offset).Move();
    Complete(surface, softest);
    surface.hadHoles = hadHoles;
    return surface;
}

void CutBottom(ClosedSurface& surface, double height, double softest)
{
    SplitTriangles(surface, height);
    for (Vector& point : surface.points)
        point.z = std::max(point.z, height); // the part below becomes the flat bottom
    surface.edges.clear();
    surface.cornerNormals.clear();
    JoinTriangles(surface);
    Complete(surface, softest);
}
} // namespace Verifier::SI
