#pragma once

#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/cells/CellPatches.h"

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <tuple>

namespace Verifier
{
class SweptPlaces;
}

namespace Verifier::Dual
{
/// What nails don't tell of a patch of surface in a cell: walls that none of them meets, as they are lower than the
/// nails are apart. These are low steps, and the ends of thin wedges.
///
/// That there is such a wall shows in the nails that run along it: on one side they end higher than on the other. Its
/// place follows from how it runs past the nails around.
struct HiddenWalls
{
    PlaneSum planes{};
    /// A crossing that the patch itself doesn't have; an exit if it is the end of a crest.
    std::optional<Crossing> end{};
};

/// Finds the hidden walls of a block. Cells and faces around a step ask for the same wall, which takes long to find, so
/// it remembers them.
class HiddenWallFinder
{
public:
    /// `swept`: if given, it also tells what moves have left between the nails. All arguments must outlive this object.
    HiddenWallFinder(NailsInSight& nails, const BlockCrossings& crossings, SweptPlaces* swept = nullptr)
        : m_nails(nails), m_crossings(crossings), m_swept(swept)
    {
    }

    /// - `isAlone`: the cell has no other patch.
    /// - `size`: 1 along each axis for a cell; a face has 0 along its normal.
    HiddenWalls Find(
        const Place& cell, std::span<const CrossingCorner> patch, bool isAlone, const Place& size = {1, 1, 1});

private:
    NailsInSight& m_nails;
    const BlockCrossings& m_crossings;
    SweptPlaces* m_swept;
    /// The walls of steps, by the crossings in the upper and the lower surface, and the way between both nails.
    std::map<std::tuple<std::uint32_t, std::uint32_t, std::int32_t, std::int32_t>, std::optional<Crossing>> m_ofSteps;
};

/// Whether a patch is flat or evenly round, as most are. Then the chord between two ends is at right angles to the sum
/// of their normals, and no step lies between them.
bool IsEven(const BlockCrossings& crossings, std::span<const CrossingCorner> patch, float leastCosine);
} // namespace Verifier::Dual
