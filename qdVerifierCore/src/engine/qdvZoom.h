#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <optional>

namespace Verifier
{
class qdvWorkpiece;

/// The host may look closer at a part of the stock, simulated again with a finer grid, until it zooms out or changes
/// something. Pictures, picks and meshes show the part; all other questions are about the whole stock.
struct qdvZoom
{
    using AlignedBox = geom::TAlignedBox3<float>;

    /// Takes the place of the corner that is missing, or of the one that is nearer.
    void PickCorner(const cadcam::qdTPoint3d<float>& point);

    misc::qdAutoPointer<qdvWorkpiece> part; ///< null while the whole stock is shown

    // The next part to show.
    std::optional<cadcam::qdTPoint3d<float>> firstCorner;
    std::optional<cadcam::qdTPoint3d<float>> secondCorner;
};
} // namespace Verifier
