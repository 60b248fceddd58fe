#pragma once

#include "qdVerifierCore/src/triangulation/colors/CrossingKinds.h"
#include "qdVerifierCore/src/triangulation/outline/OutlineCorners.h"

#include <optional>
#include <span>
#include <vector>

namespace Verifier::Dual::Outline
{
/// Finds the corners of threads and turned fillets in the cells of a block. Only pictures need them.
class CellOutlines
{
public:
    CellOutlines(
        NailsInSight& nails, const BlockCrossings& crossings, const SweptPlaces& swept, const CrossingKinds& kinds)
        : m_nails(nails), m_crossings(crossings), m_swept(swept), m_kinds(kinds)
    {
    }

    /// Returns the corners in a cell with that box, and for each crossing of the patch which of them is beside it.
    std::optional<OutlineCorners> Find(std::span<const CrossingCorner> patch, const geom::TAlignedBox3<float>& box);

private:
    bool MayHaveCorners(std::span<const CrossingCorner> patch) const;

    NailsInSight& m_nails;
    const BlockCrossings& m_crossings;
    const SweptPlaces& m_swept;
    const CrossingKinds& m_kinds;
    /// The last cell and its crossings, and what was found: a cell with several corners is asked for its patches again.
    std::pair<OfStock, std::vector<std::uint32_t>> m_asked;
    std::optional<OutlineCorners> m_found;
};
} // namespace Verifier::Dual::Outline
