#pragma once

#include "qdVerifierCore/src/triangulation/NailsInSight.h"

#include <deque>
#include <optional>
#include <span>
#include <vector>

namespace Verifier
{
class SweptPlaces;
}

namespace Verifier::Dual
{
/// Corrects the nails of a stock for pictures, where each ragged line shows. `Get` returns the ends of a nail as the
/// picture needs them. Some have moved, or have another normal:
/// - Roots and crests of threads that are narrower than the nails' distance are met by some nails and missed by others.
///   They are shown as sharp edges all along.
/// - Slivers that passes leave at a side of the stock aren't shown: a nail enters and leaves them at the same height.
/// - A nail that ends just on a ridge gets the normal of one of its sides.
///
/// Meshes are made from the nails as they are.
class SharpNails
{
public:
    /// The farthest that an end moves, in nail distances: across the widest fillet that is left out, where that runs at
    /// 45 degrees.
    static constexpr float kFarthest = 2.5f;

    /// A flag of ends where a thread meets a chamfer. The outline of the thread has told where they are, and some have
    /// moved out of a notch to the surface around it.
    static constexpr std::uint32_t kOnOutline = 0x80000000;

    using Points = std::span<const qdvSurfaceElement>;

    /// Corrects nails in a part of the stock.
    SharpNails(const qdvExtFieldWorkpiece& stock, SweptPlaces& swept, const geom::TAlignedBox3<float>& part);

    /// Returns all ends of a nail. Those between the heights `low` and `high` are corrected. They stay valid as long as
    /// this object.
    Points Get(const qdvListSurface& board, GridPoint nail, float low, float high);

    /// Where other nails were asked for that.
    geom::TAlignedBox3<float> GetSight() const { return m_nails.GetSpace(); }

    /// Whether there may be a thread around the spindle, in the part or just beside it.
    bool MayHaveThread() const;

private:
    NailsInSight m_nails;
    SweptPlaces& m_swept;
    geom::TAlignedBox3<float> m_part;
    mutable std::optional<bool> m_mayHaveThread; ///< once somebody has asked
    std::deque<std::vector<qdvSurfaceElement>> m_changed;
};
} // namespace Verifier::Dual
