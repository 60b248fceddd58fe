/*
 * Looks up what the stock stores at the nail nearest to a place. A visitor chooses the way by the
 * type of workpiece: a height field is read by x and y alone, while a workpiece with several
 * boards needs the normal to select the board and the side of the material. Where a nail has no
 * fitting point, the result stays as it was constructed.
 */
#include "qdVerifierCore/src/rendering/FindSurfaceData.h"

#include "qdVerifierCore/SolidIntersection/src/GridRows.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/workpiece/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpieceVisitor.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;

class SurfaceDataFinder : public qdvWorkpieceConstVisitor
{
public:
    SurfaceDataFinder(const Point& place, const Point& normal) : m_place(place), m_normal(normal) {}

    void Visit(const qdvFieldWorkpiece& workpiece) override
    {
        const qdvHeightField2d& field = workpiece.GetHeightField();
        result = field.GetVertexData(field.GetIndex(
            SI::FindNearestLine(field.GetAxisX(), m_place.x), SI::FindNearestLine(field.GetAxisY(), m_place.y)));
    }

    /// Looks along the nails that meet the surface most steeply.
    void Visit(const qdvExtFieldWorkpiece& workpiece) override
    {
        // The size of the normal's component along the nails counts, not its sign: for (0.1, -0.9,
        // 0.3) the board of direction 1 is taken.
        const auto getSteepness = [this](const qdvListSurface& board)
        { return std::abs(m_normal[static_cast<int>(board.GetDirection())]); };
        const qdvListSurface& board = *std::ranges::max_element(workpiece.GetSurfaces(), {}, getSteepness);
        const Point place = util::ToNewZ(board.GetDirection(), m_place);
        // Heights on nails count from the base of the board, so the place must be measured from
        // there too.
        const float height = place.z - board.GetBase();
        const bool looksDown = util::ToNewZ(board.GetDirection(), m_normal).z < 0;
        const qdvNail& nail = board.GetNail(
            SI::FindNearestLine(board.GetFirstAxis(), place.x), SI::FindNearestLine(board.GetSecondAxis(), place.y));

        const qdvSurfaceElement* nearest = nullptr;
        // Only points that face the same way as the normal are compared. With heights 0, 4, 6 and
        // 10, a place at 5.5 and a normal that looks up, the candidates are 4 and 10, and 4 wins
        // although 6 is nearer.
        for (std::size_t i = looksDown ? 0 : 1; i < nail.size(); i += 2) // material begins at even points
            if (!nearest || std::abs(nail[i].height - height) < std::abs(nearest->height - height))
                nearest = &nail[i];
        if (!nearest)
            return;
        result = nearest->data;
        // The normal is stored in the frame of the board; callers expect that of the stock.
        result.normal = util::FromNewZ(board.GetDirection(), result.normal);
    }

    qdvVertexData result;

private:
    Point m_place;
    Point m_normal;
};
} // namespace

qdvVertexData FindSurfaceData(const qdvWorkpiece& workpiece, const Point& place, const Point& normal)
{
    SurfaceDataFinder finder(place, normal);
    workpiece.Accept(finder);
    return finder.result;
}

bool IsCollisionMark(const qdvVertexData& data, const qdvSimulationList& simulation)
{
    const qdvToolMove* const move = simulation.GetMoveList().FindMove(data.GetMove());
    return move && move->HasCollided() && (data.flags & qdvVertexData::FlagMarked) != 0;
}
} // namespace Verifier
