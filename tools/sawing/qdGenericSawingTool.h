#pragma once

#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/qdToolKind.h"
#include "tools/sawing/qdSawingTool.h"

namespace cadcam
{
/// A saw of which only the thickness is known.
class QD_API qdGenericSawingTool : public qdToolKind<qdGenericSawingTool, qdSawingTool>
{
public:
    /// Metric, without a holder.
    qdGenericSawingTool() : qdGenericSawingTool(qdHolderDefinition<double>(Units::Metric), 5, Units::Metric) {}
    qdGenericSawingTool(const qdHolderDefinition<double>& holder, double thickness, Units units)
        : qdToolKind(holder, thickness, units)
    {
    }

    /// Throws `qdcadcamError::NotImplemented`: its size isn't known.
    qd3dBoundingBox<double> GetBoundingBox(std::uint32_t) const override
    {
        throw qdcadcamException(Error::NotImplemented);
    }
};
} // namespace cadcam
