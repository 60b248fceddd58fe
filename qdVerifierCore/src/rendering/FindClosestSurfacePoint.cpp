/*
 * Searches the nails of the boards for the point nearest to a place. One finder goes through the
 * boards in turn and keeps the smallest distance so far, so a point found early narrows the search
 * that follows. Walls are asked only if no nail point lies within the reach.
 */
#include "qdVerifierCore/src/rendering/FindClosestSurfacePoint.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdverifiermath/IsFinite.h"

#include <cmath>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Scaling = qdvWorkpiece::Scaling;

class ClosestPointFinder
{
public:
    ClosestPointFinder(const Point& place, float reach) : m_place(place), m_distance(reach) {}

    void LookAt(const qdvBoard& board)
    {
        const std::uint32_t direction = board.GetDirection();
        const Point center = util::ToNewZ(direction, m_place);
        qdvBoard::Room room;
        ForLines(board.GetSecondAxis(), center.y,
            [&](std::int32_t j)
            {
                ForLines(board.GetFirstAxis(), center.x,
                    [&](std::int32_t i)
                    {
                        for (const qdvSurfaceElement& point : board.ReadNail(board.GetIndex(i, j), room))
                            Offer(board.ToStock(i, j, point.height), point.data, direction);
                    });
            });
    }

    std::optional<SurfacePoint> result;

private:
    template <class Use>
    void ForLines(const Scaling& axis, float center, const Use& use) const
    {
        // The range is fixed when the loop starts. Rows keep the width they had at the start of
        // the board, but the lines within each row are found anew with the distance reached by
        // then.
        const auto [first, last] = SI::FindLines(axis, {center - m_distance, center + m_distance});
        for (std::int32_t line = first; line <= last; ++line)
            use(line);
    }

    void Offer(const Point& place, const qdvVertexData& data, std::uint32_t direction)
    {
        const float distance = Length(place - m_place);
        // A point exactly at the reach still counts as the first result. After that only a nearer
        // one replaces it, so the first of equals stays.
        if (distance > m_distance || (result && distance == m_distance))
            return;
        m_distance = distance;
        result = {place, data};
        result->data.normal = util::FromNewZ(direction, data.GetShownNormal());
    }

    Point m_place;
    float m_distance; ///< what lies farther away doesn't count any more
};
} // namespace

std::optional<SurfacePoint> FindClosestSurfacePoint(const qdvWorkpiece& workpiece, const Point& place, float reach)
{
    // With NaN the comparisons in `Offer` would be false, and a point would be accepted at no
    // valid distance.
    if (!IsFinite(place))
        return std::nullopt;
    ClosestPointFinder finder(place, std::max(0.0f, reach));
    for (const qdvBoard* const board : workpiece.GetBoards())
        finder.LookAt(*board);
    return finder.result ? finder.result : FindWallPoint(workpiece, place, std::max(0.0f, reach));
}
} // namespace Verifier
