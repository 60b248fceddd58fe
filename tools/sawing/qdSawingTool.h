#pragma once

#include "tools/qdHeldTool.h"
#include "tools/qdToolFamily.h"

namespace cadcam
{
/// A flat blade in a holder, without an arbor.
class QD_API qdSawingTool : public qdToolFamily<qdSawingTool, qdHeldTool>
{
public:
    double GetThickness() const { return m_thickness; }

protected:
    /// Throws `qdcadcamError::InvalidSawingTool` around a bad holder profile or thickness.
    qdSawingTool(const qdHolderDefinition<double>& holder, double thickness, Units units);

    void Scale(Units newUnits, const double& factor) override;

private:
    double m_thickness;
};
} // namespace cadcam
