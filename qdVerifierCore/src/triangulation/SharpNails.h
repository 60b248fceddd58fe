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
/// The nails of a stock as pictures need them. Roots and crests of threads that are narrower than the nails' distance
/// are met by some nails and missed by others, so they are shown as edges. Slivers that passes leave at a side of the
/// stock aren't shown: a nail enters and leaves them at the same height.
class SharpNails
{
public:
    /// That an end moves, in nail distances: across the widest such fillet where that runs at 45 degrees.
    static constexpr float kFarthest = 2.5f;

    /// A flag of ends beside a thread that meets a chamfer, whose outline tells what nails miss. Some have moved out of
    /// a notch to the surface around it.
    static constexpr std::uint32_t kOnOutline = 0x80000000;

    using Points = std::span<const qdvSurfaceElement>;

    /// For a part of the stock.
    SharpNails(const qdvExtFieldWorkpiece& stock, SweptPlaces& swept, const geom::TAlignedBox3<float>& part);

    /// They last as long as this object.
    Points Get(const qdvListSurface& board, GridPoint nail, float low, float high);

    /// How far from a place nails have been asked for it, in their distances.
    std::int32_t GetSight() const { return m_sight; }

    const SweptPlaces& GetSwept() const { return m_swept; }

    /// About the spindle, in the part or just beside it.
    bool MayHaveThread() const { return m_mayHaveThread; }

private:
    const qdvExtFieldWorkpiece& m_stock;
    SweptPlaces& m_swept;
    bool m_mayHaveThread;
    std::int32_t m_sight = 0;
    std::deque<std::vector<qdvSurfaceElement>> m_changed;
};
} // namespace Verifier::Dual
