#include "qdVerifierCore/src/triangulation/KindBorders.h"

#include "qdVerifierCore/src/nails/FollowWall.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"

#include <cmath>
#include <optional>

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

    /// Whether two surfaces meet between neighbouring nails: each has the other on one side of its plane, and farther
    /// away than what follows it behind them. Then these planes tell best where they meet.
    bool HasEdge(GridPoint nail, GridPoint next) const
    {
        constexpr float kLeast = 0.04f; // in nail distances; what is flatter doesn't tell it
        const float there = GetDepth(nail, next);
        const float back = GetDepth(next, nail);
        const float beside = std::abs(GetDepth(nail, nail * 2 - next)) + std::abs(GetDepth(next, next * 2 - nail));
        return there * back > 0 && std::abs(there + back) > kLeast + beside;
    }

private:
    const qdvSurfaceElement* FindEnd(GridPoint nail) const
    {
        const auto* const end = qdvBoard::FindEnd(m_board.FindNail(nail.x, nail.y), m_height, !m_isExit);
        return end && std::abs(end->height - m_height) <= m_board.GetFirstAxis().spacing ? end : nullptr;
    }

    /// Of the surface at a nail below its plane at another one, in nail distances.
    float GetDepth(GridPoint from, GridPoint to) const
    {
        const qdvSurfaceElement* const start = FindEnd(from);
        const qdvSurfaceElement* const end = FindEnd(to);
        if (!start || !end)
            return 0;
        const auto getPlace = [this](GridPoint nail, const qdvSurfaceElement& point)
        { return util::ToNewZ(m_board.GetDirection(), m_board.ToStock(nail.x, nail.y, point.height)); };
        return Dot(getPlace(from, *start) - getPlace(to, *end), start->data.normal) / m_board.GetFirstAxis().spacing;
    }

    const qdvListSurface& m_board;
    const KindFinder& m_findKind;
    float m_height;
    bool m_isExit;
};
} // namespace

std::int32_t AddKindBorders(
    const BlockCrossings& crossings, const Place& cell, const KindFinder& findKind, PlaneSum& planes)
{
    constexpr float kSmooth = 0.95f; // where surfaces turn more, these nails don't surround their border
    constexpr std::array<GridPoint, 4> kNails{{{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
    for (const qdvListSurface& board : crossings.GetStock().GetSurfaces())
    {
        const auto axis = static_cast<int>(board.GetDirection());
        std::array<const Crossing*, kNails.size()> ends{};
        for (std::size_t i = 0; i < kNails.size(); ++i)
        {
            Place edge = cell;
            edge[(axis + 1) % 3] += kNails[i].x;
            edge[(axis + 2) % 3] += kNails[i].y;
            if (const std::uint32_t end = crossings.FindCrossing(axis, edge); end != Crossing::kNone)
                ends[i] = &crossings.GetCrossings()[end];
        }
        const auto isInSurface = [&](const Crossing* end)
        { return end && ends[0] && Dot(end->normal, ends[0]->normal) > kSmooth; };
        if (!std::ranges::all_of(ends, isInSurface))
            continue;

        const Place corner = crossings.GetFirstPoint() + cell;
        for (std::size_t i = 0; i < kNails.size(); ++i)
        {
            const Crossing& end = *ends[i];
            const std::size_t next = (i + 1) % kNails.size();
            const GridPoint nail = GridPoint{corner[(axis + 1) % 3], corner[(axis + 2) % 3]} + kNails[i];
            const GridPoint step = kNails[next] - kNails[i];
            const SurfaceAlongNails surface(board, findKind, end.position[axis], end.isExit);
            const std::optional<SurfaceKind> kind = surface.FindKind(nail);
            const std::optional<SurfaceKind> nextKind = surface.FindKind(nail + step);
            if (!kind || !nextKind || kind == nextKind || surface.HasEdge(nail, nail + step))
                continue;
            const auto isBefore = [&](GridPoint way)
            {
                const std::optional<SurfaceKind> other = surface.FindKind(nail + way);
                return other ? std::optional(other == kind) : std::nullopt;
            };
            const auto [share, normal] = FollowWall(step, AskEachNail(isBefore), UprightNails::kSight);
            planes.Add(end.position + (ends[next]->position - end.position) * share, util::FromNewZ(axis, normal));
        }
        return UprightNails::kSight;
    }
    return 0;
}
} // namespace Verifier::Dual
