#include "qdVerifierCore/src/triangulation/colors/CrossingKinds.h"

#include "qdVerifierCore/src/triangulation/moves/SweptRoundings.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Dual
{
CrossingKinds::CrossingKinds(
    NailsInSight& nails, const BlockCrossings& crossings, SweptPlaces& swept, const KindFinder& findKind)
    : m_nails(nails),
      m_crossings(crossings),
      m_swept(swept),
      m_findKind(findKind),
      m_kinds(crossings.GetCrossings().size(), kAnyKind),
      m_areExact(m_kinds.size())
{
    if (!m_findKind)
        return;
    FindAll();
    const auto isTurned = [&](const Crossing& crossing)
    { return crossings.GetSpindle() >= 0 && crossing.data && !swept.IsMilled(crossing.data->moveWord); };
    const auto correctOnEdge = [&](int axis, const Place& edge)
    {
        for (const auto& [side, borders] : FindBorders(edge, GetNext(edge, axis)))
            for (std::uint32_t i = m_crossings.FindCrossing(axis, edge); i != Crossing::kNone; i = m_crossings[i].next)
                if (!m_areExact[i] && !FindRounding(swept, m_crossings[i]))
                    m_kinds[i] = borders->FindKind(m_kinds[i], m_crossings[i], isTurned(m_crossings[i]));
    };
    if (!m_layersOfBorders.empty())
        m_crossings.ForEachCrossedEdge(correctOnEdge);
}

SurfaceKind CrossingKinds::Find(const Crossing& end, const Vector& normal) const
{
    if (!m_findKind)
        return kAnyKind;
    if (!end.data)
        return m_findKind(FindSurfaceData(m_crossings.GetStock(), end.position, normal), end.position);
    qdvVertexData data = *end.data;
    data.normal = end.normal;
    return m_findKind(data, end.position);
}

/// Finds what each nail shows, and where two neighbours disagree.
void CrossingKinds::FindAll()
{
    constexpr float kLevel = 0.999f; // there only walls cross the other boards
    const ToolWays* const ways = m_swept.GetWays();
    const bool knowsSlopes =
        !m_crossings.GetStock().HasLevelNails() && ways && ways->GetUncutTop() != ToolWays::Box::kFar;
    bool hasSeveral = false;
    const auto findOnEdge = [&](int axis, const Place& edge)
    {
        for (std::uint32_t i = m_crossings.FindCrossing(axis, edge); i != Crossing::kNone; i = m_crossings[i].next)
        {
            const Vector normal = m_crossings[i].GetNormal(axis);
            const std::optional<SurfaceKind> exact =
                axis != 2 && knowsSlopes ? FindOnSlope(axis, edge, m_crossings[i]) : std::nullopt;
            m_areExact[i] = exact.has_value();
            m_kinds[i] = exact ? *exact : Find(m_crossings[i], normal);
            hasSeveral |= m_kinds[i] != m_kinds.front();
            const auto compare = [&](int otherAxis, const Place& other)
            {
                const std::uint32_t next = m_crossings.FindCrossing(otherAxis, other);
                if (next != Crossing::kNone && m_kinds[next] != m_kinds[i])
                    NoteBorder(
                        i, next, GetLayers(edge, GetNext(edge, axis)) & GetLayers(other, GetNext(other, otherAxis)));
            };
            for (int side = 0; hasSeveral && side < 3; ++side)
            {
                Place before = edge;
                before[side] = std::max(before[side] - 1, 0);
                if (side != axis)
                    compare(axis, before);
                if (side < axis && std::abs(normal[axis]) < kLevel) // of another board
                    for (const Place& start : {edge, GetNext(edge, axis), before, GetNext(before, axis)})
                        compare(side, start);
            }
        }
    };
    m_crossings.ForEachCrossedEdge(findOnEdge);
}

/// Asks the moves what a steep surface shows between two upright nails, if it is seen from above. There may be no level
/// nails.
std::optional<SurfaceKind> CrossingKinds::FindOnSlope(int axis, const Place& edge, const Crossing& crossing)
{
    constexpr float kSteep = 8; // nail distances from the end of one nail to that of the other: else they know enough
    const qdvExtFieldWorkpiece& stock = m_crossings.GetStock();
    if (!crossing.data)
        return std::nullopt;
    const qdvListSurface& board = stock.GetSurfaces().front();
    const Place place = m_crossings.GetFirstPoint() + edge;
    const GridPoint first{place[0], place[1]};
    const GridPoint next = first + GridPoint{axis == 0, axis == 1};
    const auto& [upper, lower] = crossing.isExit ? std::pair(first, next) : std::pair(next, first);
    const float height = crossing.position.z - board.GetBase();
    const qdvNail& filled = m_nails.Find(board, upper, height, height);
    const qdvNail& empty = m_nails.Find(board, lower, height, height);
    if (filled.empty() || empty.empty() || empty.back().height > height || filled.back().height < height ||
        filled[filled.size() - 2].height > height ||
        filled.back().height - empty.back().height < kSteep * stock.GetPrecision())
        return std::nullopt;
    m_steepKinds.resize(2 * PlaceSet::kSide * PlaceSet::kSide);
    auto& known = m_steepKinds[(axis * PlaceSet::kSide + edge[1]) * PlaceSet::kSide + edge[0]];
    if (known) // there may be many crossings above each other
        return *known ? std::optional((*known)->Find(height)) : std::nullopt;
    const auto isKnown = [this](const qdvVertexData& end) { return !end.HasMove() || m_swept.Knows(end.moveWord); };
    if (!isKnown(filled.back().data) || !isKnown(empty.back().data))
    {
        known = std::make_unique<const std::optional<SteepKinds>>();
        return std::nullopt;
    }
    const auto findKind = [&](std::uint32_t moveWord)
    {
        qdvVertexData data = *crossing.data;
        data.normal = crossing.normal;
        return Find(FieldBorders::WithMove(data, moveWord), crossing.position);
    };
    const auto getFoot = [&](GridPoint nail) { return board.ToStock(nail.x, nail.y, 0); };
    known = std::make_unique<const std::optional<SteepKinds>>(
        std::in_place, m_swept, getFoot(upper), getFoot(lower), findKind);
    return (*known)->Find(height);
}

/// At which sides of the block two grid points lie that the blocks beside it know, too: a bit for each side.
unsigned CrossingKinds::GetLayers(const Place& low, const Place& high) const
{
    unsigned layers = 0;
    for (int axis = 0; axis < 3; ++axis)
        layers |= ((high[axis] <= 1) | (low[axis] >= m_crossings.GetLastCell()[axis]) << 1) << 2 * axis;
    return layers;
}

/// Notes in which layers of the block kinds meet, if they do so in a smooth surface.
void CrossingKinds::NoteBorder(std::uint32_t crossing, std::uint32_t neighbour, unsigned layers)
{
    const qdvExtFieldWorkpiece& stock = m_crossings.GetStock();
    const Crossing& end = m_crossings[crossing];
    const Crossing& next = m_crossings[neighbour];
    const float steepest = stock.HasLevelNails() ? 0.6f : 0.05f; // normal along nails that tell best
    if (Dot(end.normal, next.normal) > kSmooth &&
        std::abs(Dot(end.normal, end.position - next.position)) < stock.GetPrecision())
        for (const qdvListSurface& board : stock.GetSurfaces())
            if (const int axis = static_cast<int>(board.GetDirection()); std::abs(end.normal[axis]) > steepest)
                m_layersOfBorders[{axis, end.normal[axis] > 0}].insert(layers);
}

/// So that all blocks find the same, kinds must meet where the others see it, too, and the layers in which blocks
/// overlap have borders of their own: it depends on the layer which of several levels counts.
std::vector<std::pair<int, const KindBorders*>> CrossingKinds::FindBorders(const Place& low, const Place& high)
{
    constexpr std::int32_t kLayer = 10; // cells; levels in one layer are mostly the same
    std::vector<std::pair<int, const KindBorders*>> found;
    const unsigned shared = GetLayers(low, high);
    for (const auto& [side, known] : m_layersOfBorders)
    {
        if (std::ranges::none_of(known, [=](unsigned layers) { return (layers & shared) == shared; }))
            continue;
        const int axis = side.first;
        const unsigned sharedThere = shared >> 2 * axis & 3; // see `GetLayers`
        const std::int32_t layer = low[axis] - (low[axis] - 1) % kLayer;
        const std::int32_t last = m_crossings.GetLastCell()[axis];
        found.emplace_back(axis, sharedThere == 0   ? &GetBorders(side, layer, layer + kLayer)
                                 : sharedThere == 1 ? &GetBorders(side, 0, 1)
                                                    : &GetBorders(side, last, last + 1));
    }
    return found;
}

/// The borders in a layer of the block, from one grid point to another along the axis of the side.
const KindBorders& CrossingKinds::GetBorders(const Side& side, std::int32_t start, std::int32_t end)
{
    const auto& [axis, looksUp] = side;
    Place first = m_crossings.GetFirstPoint();
    Place last = first + m_crossings.GetLastCell() + Place{1, 1, 1};
    last[axis] = first[axis] + end;
    first[axis] += start;
    return m_borders.try_emplace({side, start}, m_nails, axis, looksUp, first, last, m_findKind, m_swept.GetWays())
        .first->second;
}
} // namespace Verifier::Dual
