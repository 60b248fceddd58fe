#include "qdVerifierCore/SolidIntersection/src/surfaces/ClosedSurface.h"

#include "meshes/TriangleTree.h"
#include "meshes/WeldVertices.h"
#include "meshes/qdMeshOrientationBuilder.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <tuple>
#include <utility>

namespace Verifier::SI
{
namespace
{
using Vector = ClosedSurface::Vector;
using Corners = std::array<std::uint32_t, 3>;
using Part = std::vector<Corners>; ///< triangles that hang together

std::vector<Part> FindParts(const cadcam::qdTMesh<float>& mesh)
{
    cadcam::qdMeshOrientationOptions<float> options;
    options.rule = cadcam::qdMeshOrientationOptions<float>::Rule::Area; // so cavities stay cavities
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

double GetVolume(const Part& part, const std::vector<Vector>& points)
{
    const Vector& origin = points[part.front()[0]];
    double sum = 0;
    for (const auto& [a, b, c] : part)
        sum += Dot(points[a] - origin, Cross(points[b] - origin, points[c] - origin));
    return sum / 6;
}

void TurnOver(Part& part)
{
    for (Corners& corners : part)
        std::swap(corners[1], corners[2]);
}

/// A part that is inside out bounds a cavity when it lies in another part, and else has to be turned over.
void TurnOutwards(std::vector<Part>& parts, const std::vector<Vector>& points)
{
    std::vector<double> volumes;
    for (const Part& part : parts)
        volumes.push_back(GetVolume(part, points));
    if (std::accumulate(volumes.begin(), volumes.end(), 0.0) < 0)
        for (std::size_t i = 0; i < parts.size(); ++i)
        {
            TurnOver(parts[i]);
            volumes[i] = -volumes[i];
        }
    if (std::ranges::all_of(volumes, [](double volume) { return volume >= 0; }))
        return;

    std::vector<cadcam::TriangleTree::Triangle> triangles;
    const auto getPoint = [&points](std::uint32_t index) { return cadcam::TriangleTree::Point(points[index]); };
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (volumes[i] >= 0)
            for (const auto& [a, b, c] : parts[i])
                triangles.push_back({{getPoint(a), getPoint(b), getPoint(c)}, static_cast<std::int32_t>(i)});
    const cadcam::TriangleTree solids(std::move(triangles));
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (volumes[i] < 0 && !solids.IsInside(points[parts[i].front()[0]], {2, 0, 1}, true))
            TurnOver(parts[i]);
}

using DirectedEdge = std::pair<std::uint32_t, std::uint32_t>;

/// Finds the edges between triangles, and returns those that have a triangle on their left only.
std::vector<DirectedEdge> PairEdges(
    const std::vector<ClosedSurface::Triangle>& triangles, std::vector<ClosedSurface::Edge>& edges)
{
    struct Side
    {
        std::uint32_t low;
        std::uint32_t high;
        std::uint32_t triangle;
        bool isUpwards;
    };
    std::vector<Side> sides;
    sides.reserve(3 * triangles.size());
    for (std::uint32_t i = 0; i < triangles.size(); ++i)
        for (int k = 0; k < 3; ++k)
        {
            const std::uint32_t from = triangles[i].corners[k];
            const std::uint32_t to = triangles[i].corners[(k + 1) % 3];
            sides.push_back({std::min(from, to), std::max(from, to), i, from < to});
        }
    std::ranges::sort(sides, {}, [](const Side& s) { return std::tuple(s.low, s.high, s.isUpwards, s.triangle); });

    edges.clear();
    edges.reserve(sides.size() / 2);
    std::vector<DirectedEdge> openEdges;
    for (auto first = sides.begin(); first != sides.end();)
    {
        const auto last = std::find_if(
            first, sides.end(), [&](const Side& s) { return s.low != first->low || s.high != first->high; });
        auto upwards = std::find_if(first, last, [](const Side& s) { return s.isUpwards; });
        auto downwards = first;
        const auto lastDownwards = upwards;
        for (; downwards != lastDownwards && upwards != last; ++downwards, ++upwards)
            edges.push_back({first->low, first->high, upwards->triangle, downwards->triangle});
        for (; downwards != lastDownwards; ++downwards)
            openEdges.emplace_back(first->high, first->low);
        for (; upwards != last; ++upwards)
            openEdges.emplace_back(first->low, first->high);
        first = last;
    }
    return openEdges;
}

/// Covers every hole with triangles that meet in its middle.
void CoverHoles(ClosedSurface& surface, const std::vector<DirectedEdge>& openEdges)
{
    std::vector<std::uint32_t> parents(surface.points.size());
    std::iota(parents.begin(), parents.end(), 0u);
    const auto findHole = [&parents](std::uint32_t point)
    {
        while (parents[point] != point)
            point = parents[point] = parents[parents[point]];
        return point;
    };
    for (const auto& [from, to] : openEdges)
        parents[findHole(from)] = findHole(to);

    struct Middle
    {
        Vector sum;
        double count = 0;
        std::uint32_t point = 0;
    };
    std::vector<Middle> middles(surface.points.size());
    for (const auto& [from, to] : openEdges)
    {
        Middle& middle = middles[findHole(from)];
        middle.sum += surface.points[from];
        ++middle.count;
    }
    for (const auto& [from, to] : openEdges)
    {
        Middle& middle = middles[findHole(from)];
        if (middle.point == 0)
        {
            middle.point = static_cast<std::uint32_t>(surface.points.size());
            surface.points.push_back(middle.sum / middle.count);
        }
        surface.triangles.push_back({{to, from, middle.point}, {}});
    }
}

void ComputeNormals(ClosedSurface& surface)
{
    for (auto& [corners, normal] : surface.triangles)
    {
        const Vector& origin = surface.points[corners[0]];
        const Vector across = Cross(surface.points[corners[1]] - origin, surface.points[corners[2]] - origin);
        const double length = Length(across);
        normal = length > 0 ? across / length : Vector{};
    }
}

/// The way of a point when each face around it moves outwards by 1: the shortest that comes nearest to that.
class CornerWay
{
public:
    void AddFace(const Vector& normal)
    {
        m_xx += normal.x * normal.x;
        m_xy += normal.x * normal.y;
        m_xz += normal.x * normal.z;
        m_yy += normal.y * normal.y;
        m_yz += normal.y * normal.z;
        m_zz += normal.z * normal.z;
        m_sum += normal;
    }

    Vector Get() const
    {
        const double rest = 1e-6 * (m_xx + m_yy + m_zz); // for directions in which no face wants to go
        if (!(rest > 0))
            return {};
        const Vector x{m_xx + rest, m_xy, m_xz};
        const Vector y{m_xy, m_yy + rest, m_yz};
        const Vector z{m_xz, m_yz, m_zz + rest};
        const double determinant = Dot(x, Cross(y, z));
        const Vector way =
            Vector{Dot(m_sum, Cross(y, z)), Dot(m_sum, Cross(z, x)), Dot(m_sum, Cross(x, y))} / determinant;
        constexpr double kLongest = 3; // at the tips of needles
        const double length = Length(way);
        return length > kLongest ? way * (kLongest / length) : way;
    }

private:
    double m_xx = 0;
    double m_xy = 0;
    double m_xz = 0;
    double m_yy = 0;
    double m_yz = 0;
    double m_zz = 0;
    Vector m_sum;
};

void MoveFaces(ClosedSurface& surface, double offset)
{
    std::vector<CornerWay> ways(surface.points.size());
    for (const auto& [corners, normal] : surface.triangles)
        for (const std::uint32_t corner : corners)
            ways[corner].AddFace(normal);
    for (std::size_t i = 0; i < ways.size(); ++i)
        surface.points[i] += ways[i].Get() * offset;
}

std::pair<Vector, Vector> GetBounds(const std::vector<Vector>& points)
{
    std::pair bounds(points.front(), points.front());
    for (const Vector& p : points)
        for (int k = 0; k < 3; ++k)
        {
            bounds.first[k] = std::min(bounds.first[k], p[k]);
            bounds.second[k] = std::max(bounds.second[k], p[k]);
        }
    return bounds;
}
} // namespace

ClosedSurface MakeClosedSurface(const cadcam::qdTMesh<float>& mesh, double offset)
{
    cadcam::qdTMesh<float> welded(mesh);
    cadcam::WeldVertices(welded, 0);
    ClosedSurface surface;
    for (const auto& point : welded.GetPoints())
        surface.points.emplace_back(point);

    std::vector<Part> parts = FindParts(welded);
    if (parts.empty())
        return {};
    TurnOutwards(parts, surface.points);
    for (const Part& part : parts)
        for (const Corners& corners : part)
            surface.triangles.push_back({corners, {}});
    if (const auto openEdges = PairEdges(surface.triangles, surface.edges); !openEdges.empty())
    {
        CoverHoles(surface, openEdges);
        PairEdges(surface.triangles, surface.edges);
    }

    ComputeNormals(surface);
    if (offset != 0)
    {
        constexpr double kMostShrinking = 0.49;
        const auto [low, high] = GetBounds(surface.points);
        const double thickness = std::min({high.x - low.x, high.y - low.y, high.z - low.z});
        MoveFaces(surface, std::max(offset, -kMostShrinking * thickness));
        ComputeNormals(surface);
    }
    const auto [low, high] = GetBounds(surface.points);
    surface.box = {cadcam::qdTPoint3d<float>(low), cadcam::qdTPoint3d<float>(high)};
    surface.middle = (low + high) / 2;
    for (const Vector& point : surface.points)
        surface.radius = std::max(surface.radius, Length(point - surface.middle));
    return surface;
}
} // namespace Verifier::SI
