#include "qdVerifierCore/src/triangulation/KindBorders.h"

#include "qdVerifierCore/src/nails/FollowWall.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <cmath>

namespace Verifier::Dual
{
namespace
{
/// The surface as the nails of one board meet it next to a height. Farther away they tell nothing.
class SurfaceAlongNails
{
public:
    SurfaceAlongNails(const qdvListSurface& board, const KindFinder& findKind, float height, bool isExit)
        : m_board(board), m_findKind(findKind), m_height(height - board.GetBase()), m_isExit(isExit)
    {
    }

    std::optional<SurfaceKind> FindKind(GridPoint nail) const
    {
        const qdvSurfaceElement* const end = FindEnd(nail);
        if (!end)
            return std::nullopt;
        qdvVertexData data = end->data;
        data.normal = util::FromNewZ(m_board.GetDirection(), data.normal);
        return m_findKind(data, m_board.ToStock(nail.x, nail.y, end->height));
    }

    /// Between two neighbours that show different kinds. Where their planes meet, unless they hardly turn or what lies
    /// between them is missed by both; else how it runs past the nails around tells its place.
    WallPassage FindBorder(GridPoint nail, GridPoint way, const Crossing& end, const Crossing& next) const
    {
        constexpr float kLeast = 0.04f; // in nail distances
        const auto getSlope = [this](const Crossing& at)
        {
            const Vector normal = util::ToNewZ(m_board.GetDirection(), at.normal);
            return normal / normal.z;
        };
        const Vector gap = util::ToNewZ(m_board.GetDirection(), next.position - end.position);
        const Vector bend = getSlope(next) - getSlope(end);
        const float place = Dot(gap, getSlope(next)) / Dot(gap, bend);
        if (std::abs(Dot(gap, bend)) > kLeast * m_board.GetFirstAxis().spacing && place > 0 && place < 1 &&
            !IsBehindOther(nail, way) && !IsBehindOther(nail + way, way * -1))
            return {place, Normalized(bend)};
        const auto isBefore = [&, own = FindKind(nail)](GridPoint to)
        {
            const std::optional<SurfaceKind> kind = FindKind(nail + to);
            return kind ? std::optional(kind == own) : std::nullopt;
        };
        return FollowWall(way, AskEachNail(isBefore), UprightNails::kSight);
    }

private:
    const qdvSurfaceElement* FindEnd(GridPoint nail) const
    {
        const auto* const end = qdvBoard::FindEnd(m_board.FindNail(nail.x, nail.y), m_height, !m_isExit);
        return end && std::abs(end->height - m_height) <= m_board.GetFirstAxis().spacing ? end : nullptr;
    }

    /// Whether the surface that begins between a nail and its neighbour isn't the one at the neighbour: beside a round
    /// edge, others next to that one turn less.
    bool IsBehindOther(GridPoint nail, GridPoint way) const
    {
        const auto getTurn = [&](GridPoint to)
        { return Length(Cross(FindEnd(nail)->data.normal, FindEnd(nail + to)->data.normal)); };
        const auto turnsLess = [&](GridPoint to)
        { return FindKind(nail + to) == FindKind(nail + way) && 2 * getTurn(to) < getTurn(way); };
        const GridPoint aside{way.y, way.x};
        return turnsLess(way + aside) || turnsLess(way - aside);
    }

    const qdvListSurface& m_board;
    const KindFinder& m_findKind;
    float m_height;
    bool m_isExit;
};
} // namespace

std::optional<Vector> FindKindBorder(const BlockCrossings& crossings, const Place& cell, const KindFinder& findKind,
    int axis, std::span<const CrossingCorner, 4> patch)
{
    constexpr float kSmooth = 0.8f;  // where surfaces turn more, these nails don't surround their border
    constexpr float kHighest = 0.3f; // step in a smooth surface, in nail distances; round edges may turn that much
    constexpr std::array<GridPoint, 4> kNails{{{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
    const auto getEnd = [&](GridPoint nail) -> const Crossing&
    { return crossings.GetCrossings()[patch[nail.x + 2 * nail.y].crossing]; };
    const auto isInSurface = [&](GridPoint nail)
    { return Dot(getEnd(nail).normal, getEnd(kNails[0]).normal) > kSmooth; };
    if (!std::ranges::all_of(kNails, isInSurface))
        return std::nullopt;
    PlaneSum border;
    const Place corner = crossings.GetFirstPoint() + cell;
    for (const qdvListSurface& board : crossings.GetStock().GetSurfaces())
        for (std::size_t i = 0; i < kNails.size() && static_cast<int>(board.GetDirection()) == axis; ++i)
        {
            const GridPoint way = kNails[(i + 1) % kNails.size()] - kNails[i];
            const GridPoint nail = GridPoint{corner[(axis + 1) % 3], corner[(axis + 2) % 3]} + kNails[i];
            const Crossing& end = getEnd(kNails[i]);
            const Crossing& next = getEnd(kNails[i] + way);
            const SurfaceAlongNails surface(board, findKind, end.position[axis], end.isExit);
            const std::optional<SurfaceKind> kind = surface.FindKind(nail);
            const std::optional<SurfaceKind> nextKind = surface.FindKind(nail + way);
            if (!kind || !nextKind || kind == nextKind)
                continue;
            const auto [share, normal] = surface.FindBorder(nail, way, end, next);
            const Vector gap = next.position - end.position;
            const float step = Dot(gap, end.normal) * share + Dot(gap, next.normal) * (1 - share);
            if (std::abs(step) > kHighest * board.GetFirstAxis().spacing)
                return std::nullopt;
            const Crossing& nearest = share < 0.5f ? end : next;
            border.Add(end.position + gap * share, util::FromNewZ(axis, normal));
            border.Add(nearest.position, nearest.normal);
        }
    if (border.GetCount() == 0)
        return std::nullopt;
    return border.FindMeetingPoint(crossings.GetBox(cell, cell + Place{1, 1, 1}));
}
} // namespace Verifier::Dual
