#include "qdVerifierCore/src/rendering/FindClosestSurfacePoint.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpieceVisitor.h"

#include <cmath>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Scaling = qdvWorkpiece::Scaling;

class ClosestPointFinder : public qdvWorkpieceConstVisitor
{
public:
    ClosestPointFinder(const Point& place, float reach) : m_place(place), m_distance(reach) {}

    void Visit(const qdvFieldWorkpiece& workpiece) override
    {
        const qdvHeightField2d& field = workpiece.GetHeightField();
        ForLines(field.GetAxisY(), m_place.y,
            [&](std::int32_t j)
            {
                ForLines(field.GetAxisX(), m_place.x,
                    [&](std::int32_t i)
                    {
                        const std::size_t index = field.GetIndex(i, j);
                        if (!field.IsFilled(index))
                            return;
                        const Point bottom{
                            field.GetAxisX().GetCoordinate(i), field.GetAxisY().GetCoordinate(j), field.GetBase()};
                        Offer(bottom + Point{0, 0, field.GetHeight(index)}, field.GetVertexData(index), 2);
                        Offer(bottom, {.normal = {0, 0, -1}, .chunkId = field.GetChunkId(index)}, 2);
                    });
            });
    }

    void Visit(const qdvExtFieldWorkpiece& workpiece) override
    {
        for (const qdvListSurface& board : workpiece.GetSurfaces())
        {
            const std::uint32_t direction = board.GetDirection();
            const Point center = util::ToNewZ(direction, m_place);
            ForLines(board.GetSecondAxis(), center.y,
                [&](std::int32_t j)
                {
                    ForLines(board.GetFirstAxis(), center.x,
                        [&](std::int32_t i)
                        {
                            const float u = board.GetFirstAxis().GetCoordinate(i);
                            const float v = board.GetSecondAxis().GetCoordinate(j);
                            for (const qdvSurfaceElement& point : board.GetNail(i, j))
                                Offer(util::FromNewZ(direction, Point{u, v, board.GetBase() + point.height}),
                                    point.data, direction);
                        });
                });
        }
    }

    std::optional<SurfacePoint> result;

private:
    template <class Use>
    void ForLines(const Scaling& axis, float center, const Use& use) const
    {
        const auto [first, last] = SI::FindLines(axis, {center - m_distance, center + m_distance});
        for (std::int32_t line = first; line <= last; ++line)
            use(line);
    }

    void Offer(const Point& place, const qdvVertexData& data, std::uint32_t direction)
    {
        const float distance = Length(place - m_place);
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
    if (!std::isfinite(place.x) || !std::isfinite(place.y) || !std::isfinite(place.z))
        return std::nullopt;
    ClosestPointFinder finder(place, std::max(0.0f, reach));
    workpiece.Accept(finder);
    return finder.result ? finder.result : FindWallPoint(workpiece, place, std::max(0.0f, reach));
}
} // namespace Verifier
