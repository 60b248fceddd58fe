#include "qdVerifierCore/src/triangulation/KindBorders.h"

#include "qdVerifierCore/src/nails/FollowWall.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"

#include <cmath>
#include <optional>

namespace Verifier::Dual
{
namespace
{
/// The surface as the nails of one board meet it.
class SurfaceAlongNails
{
public:
    SurfaceAlongNails(const qdvListSurface& board, const KindFinder& findKind) : m_board(board), m_findKind(findKind) {}

    /// The kind at the end of a nail next to a height; none if that is far away.
    std::optional<SurfaceKind> FindKind(GridPoint nail, float height, bool isExit) const
    {
        const auto& first = m_board.GetFirstAxis();
        const auto& second = m_board.GetSecondAxis();
        if (std::min(nail.x, nail.y) < 0 || nail.x >= first.count || nail.y >= second.count)
            return std::nullopt;
        const qdvNail& points = m_board.GetNail(nail.x, nail.y);
        const qdvSurfaceElement* nearest = nullptr;
        float distance = first.spacing;
        for (std::size_t i = isExit ? 1 : 0; i < points.size(); i += 2)
            if (const float own = std::abs(points[i].height + m_board.GetBase() - height); own <= distance)
            {
                nearest = &points[i];
                distance = own;
            }
        if (!nearest)
            return std::nullopt;
        const std::uint32_t axis = m_board.GetDirection();
        const Vector place{
            first.GetCoordinate(nail.x), second.GetCoordinate(nail.y), nearest->height + m_board.GetBase()};
        qdvVertexData data = nearest->data;
        data.normal = util::FromNewZ(axis, data.normal);
        return m_findKind(data, util::FromNewZ(axis, place));
    }

private:
    const qdvListSurface& m_board;
    const KindFinder& m_findKind;
};
} // namespace

std::int32_t AddKindBorders(const qdvExtFieldWorkpiece& stock, const Place& firstPoint, const BlockCrossings& crossings,
    const Place& cell, const KindFinder& findKind, PlaneSum& planes)
{
    constexpr float kSmooth = 0.95f; // surfaces that meet at an edge tell better where it is
    constexpr std::array<GridPoint, 4> kNails{{{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
    for (const qdvListSurface& board : stock.GetSurfaces())
    {
        const auto axis = static_cast<int>(board.GetDirection());
        const auto getPlace = [&](const Place& start, GridPoint way)
        {
            Place place = start;
            place[(axis + 1) % 3] += way.x;
            place[(axis + 2) % 3] += way.y;
            return place;
        };
        std::array<const Crossing*, kNails.size()> ends{};
        for (std::size_t i = 0; i < kNails.size(); ++i)
            if (const std::uint32_t end = crossings.FindCrossing(axis, getPlace(cell, kNails[i]));
                end != Crossing::kNone)
                ends[i] = &crossings.GetCrossings()[end];
        const auto isInSurface = [&](const Crossing* end)
        { return end && ends[0] && Dot(end->normal, ends[0]->normal) > kSmooth; };
        if (!std::ranges::all_of(ends, isInSurface))
            continue;

        const SurfaceAlongNails surface(board, findKind);
        for (std::size_t i = 0; i < kNails.size(); ++i)
        {
            const std::size_t next = (i + 1) % kNails.size();
            const Place nail = getPlace(firstPoint + cell, kNails[i]);
            const GridPoint first{nail[(axis + 1) % 3], nail[(axis + 2) % 3]};
            const auto findKindAt = [&](GridPoint way)
            { return surface.FindKind(first + way, ends[i]->position[axis], ends[i]->isExit); };
            const GridPoint step = kNails[next] - kNails[i];
            const std::optional<SurfaceKind> kind = findKindAt({0, 0});
            const std::optional<SurfaceKind> nextKind = findKindAt(step);
            if (!kind || !nextKind || kind == nextKind)
                continue;
            const auto [share, normal] = FollowWall(step,
                AskEachNail(
                    [&](GridPoint way)
                    {
                        const std::optional<SurfaceKind> other = findKindAt(way);
                        return other ? std::optional(other == kind) : std::nullopt;
                    }),
                UprightNails::kSight);
            const Vector place = ends[i]->position + (ends[next]->position - ends[i]->position) * share;
            planes.Add(place, util::FromNewZ(axis, normal));
        }
        return UprightNails::kSight;
    }
    return 0;
}
} // namespace Verifier::Dual
