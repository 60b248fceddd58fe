#include "qdVerifierCore/src/bodies/SewSeams.h"

#include "foundation/qdvDsu.h"
#include "meshes/MeshBorder.h"
#include "meshes/TriangleTree.h"
#include "meshes/WeldVertices.h"

#include <algorithm>
#include <compare>
#include <functional>
#include <numeric>
#include <span>
#include <utility>

namespace Verifier
{
namespace
{
using Mesh = cadcam::qdTMesh<float>;
using Point = cadcam::qdTPoint3d<float>;
using Tree = cadcam::TriangleTree;

/// Finds the border points.
Tree MakePointTree(const Mesh::Points& points, const std::vector<cadcam::BorderSide>& border)
{
    std::vector<Tree::Triangle> ends;
    std::vector<char> isAdded(points.size());
    for (const cadcam::BorderSide& side : border)
        for (const std::uint32_t point : {side.from, side.to})
            if (!std::exchange(isAdded[point], true))
                ends.push_back({{points[point], points[point], points[point]}, static_cast<std::int32_t>(point)});
    return Tree(std::move(ends));
}

/// Calls `use(side, point)` for each border point that may be closer than `width` to a border side it doesn't belong
/// to.
template <class Use>
void ForPointsNearSides(
    const Mesh::Points& points, const std::vector<cadcam::BorderSide>& border, float width, const Use& use)
{
    const Tree tree = MakePointTree(points, border);
    for (const cadcam::BorderSide& side : border)
        for (const std::uint32_t point :
            tree.FindNearSegment(Tree::ExactPoint(points[side.from]), Tree::ExactPoint(points[side.to]), width))
            if (point != side.from && point != side.to)
                use(side, point);
}

void MoveCorners(Mesh& mesh, qdvDsu& joined)
{
    for (auto& triangle : mesh.GetTriangles())
        for (std::uint32_t& corner : triangle.vertexIndices)
            corner = joined.Find(corner);
}

/// Joins corners that are much closer together than their triangles are large. Returns whether there were any.
bool JoinCorners(Mesh& mesh, const std::vector<cadcam::BorderSide>& border, float width)
{
    const Mesh::Points& points = std::as_const(mesh).GetPoints();
    std::vector<float> reaches(points.size(), width);
    for (const auto& [from, to, opposite, triangle] : border)
    {
        constexpr float kShare = 0.1f; // of the shortest side, so that no triangle disappears
        const float reach = kShare * std::min({Length(points[to] - points[from]), Length(points[opposite] - points[to]),
                                         Length(points[from] - points[opposite])});
        for (const std::uint32_t corner : {from, to})
            reaches[corner] = std::min(reaches[corner], reach);
    }
    qdvDsu joined(points.size());
    bool isAnyJoined = false;
    const Tree tree = MakePointTree(points, border);
    for (const Tree::Triangle& end : tree.GetTriangles())
    {
        const auto point = static_cast<std::uint32_t>(end.owner);
        const Tree::ExactPoint place(points[point]);
        for (const std::uint32_t other : tree.FindNearSegment(place, place, reaches[point]))
            if (other != point && Length(points[other] - points[point]) <= std::min(reaches[point], reaches[other]))
            {
                joined.Unite(point, other);
                isAnyJoined = true;
            }
    }
    if (isAnyJoined)
        MoveCorners(mesh, joined);
    return isAnyJoined;
}

struct Pair
{
    float gap;
    std::uint32_t first; ///< border sides
    std::uint32_t second;
    bool isOpposite; ///< they run in opposite directions, unless one triangle is inside out
    auto operator<=>(const Pair&) const = default;
};

/// Border sides of different triangles whose ends are closer together than the width and than the reach of one of them.
/// The nearest come first.
std::vector<Pair> FindPairs(const Mesh::Points& points, const std::vector<cadcam::BorderSide>& border,
    const std::vector<std::uint32_t>& sides, const std::vector<float>& reaches, float width)
{
    const auto getMiddle = [&](std::uint32_t side)
    { return (points[border[side].from] + points[border[side].to]) / 2; };
    std::vector<Tree::Triangle> middles;
    for (const std::uint32_t side : sides)
        middles.push_back({{getMiddle(side), getMiddle(side), getMiddle(side)}, static_cast<std::int32_t>(side)});
    const Tree tree(std::move(middles));
    constexpr float kTurned = 10; // how much farther sides of one direction seem: they mostly are of bodies that touch
    std::vector<Pair> pairs;
    for (const std::uint32_t first : sides)
    {
        const Tree::ExactPoint middle(getMiddle(first));
        for (const std::uint32_t second : tree.FindNearSegment(middle, middle, width))
        {
            const cadcam::BorderSide& a = border[first];
            const cadcam::BorderSide& b = border[second];
            const auto getGap = [&](std::uint32_t from, std::uint32_t to)
            { return std::max(Length(points[a.from] - points[from]), Length(points[a.to] - points[to])); };
            const float opposite = getGap(b.to, b.from);
            const float gap = std::min(opposite, kTurned * getGap(b.from, b.to));
            if (first < second && a.triangle != b.triangle &&
                gap <= std::min(width, std::max(reaches[first], reaches[second])))
                pairs.push_back({gap, first, second, gap == opposite});
        }
    }
    std::ranges::sort(pairs, std::less());
    return pairs;
}

/// Gives triangles common sides that have corners of their own. Joined one after the other, the corners of one place
/// can end up in two where sides are hardly longer than the gaps. Returns whether there were any.
bool JoinSides(Mesh& mesh, const std::vector<cadcam::BorderSide>& border, std::span<const float> widths)
{
    const Mesh::Points& points = std::as_const(mesh).GetPoints();
    std::vector<std::uint32_t> useCounts(points.size());
    for (const auto& triangle : std::as_const(mesh).GetTriangles())
        for (const std::uint32_t corner : triangle.vertexIndices)
            ++useCounts[corner];
    std::vector<float> reaches;
    for (const cadcam::BorderSide& side : border)
    {
        constexpr float kShare = 0.3f; // of a side's length, so that the border of a patch doesn't close up
        const bool isLoose = useCounts[side.from] == 1 || useCounts[side.to] == 1;
        reaches.push_back(
            isLoose ? widths.back() : std::min(widths.front(), kShare * Length(points[side.to] - points[side.from])));
    }

    qdvDsu joined(points.size());
    std::vector<char> isJoined(border.size());
    std::vector<std::uint32_t> left(border.size());
    std::iota(left.begin(), left.end(), 0);
    const auto join = [&](float width)
    {
        for (const auto& [gap, first, second, isOpposite] : FindPairs(points, border, left, reaches, width))
            if (!isJoined[first] && !isJoined[second])
            {
                isJoined[first] = isJoined[second] = true;
                const cadcam::BorderSide& other = border[second];
                joined.Unite(border[first].from, isOpposite ? other.to : other.from);
                joined.Unite(border[first].to, isOpposite ? other.from : other.to);
            }
        std::erase_if(left, [&](std::uint32_t side) { return isJoined[side]; });
    };
    for (const float share : {0.001f, 0.01f, 0.1f}) // most are so near, and wide searches find very many short sides
        join(share * widths.front());
    std::ranges::for_each(widths, join);
    if (left.size() == border.size())
        return false;
    MoveCorners(mesh, joined);
    return true;
}

/// Merges border points that lie close together. Border sides up to the length `little` may disappear. Returns whether
/// any points were merged.
bool JoinPoints(Mesh& mesh, const std::vector<cadcam::BorderSide>& border, float width, float little)
{
    const Mesh::Points& points = std::as_const(mesh).GetPoints();
    std::vector<float> reaches(points.size(), width);
    for (const cadcam::BorderSide& side : border)
    {
        constexpr float kShare = 0.3f; // as a share of a side's length, so that longer sides don't disappear
        const float most = std::max(little, kShare * Length(points[side.to] - points[side.from]));
        reaches[side.from] = std::min(reaches[side.from], most);
        reaches[side.to] = std::min(reaches[side.to], most);
    }
    qdvDsu joined(points.size());
    bool isAnyJoined = false;
    ForPointsNearSides(points, border, width,
        [&](const cadcam::BorderSide& side, std::uint32_t point)
        {
            for (const std::uint32_t end : {side.from, side.to})
                if (const std::uint32_t a = joined.Find(point), b = joined.Find(end);
                    a != b && Length(points[a] - points[b]) <= std::min(reaches[point], reaches[end]))
                {
                    joined.Unite(a, b);
                    isAnyJoined = true;
                }
        });
    if (isAnyJoined)
        MoveCorners(mesh, joined);
    return isAnyJoined;
}

/// Where a border side passes close to a point of another patch, the side is bent through this point. Returns whether
/// there was one.
bool SplitSides(Mesh& mesh, const std::vector<cadcam::BorderSide>& border, float width)
{
    struct Stop
    {
        std::uint32_t triangle;
        std::uint32_t from;
        float share; ///< position on the side, from 0 to 1
        std::uint32_t point;
        auto operator<=>(const Stop&) const = default;
    };
    Mesh::Points& points = mesh.GetPoints();
    Mesh::Triangles& triangles = mesh.GetTriangles();
    std::vector<Stop> stops;
    ForPointsNearSides(points, border, width,
        [&](const cadcam::BorderSide& side, std::uint32_t point)
        {
            const Point way = points[side.to] - points[side.from];
            const Point offset = points[point] - points[side.from];
            const float share = Dot(offset, way) / Dot(way, way);
            if (share > 0 && share < 1 && point != side.opposite && Length(offset - way * share) <= width)
                stops.push_back({side.triangle, side.from, share, point});
        });
    std::ranges::sort(stops, std::less());
    for (auto stop = stops.begin(); stop != stops.end();)
    {
        const std::uint32_t triangle = stop->triangle;
        const auto corners = triangles[triangle].vertexIndices;
        const auto last = std::find_if(stop, stops.end(), [&](const Stop& s) { return s.triangle != triangle; });
        std::vector<std::uint32_t> outline;
        for (const std::uint32_t corner : corners)
        {
            outline.push_back(corner);
            for (auto s = stop; s != last; ++s)
                if (s->from == corner)
                    outline.push_back(s->point);
        }
        const auto middle = static_cast<std::uint32_t>(points.size());
        points.push_back((points[corners[0]] + points[corners[1]] + points[corners[2]]) * (1 / 3.0f));
        triangles[triangle] = {.vertexIndices = {outline.back(), outline.front(), middle}};
        for (std::size_t i = 1; i < outline.size(); ++i)
            triangles.push_back({.vertexIndices = {outline[i - 1], outline[i], middle}});
        stop = last;
    }
    return !stops.empty();
}

/// Sews with each of some widths. Where a side is split whose ends could have been joined with a larger width, gaps may
/// stay. Returns how many sides have no neighbour then.
std::size_t SewNearestFirst(
    Mesh& mesh, std::vector<cadcam::BorderSide> border, std::span<const float> widths, float little)
{
    for (const float width : widths)
    {
        if (border.empty())
            break;
        if (JoinPoints(mesh, border, width, little))
            border = FindBorder(mesh);
        if (SplitSides(mesh, border, width))
            border = FindBorder(mesh);
    }
    return border.size();
}

/// Joins all points first. That moves some farther than necessary.
std::size_t SewPointsFirst(
    Mesh& mesh, std::vector<cadcam::BorderSide> border, std::span<const float> widths, float little)
{
    bool isAnyJoined = false;
    for (const float width : widths)
        if (JoinPoints(mesh, border, width, little))
        {
            border = FindBorder(mesh);
            isAnyJoined = true;
        }
    return isAnyJoined ? SewNearestFirst(mesh, std::move(border), widths, little) : border.size();
}

float GetSize(const Mesh& mesh)
{
    const auto box = mesh.GetBoundingBox();
    return box.IsInitialized() ? Length(box.GetSize()) : 0;
}
} // namespace

std::size_t SewSeams(Mesh& mesh, float width)
{
    constexpr float kSeam = 1e-3f; // as a share of the mesh's size: CAD exports leave gaps this wide
    return SewNarrowSeams(mesh, std::max(width, kSeam * GetSize(mesh)));
}

std::size_t SewNarrowSeams(Mesh& mesh, float width)
{
    constexpr float kLittle = 1e-4f; // as a share of the mesh's size: too small to be seen
    constexpr float kStep = 10;
    const float size = GetSize(mesh);
    if (!(size > 0))
        return 0;
    const float little = std::min(kLittle * size, width);
    std::vector<float> widths{little};
    while (widths.back() < width)
        widths.push_back(std::min(kStep * widths.back(), width));
    cadcam::WeldVertices(mesh, 0);
    std::vector<cadcam::BorderSide> border = FindBorder(mesh);
    const auto update = [&]
    {
        cadcam::WeldVertices(mesh, 0); // leaves out points that aren't used any more, which saves time from here on
        border = FindBorder(mesh);
    };
    for (const float width : widths)
        if (JoinCorners(mesh, border, width))
            update();
    if (JoinSides(mesh, border, widths))
        update();
    Mesh other = mesh;
    std::size_t sideCount = SewNearestFirst(mesh, border, widths, little);
    if (sideCount > 0)
        if (const std::size_t otherCount = SewPointsFirst(other, border, widths, little); otherCount < sideCount)
        {
            mesh = other;
            sideCount = otherCount;
        }
    mesh.UpdateAllTriangleNormals();
    return sideCount;
}
} // namespace Verifier
