#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/triangulation/PlaceSet.h"
#include "qdVerifierCore/src/triangulation/outline/End.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <optional>

namespace Verifier::Dual::Outline
{
/// Follows the surface in a plane of the grid, from each line of the grid to the next one.
class Section
{
public:
    /// From an end of a nail, on a way of its board.
    Section(const qdvExtFieldWorkpiece& stock, const qdvListSurface& board, GridPoint nail, float height, bool isExit,
        GridPoint way);

    /// In the frame of the stock.
    std::optional<End> GoOn();

private:
    /// The surface lies between a grid point in the material and the next one outwards.
    struct Step
    {
        Place inside{};
        Place outwards{};
        Place way{};
    };

    std::optional<End> Find(const Step& step) const;

    const qdvExtFieldWorkpiece& m_stock;
    Step m_at;
};
} // namespace Verifier::Dual::Outline
