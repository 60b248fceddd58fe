/*
 * Turns the engine's stock into nails of one form, whichever way the engine keeps it. A height
 * field gives upright nails with a single stretch of material from 0 to their height. Other stock
 * gives the nails of each board in the board's own direction, with as many stretches as they have.
 */
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

namespace Verifier::Programs
{
std::vector<Nail> ReadNails(const qdvEngine& engine, const Vector& origin)
{
    std::vector<Nail> nails;
    if (const auto* const stock = dynamic_cast<const qdvFieldWorkpiece*>(&engine.GetActiveWorkpiece()))
    {
        const qdvHeightField2d& field = stock->GetHeightField();
        // A height below 0 becomes the stretch from 0 to 0, in which HasMaterial finds nothing.
        for (std::int32_t j = 0; j < field.GetAxisY().count; ++j)
            for (std::int32_t i = 0; i < field.GetAxisX().count; ++i)
                nails.push_back(
                    {{field.GetAxisX().GetCoordinate(i) - origin.x, field.GetAxisY().GetCoordinate(j) - origin.y, 0}, 2,
                        {0, std::max<double>(field.GetHeight(field.GetIndex(i, j)), 0)}});
        return nails;
    }
    for (const qdvListSurface& board : engine.GetActiveWorkpiece().FindExtended()->GetSurfaces())
    {
        // With the order {1, 2, 0}, the first axis gives y, the second z, and the points lie along
        // x.
        const auto order = board.GetNailDirection().GetAxisOrder();
        // The outermost nails lie beside the stock.
        for (std::int32_t j = 1; j + 1 < board.GetSecondAxis().count; ++j)
            for (std::int32_t i = 1; i + 1 < board.GetFirstAxis().count; ++i)
            {
                Nail& nail = nails.emplace_back(Vector{}, order[2]);
                nail.foot[order[0]] = board.GetFirstAxis().GetCoordinate(i) - origin[order[0]];
                nail.foot[order[1]] = board.GetSecondAxis().GetCoordinate(j) - origin[order[1]];
                for (const auto& point : board.GetNail(i, j))
                    nail.points.push_back(point.height + board.GetBase() - origin[order[2]]);
                // Goes from the back, so that erasing a pair moves none that is still to be looked
                // at: {0, 5, 7, 7} becomes {0, 5}. The count must be even.
                for (std::size_t k = nail.points.size(); k > 0; k -= 2) // of a round stock, beside which they stand
                    if (nail.points[k - 2] == nail.points[k - 1])
                        nail.points.erase(nail.points.begin() + k - 2, nail.points.begin() + k);
            }
    }
    return nails;
}
} // namespace Verifier::Programs
