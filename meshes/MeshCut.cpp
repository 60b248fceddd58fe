#include "meshes/MeshCut.h"

#include "meshes/PointWelding.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>

namespace cadcam
{
namespace
{
using Point = MeshCut::Point;
using Outline = MeshCut::Outline;

void Append(Outline& outline, const Point& point)
{
    if (outline.empty() || outline.back() != point)
        outline.push_back(point);
}

/// Whether a closed line spans nothing: it has no area worth its length.
bool IsStraight(const Outline& outline)
{
    constexpr double kThinnest = 1e-9;
    Point area;
    double length = 0;
    for (std::size_t i = 1; i < outline.size(); ++i)
    {
        area += Cross(outline[i - 1] - outline[0], outline[i] - outline[0]);
        length += Length(outline[i] - outline[i - 1]);
    }
    return Length(area) <= kThinnest * length * length;
}

/// From the end of each chain it goes on to the nearest beginning, be it its own.
std::vector<Outline> JoinChains(std::vector<Outline> chains)
{
    std::vector<Outline> outlines;
    while (!chains.empty())
    {
        Outline outline = std::move(chains.back());
        chains.pop_back();
        while (!chains.empty())
        {
            const auto getWidth = [&outline](const Outline& chain) { return Length(chain.front() - outline.back()); };
            const auto nearest = std::ranges::min_element(chains, {}, getWidth);
            if (getWidth(outline) <= getWidth(*nearest) && !IsStraight(outline))
                break;
            for (const Point& point : *nearest)
                Append(outline, point);
            std::swap(*nearest, chains.back());
            chains.pop_back();
        }
        Append(outline, Point(outline.front()));
        outlines.push_back(std::move(outline));
    }
    return outlines;
}
} // namespace

/// The same for all triangles at the edge.
Point CutPlane::GetCrossing(const Point& below, const Point& above) const
{
    const double share = (level - GetLevel(below)) / (GetLevel(above) - GetLevel(below));
    const Point crossing = below + (above - below) * std::clamp(share, 0.0, 1.0);
    return crossing - normal * (GetLevel(crossing) - level); // without what rounding has added
}

void CutPlane::Cut(std::vector<Point>& polygon) const
{
    if (std::ranges::all_of(polygon, [this](const Point& corner) { return IsAbove(corner); }))
        return;
    const std::vector<Point> whole = std::exchange(polygon, {});
    for (std::size_t i = 0; i < whole.size(); ++i)
    {
        const Point& from = whole[i];
        const Point& to = whole[(i + 1) % whole.size()];
        if (IsAbove(from))
            polygon.push_back(from);
        if (IsAbove(from) != IsAbove(to))
            polygon.push_back(IsAbove(to) ? GetCrossing(from, to) : GetCrossing(to, from));
    }
}

MeshCut::MeshCut(const qdTMesh<double>& mesh, const Point& normal)
    : m_length(Length(normal)), m_plane{normal / m_length}
{
    mesh.Validate();
    const EqualPoints<double> places = GroupEqualPoints<double>(mesh.GetPoints());
    for (const auto& place : places.groups)
    {
        m_points.push_back(place.position);
        m_heights.push_back(m_plane.GetLevel(place.position));
    }
    for (const auto& triangle : mesh.GetTriangles())
    {
        std::array<std::uint32_t, 3> corners;
        std::ranges::transform(
            triangle.vertexIndices, corners.begin(), [&](std::uint32_t point) { return places.groupOfPoint[point]; });
        const auto& [a, b, c] = corners;
        if (a != b && b != c && c != a)
            m_triangles.push_back(corners);
    }
}

void MeshCut::SpareFlatSides(double tolerance)
{
    constexpr double kParallel = 0.99; // cosine
    std::vector<std::pair<double, double>> sides;
    for (const auto& [a, b, c] : m_triangles)
    {
        const auto [low, high] = std::minmax({m_heights[a], m_heights[b], m_heights[c]});
        if (low < m_plane.level - tolerance || high > m_plane.level + tolerance)
            continue;
        const Point across = Cross(m_points[b] - m_points[a], m_points[c] - m_points[a]);
        if (std::abs(Dot(across, m_plane.normal)) > kParallel * Length(across))
            sides.emplace_back(low, high);
    }
    std::ranges::sort(sides);
    for (const auto& [low, high] : sides) // a side wholly above the plane doesn't count
        if (low <= m_plane.highestInPlane)
            m_plane.highestInPlane = std::max(m_plane.highestInPlane, high);
}

MeshCut::Passage MeshCut::FindPassage(const std::array<std::uint32_t, 3>& corners) const
{
    Passage passage;
    for (int i = 0; i < 3; ++i)
    {
        const std::uint32_t from = corners[i];
        const std::uint32_t to = corners[(i + 1) % 3];
        if (IsAbove(from) && !IsAbove(to))
            passage.down = {to, from};
        else if (!IsAbove(from) && IsAbove(to))
            passage.up = {from, to};
    }
    return passage;
}

std::vector<Outline> MeshCut::FindOutlines() const
{
    std::vector<Outline> outlines;
    std::vector<Outline> openChains;
    for (Outline& chain : FindChains())
        (chain.front() == chain.back() ? outlines : openChains).push_back(std::move(chain));
    std::ranges::move(JoinChains(std::move(openChains)), std::back_inserter(outlines));
    std::erase_if(outlines, IsStraight);
    return outlines;
}

/// Each triangle leads from one of its edges to another one, where the next triangle goes on.
std::vector<Outline> MeshCut::FindChains() const
{
    std::vector<Passage> passages;
    for (const auto& corners : m_triangles)
        if (IsAbove(corners[0]) != IsAbove(corners[1]) || IsAbove(corners[0]) != IsAbove(corners[2]))
            passages.push_back(FindPassage(corners));
    std::ranges::stable_sort(passages, {}, &Passage::down);

    std::map<Edge, int> beginnings; // how many more chains begin at an edge than end there
    for (const auto& [down, up] : passages)
    {
        ++beginnings[down];
        --beginnings[up];
    }
    std::vector<bool> isDone(passages.size());
    const auto findNext = [&](const Edge& edge)
    {
        auto passage = std::ranges::lower_bound(passages, edge, {}, &Passage::down);
        while (passage != passages.end() && passage->down == edge && isDone[passage - passages.begin()])
            ++passage;
        return passage != passages.end() && passage->down == edge ? passage : passages.end();
    };

    std::vector<Outline> chains;
    for (const bool isAtHole : {true, false}) // else a chain could begin in its middle
        for (const auto& [first, up] : passages)
        {
            if (isAtHole && beginnings[first] <= 0)
                continue;
            --beginnings[first];
            Outline chain;
            for (auto passage = findNext(first); passage != passages.end(); passage = findNext(passage->up))
            {
                isDone[passage - passages.begin()] = true;
                Append(chain, GetCrossing(passage->down));
                Append(chain, GetCrossing(passage->up));
            }
            if (chain.size() > 1)
                chains.push_back(std::move(chain));
        }
    return chains;
}
} // namespace cadcam
