#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <deque>
#include <span>
#include <vector>

namespace Verifier
{
class SweptPlaces;
}

namespace Verifier::Dual
{
/// The nails of a stock as pictures need them: what is narrower than the nails' distance is met by some nails and
/// missed by others, so small fillets and chamfers are shown as the corners that they break, and the floors of engraved
/// lines as their edges. Slivers that passes leave at a side of the stock aren't shown: a nail enters and leaves them
/// at the same height.
class SharpNails
{
public:
    /// That an end moves, in nail distances: across the widest such fillet where that runs at 45 degrees.
    static constexpr float kFarthest = 2.5f;

    /// A flag of ends beside a thread that meets a chamfer, whose outline tells what nails miss. Some have moved out of
    /// a notch to the surface around it.
    static constexpr std::uint32_t kOnOutline = 0x80000000;

    using Points = std::span<const qdvSurfaceElement>;

    SharpNails(const qdvExtFieldWorkpiece& stock, SweptPlaces& swept) : m_stock(stock), m_swept(swept) {}

    /// They last as long as this object.
    Points Get(const qdvListSurface& board, GridPoint nail, float low, float high);

    /// How far from a place nails have been asked for it, in their distances.
    std::int32_t GetSight() const { return m_sight; }

    const SweptPlaces& GetSwept() const { return m_swept; }

private:
    const qdvExtFieldWorkpiece& m_stock;
    SweptPlaces& m_swept;
    std::int32_t m_sight = 0;
    std::deque<std::vector<qdvSurfaceElement>> m_changed;
};
} // namespace Verifier::Dual
