#pragma once

#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdToolKind.h"
#include "tools/turning/qdExtrudedTool.h"

namespace cadcam
{
/// A turning tool whose cutting part is a free shape, as a rule an extruded solid.
class QD_API qdGenericExtrudedTool : public qdToolKind<qdGenericExtrudedTool, qdExtrudedTool>
{
public:
    qdGenericExtrudedTool(); ///< metric and empty
    qdGenericExtrudedTool(
        const qdCuttingPartDefinition<double>& cuttingPart, const qdHolderDefinition<double>& holder, Units units);

    const qdCuttingPartDefinition<double>& GetCuttingPart() const { return m_cuttingPart; }
    void StopSharing() override;

    /// Shows cutting part and holder only, each where it is.
    qd3dBoundingBox<double> GetBoundingBox(std::uint32_t partMask) const override;

    /// How far the tool reaches from an extruded holder, or the height of its insert when there is no holder.
    double GetOverallLength() const override;

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    qdCuttingPartDefinition<double> m_cuttingPart;
};
} // namespace cadcam
