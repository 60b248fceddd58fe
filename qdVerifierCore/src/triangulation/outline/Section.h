#pragma once

#include "qdVerifierCore/src/triangulation/NailsInSight.h"
#include "qdVerifierCore/src/triangulation/crossings/PlaceSet.h"
#include "qdVerifierCore/src/triangulation/outline/End.h"

#include <optional>

namespace Verifier::Dual::Outline
{
/// Follows the outline of the stock in a plane of the grid, from each grid line to the next one.
class Section
{
public:
    /// Starts at an end of a nail, and goes on in the direction `way` of its board.
    Section(NailsInSight& nails, const qdvListSurface& board, GridPoint nail, float height, bool isExit, GridPoint way);

    /// Returns the next end on the outline, in the frame of the stock; nothing where the outline can't be followed.
    std::optional<End> GoOn();

private:
    /// The surface lies between the grid point `inside`, in material, and the next one outwards.
    struct Step
    {
        Place inside{};
        Place outwards{};
        Place way{};
    };

    std::optional<End> Find(const Step& step) const;

    NailsInSight& m_nails;
    Step m_at;
};
} // namespace Verifier::Dual::Outline
