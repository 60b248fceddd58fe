#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <cstdint>
#include <optional>

namespace Verifier
{
class qdvWorkpiece;

/// A part of the stock, simulated again with a finer grid, takes the place of the whole one until the host zooms out or
/// changes something.
struct qdvZoom
{
    using AlignedBox = geom::TAlignedBox3<float>;

    struct Whole
    {
        misc::qdAutoPointer<qdvWorkpiece> stock;
        std::uint64_t simulatedMoveCount; ///< when it was put aside
    };

    /// Takes the place of the corner that is missing, or of the one that is nearer.
    void PickCorner(const cadcam::qdTPoint3d<float>& point);

    std::optional<Whole> whole; ///< while a part takes its place

    // The next part to show.
    std::optional<cadcam::qdTPoint3d<float>> firstCorner;
    std::optional<cadcam::qdTPoint3d<float>> secondCorner;
};
} // namespace Verifier
