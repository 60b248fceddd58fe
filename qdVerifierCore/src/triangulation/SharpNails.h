#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <deque>
#include <optional>
#include <span>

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

    /// A flag of ends that have moved out of a notch to the surface around it. What others meet there isn't shown.
    static constexpr std::uint32_t kOverNotch = 0x80000000;

    /// The same of those that show what is beside a narrow surface at a thread.
    static constexpr std::uint32_t kInstead = 0x40000000;

    using Points = std::span<const qdvSurfaceElement>;

    SharpNails(const qdvExtFieldWorkpiece& stock, SweptPlaces& swept) : m_stock(stock), m_swept(swept) {}

    /// They last as long as this object.
    Points Get(const qdvListSurface& board, GridPoint nail, float low, float high);

    /// Where a box has a corner of the outline of a stock with a thread, on the side to which a normal looks. In flanks
    /// and chamfers that taper off, no nail of the box may tell it.
    static std::optional<cadcam::qdTPoint3d<float>> FindThreadCorner(const qdvExtFieldWorkpiece& stock,
        const geom::TAlignedBox3<float>& box, const cadcam::qdTPoint3d<float>& normal);

    /// How far from a place nails have been asked for it, in their distances.
    std::int32_t GetSight() const { return m_sight; }

private:
    const qdvExtFieldWorkpiece& m_stock;
    SweptPlaces& m_swept;
    std::int32_t m_sight = 0;
    std::deque<std::vector<qdvSurfaceElement>> m_changed;
};
} // namespace Verifier::Dual
