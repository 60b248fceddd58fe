#pragma once

#include "tools/qdToolKind.h"
#include "tools/sawing/qdSawingTool.h"

namespace cadcam
{
/// A saw of which only the thickness is known.
class QD_API qdGenericSawingTool : public qdToolKind<qdGenericSawingTool, qdSawingTool>
{
public:
    qdGenericSawingTool(); ///< metric, without a holder
    qdGenericSawingTool(const qdHolderDefinition<double>& holder, double thickness, Units units);

    /// Throws `qdcadcamException` 2685: its size isn't known.
    qd3dBoundingBox<double> GetBoundingBox(std::uint32_t partMask) const override;
};
} // namespace cadcam
