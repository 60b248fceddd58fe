#include "qdVerifierCore/src/triangulation/UprightBlockSurface.h"

#include "qdVerifierCore/src/triangulation/DoubledNails.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <utility>

namespace Verifier::Dual
{
namespace
{
constexpr std::int32_t kCells = BlockSurface::kCells;

/// A nail's number in the block. The block knows the nails of its own cells and those around them.
using Nail = std::int32_t;
constexpr Nail kSide = kCells + 3;

/// The ways to the nails around one, counter-clockwise.
constexpr std::array<Nail, 8> kWays{1, kSide + 1, kSide, kSide - 1, -1, -kSide - 1, -kSide, 1 - kSide};

/// Where a nail enters material or, at odd indices, leaves it.
struct NailEnd
{
    Nail nail;
    std::uint32_t index;

    bool IsExit() const { return index % 2 != 0; }
    friend bool operator==(const NailEnd&, const NailEnd&) = default;
};

/// The square between four nails is divided into two triangles. What the surface does in the wall between two nails
/// depends on nothing else, so it closes up from one triangle to the next.
class UprightBlockSurfaceBuilder
{
public:
    UprightBlockSurfaceBuilder(const qdvExtFieldWorkpiece& stock, const DoubledNails& nails, const Place& firstCell,
        const KindFinder& findKind)
        : m_stock(stock), m_findKind(findKind), m_nails(nails), m_firstNail{firstCell[0] - 1, firstCell[1] - 1, 0}
    {
        for (Nail nail = 0; nail < kSide * kSide; ++nail)
            m_heights[nail] = nails.GetHeights(m_firstNail[0] + nail % kSide, m_firstNail[1] + nail / kSide);
    }

    BlockSurface Build(const SurfaceTolerance& tolerance)
    {
        if (std::ranges::all_of(m_heights, &DoubledNails::Heights::empty))
            return {};
        for (std::int32_t v = 0; v + 1 < kSide; ++v)
            for (std::int32_t u = 0; u + 1 < kSide; ++u)
                ChooseDiagonal(kSide * v + u);
        ForEachKnownNail(true, [this](std::int32_t u, std::int32_t v) { AddSharedVertices(u, v); });
        const auto sharedCount = static_cast<std::uint32_t>(m_surface.vertices.size());
        AddInnerVertices();
        m_surface.triangles.reserve(2 * kCells * kCells);
        for (std::int32_t v = 1; v <= kCells; ++v)
            for (std::int32_t u = 1; u <= kCells; ++u)
                AddCell(kSide * v + u);
        Simplify(sharedCount, tolerance);
        return std::move(m_surface);
    }

private:
    /// The nails of the block's own cells. Those at its border are shared with other blocks.
    template <class Use>
    static void ForEachKnownNail(bool isShared, const Use& use)
    {
        for (std::int32_t v = 1; v <= kCells + 1; ++v)
            for (std::int32_t u = 1; u <= kCells + 1; ++u)
                if ((std::min(u, v) == 1 || std::max(u, v) == kCells + 1) == isShared)
                    use(u, v);
    }

    void ChooseDiagonal(Nail lowest);
    float GetHeight(const NailEnd& end) const { return m_heights[end.nail][end.index]; }
    bool IsBelow(const NailEnd& a, const NailEnd& b) const;
    NailEnd FindPartner(const NailEnd& end, Nail neighbour) const;

    /// The ways from a nail whose walls hold an upright line of the surface between two ends of the nail. Lines of
    /// neighbouring walls with nothing between them are one edge.
    struct UprightEdges
    {
        std::array<std::int8_t, kWays.size()> numbers; ///< of the edge, for each way
        std::int8_t count;
    };
    UprightEdges FindUprightEdges(const NailEnd& lower) const;
    bool HasWall(Nail nail, std::size_t way) const;

    void AddSharedVertices(std::int32_t u, std::int32_t v);
    void AddInnerVertices();
    bool IsOfOneKind() const;
    SurfaceKind FindKind(const Vector& place, const Vector& normal) const;
    void AddVertices(Nail nail);
    std::uint32_t AddVertex(const Vector& position);
    Vector GetPosition(Nail nail, float height) const
    {
        return m_nails.GetPosition(m_firstNail[0] + nail % kSide, m_firstNail[1] + nail / kSide, height);
    }
    std::optional<std::uint32_t> FindMiddle(const NailEnd& lower, Nail neighbour) const;

    void AddCell(Nail lowest);
    void AddPrism(const std::array<Nail, 3>& nails);
    void AddPolygon();
    void AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c);
    void Simplify(std::uint32_t sharedCount, const SurfaceTolerance& tolerance);

    const qdvExtFieldWorkpiece& m_stock;
    const KindFinder& m_findKind;
    const DoubledNails& m_nails;
    Place m_firstNail;
    std::array<DoubledNails::Heights, kSide * kSide> m_heights;
    std::array<bool, kSide * kSide> m_hasRisingDiagonal{};      ///< from the lowest corner of a cell to the highest
    std::array<std::uint32_t, kSide * kSide> m_firstVertices{}; ///< of each nail: those of its ends, and then others
    std::vector<bool> m_isDone;                                 ///< the ends of the nails in a prism
    std::vector<std::uint32_t> m_polygon;
    BlockSurface m_surface;
};

/// It joins the nails that differ less.
void UprightBlockSurfaceBuilder::ChooseDiagonal(Nail lowest)
{
    const auto getDifference = [this](Nail a, Nail b) { return GetDifference(m_heights[a], m_heights[b]); };
    m_hasRisingDiagonal[lowest] = getDifference(lowest, lowest + kSide + 1) < getDifference(lowest + 1, lowest + kSide);
}

/// An order of all ends. Material that only touches other material doesn't hang together with it.
bool UprightBlockSurfaceBuilder::IsBelow(const NailEnd& a, const NailEnd& b) const
{
    const float heightA = GetHeight(a);
    const float heightB = GetHeight(b);
    if (heightA != heightB)
        return heightA < heightB;
    return a.IsExit() != b.IsExit() ? a.IsExit() : a.nail < b.nail;
}

/// The end with which the surface joins this one in the wall between two nails. From the bottom up, the first of all
/// ends in the wall goes with the second, the third with the fourth, and so on: in between, one nail is in material and
/// the other isn't.
NailEnd UprightBlockSurfaceBuilder::FindPartner(const NailEnd& end, Nail neighbour) const
{
    const auto otherCount = static_cast<std::uint32_t>(m_heights[neighbour].size());
    std::uint32_t below = 0;
    while (below < otherCount && IsBelow({neighbour, below}, end))
        ++below;
    if ((end.index + below) % 2 == 0)
    {
        const NailEnd own{end.nail, end.index + 1};
        const NailEnd other{neighbour, below};
        if (below == otherCount)
            return own;
        return own.index < m_heights[end.nail].size() && IsBelow(own, other) ? own : other;
    }
    const NailEnd own{end.nail, end.index - 1};
    const NailEnd other{neighbour, below - 1};
    if (below == 0)
        return own;
    return end.index > 0 && IsBelow(other, own) ? own : other;
}

bool UprightBlockSurfaceBuilder::HasWall(Nail nail, std::size_t way) const
{
    switch (way)
    {
    case 1:
        return m_hasRisingDiagonal[nail];
    case 3:
        return !m_hasRisingDiagonal[nail - 1];
    case 5:
        return m_hasRisingDiagonal[nail - kSide - 1];
    case 7:
        return !m_hasRisingDiagonal[nail - kSide];
    default:
        return true;
    }
}

UprightBlockSurfaceBuilder::UprightEdges UprightBlockSurfaceBuilder::FindUprightEdges(const NailEnd& lower) const
{
    const NailEnd upper{lower.nail, lower.index + 1};
    std::array<bool, kWays.size()> isUpright{};
    bool wasUpright = false;
    constexpr std::size_t kStart = 6; // which always has a wall
    for (std::size_t i = 0; i < kWays.size(); ++i)
    {
        const std::size_t way = (kStart + i) % kWays.size();
        if (HasWall(lower.nail, way))
            wasUpright = FindPartner(lower, lower.nail + kWays[way]) == upper;
        isUpright[way] = wasUpright;
    }
    UprightEdges edges{};
    for (std::size_t way = 0; way < kWays.size(); ++way)
    {
        edges.count += isUpright[way] && !isUpright[(way + kWays.size() - 1) % kWays.size()];
        edges.numbers[way] = edges.count;
    }
    for (std::int8_t& number : edges.numbers)
        number = number == 0 ? edges.count - 1 : number - 1; // the last edge may go on at the first way
    return edges;
}

std::uint32_t UprightBlockSurfaceBuilder::AddVertex(const Vector& position)
{
    m_surface.vertices.push_back(position);
    return static_cast<std::uint32_t>(m_surface.vertices.size() - 1);
}

void UprightBlockSurfaceBuilder::AddSharedVertices(std::int32_t u, std::int32_t v)
{
    const auto first = static_cast<std::uint32_t>(m_surface.vertices.size());
    AddVertices(kSide * v + u);
    const auto count = static_cast<std::uint32_t>(m_surface.vertices.size()) - first;
    if (count > 0)
        m_surface.sharedVertices.push_back({{m_firstNail[0] + u - 1, m_firstNail[1] + v - 1, -1}, first, count});
}

/// Where all nails are alike, those inside the block show the vertices of the one in the middle.
void UprightBlockSurfaceBuilder::AddInnerVertices()
{
    constexpr Nail kMiddle = (kSide + 1) * (kSide / 2);
    const bool isFlat = std::ranges::all_of(m_heights,
                            [this](const DoubledNails::Heights& heights) { return heights == m_heights.front(); }) &&
                        IsOfOneKind();
    if (isFlat)
        AddVertices(kMiddle);
    ForEachKnownNail(false,
        [&](std::int32_t u, std::int32_t v)
        {
            const Nail nail = kSide * v + u;
            if (isFlat)
                m_firstVertices[nail] = m_firstVertices[kMiddle];
            else
                AddVertices(nail);
        });
}

/// When all nails are alike.
bool UprightBlockSurfaceBuilder::IsOfOneKind() const
{
    if (!m_findKind)
        return true;
    for (std::uint32_t index = 0; index < m_heights.front().size(); ++index)
    {
        const Vector normal{0, 0, index % 2 != 0 ? 1.0f : -1.0f};
        const auto findKind = [&](Nail nail) { return FindKind(GetPosition(nail, m_heights[nail][index]), normal); };
        const SurfaceKind first = findKind(0);
        for (Nail nail = 1; nail < kSide * kSide; ++nail)
            if (findKind(nail) != first)
                return false;
    }
    return true;
}

SurfaceKind UprightBlockSurfaceBuilder::FindKind(const Vector& place, const Vector& normal) const
{
    return m_findKind ? m_findKind(FindSurfaceData(m_stock, place, normal), place) : kAnyKind;
}

/// An end gets a vertex. Where several upright edges join the same two ends, each gets one in its middle, too, so that
/// they stay apart.
void UprightBlockSurfaceBuilder::AddVertices(Nail nail)
{
    const DoubledNails::Heights& heights = m_heights[nail];
    m_firstVertices[nail] = static_cast<std::uint32_t>(m_surface.vertices.size());
    for (const float height : heights)
        AddVertex(GetPosition(nail, height));
    for (std::uint32_t i = 0; i + 1 < heights.size(); ++i)
        if (const int count = FindUprightEdges({nail, i}).count; count > 1)
            for (int k = 0; k < count; ++k)
                AddVertex(GetPosition(nail, std::midpoint(heights[i], heights[i + 1])));
}

std::optional<std::uint32_t> UprightBlockSurfaceBuilder::FindMiddle(const NailEnd& lower, Nail neighbour) const
{
    const UprightEdges edges = FindUprightEdges(lower);
    if (edges.count < 2)
        return {};
    std::uint32_t vertex = m_firstVertices[lower.nail] + static_cast<std::uint32_t>(m_heights[lower.nail].size());
    for (std::uint32_t i = 0; i < lower.index; ++i)
        if (const int count = FindUprightEdges({lower.nail, i}).count; count > 1)
            vertex += count;
    return vertex + edges.numbers[std::ranges::find(kWays, neighbour - lower.nail) - kWays.begin()];
}

void UprightBlockSurfaceBuilder::AddCell(Nail lowest)
{
    const Nail right = lowest + 1;
    const Nail behind = lowest + kSide;
    const Nail highest = behind + 1;
    if (m_hasRisingDiagonal[lowest])
    {
        AddPrism({lowest, right, highest});
        AddPrism({lowest, highest, behind});
    }
    else
    {
        AddPrism({lowest, right, behind});
        AddPrism({right, highest, behind});
    }
}

/// Follows the surface around the walls between three nails. Each end lies on one way around, which a polygon fills.
void UprightBlockSurfaceBuilder::AddPrism(const std::array<Nail, 3>& nails)
{
    std::array<std::size_t, 3> firsts{};
    std::size_t count = 0;
    for (int i = 0; i < 3; ++i)
    {
        firsts[i] = count;
        count += m_heights[nails[i]].size();
    }
    m_isDone.assign(count, false);
    for (int first = 0; first < 3; ++first)
        for (std::uint32_t index = 0; index < m_heights[nails[first]].size(); ++index)
        {
            m_polygon.clear();
            int corner = first;
            int endCount = 0;
            for (NailEnd end{nails[first], index}; !m_isDone[firsts[corner] + end.index];)
            {
                m_isDone[firsts[corner] + end.index] = true;
                m_polygon.push_back(m_firstVertices[end.nail] + end.index);
                ++endCount;
                const int neighbour = (corner + (end.IsExit() ? 1 : 2)) % 3;
                const NailEnd next = FindPartner(end, nails[neighbour]);
                if (next.nail != end.nail)
                    corner = neighbour;
                else if (const auto middle = FindMiddle(next.index < end.index ? next : end, nails[neighbour]))
                    m_polygon.push_back(*middle);
                end = next;
            }
            if (endCount > 2) // else it goes up and down the same edge
                AddPolygon();
        }
}

/// With more than three corners, it gets a vertex in its middle: edges from corner to corner could be there already.
void UprightBlockSurfaceBuilder::AddPolygon()
{
    if (m_polygon.size() == 3)
    {
        AddTriangle(m_polygon[0], m_polygon[1], m_polygon[2]);
        return;
    }
    Vector sum;
    for (const std::uint32_t corner : m_polygon)
        sum += m_surface.vertices[corner];
    const std::uint32_t middle = AddVertex(sum / static_cast<float>(m_polygon.size()));
    for (std::size_t i = 0; i < m_polygon.size(); ++i)
        AddTriangle(middle, m_polygon[i], m_polygon[(i + 1) % m_polygon.size()]);
}

void UprightBlockSurfaceBuilder::AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c)
{
    if (a == b || b == c || c == a)
        return;
    const std::vector<Vector>& vertices = m_surface.vertices;
    const Vector normal = Normalized(Cross(vertices[b] - vertices[a], vertices[c] - vertices[a]));
    m_surface.triangles.push_back({{a, b, c}, normal, FindKind((vertices[a] + vertices[b] + vertices[c]) / 3, normal)});
}

/// The shared vertices stay, since other blocks need them.
void UprightBlockSurfaceBuilder::Simplify(std::uint32_t sharedCount, const SurfaceTolerance& tolerance)
{
    std::vector<Vector>& vertices = m_surface.vertices;
    std::vector<Triangle*> triangles;
    triangles.reserve(m_surface.triangles.size());
    for (Triangle& triangle : m_surface.triangles)
        triangles.push_back(&triangle);
    SimplifyBlock(vertices, sharedCount, static_cast<std::uint32_t>(vertices.size()), triangles, tolerance);
    std::erase_if(m_surface.triangles, [](const Triangle& triangle) { return triangle.IsRemoved(); });

    constexpr std::uint32_t kNone = 0xFFFFFFFF;
    std::vector<std::uint32_t> indices(vertices.size(), kNone);
    std::vector<Vector> all = std::exchange(vertices, {});
    vertices.assign(all.begin(), all.begin() + sharedCount);
    for (Triangle& triangle : m_surface.triangles)
        for (std::uint32_t& corner : triangle.corners)
            if (corner >= sharedCount)
            {
                if (indices[corner] == kNone)
                    indices[corner] = AddVertex(all[corner]);
                corner = indices[corner];
            }
}
} // namespace

BlockSurface MakeUprightBlockSurface(const qdvExtFieldWorkpiece& stock, const DoubledNails& nails,
    const Place& firstCell, const SurfaceTolerance& tolerance, const KindFinder& findKind)
{
    return UprightBlockSurfaceBuilder(stock, nails, firstCell, findKind).Build(tolerance);
}
} // namespace Verifier::Dual
