#pragma once

#include "tools/qdHeldTool.h"
#include "tools/qdToolFamily.h"

namespace cadcam
{
/// A tool whose body is turned about its axis, with arbor and holder above it.
class QD_API qdRevolvedTool : public qdToolFamily<qdRevolvedTool, qdHeldTool>
{
public:
    virtual double GetToolDiameter() const = 0;

    /// Both throw a `qdcadcamException` when the part is a revolved solid with a bad profile; other solids pass.
    static void ValidateHolder(const qdHolderDefinition<double>& holder);
    static void ValidateArbor(const qdArborDefinition<double>& arbor);

protected:
    /// Throws `qdcadcamError::InvalidRevolvedTool` around whatever is wrong with holder or arbor.
    qdRevolvedTool(const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor, Units units);
};
} // namespace cadcam
