#pragma once

#include "foundation/qdstring.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdToolKind.h"
#include "tools/revolved/qdRevolvedTool.h"
#include "tools/revolved/qdToolShaft.h"

namespace cadcam
{
/// A revolved tool with a body of free profiles.
class QD_API qdGenericRevolvedTool : public qdToolKind<qdGenericRevolvedTool, qdRevolvedTool>
{
public:
    using PositionedParts = std::list<qdToolShaft::PositionedPart>;

    qdGenericRevolvedTool(); ///< metric, with an arbor but without a body

    qdGenericRevolvedTool(const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor,
        const qdNonCuttingPartDefinition<double>& nonCuttingPart, const qdCuttingPartDefinition<double>& cuttingPart,
        Units units);

    /// Shares the parts with the caller until either changes its units.
    qdGenericRevolvedTool(const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor,
        const qdToolShaft::Shaft& shaft, Units units);

    qdGenericRevolvedTool(const qdGenericRevolvedTool& other);
    qdGenericRevolvedTool& operator=(const qdGenericRevolvedTool& other);

    /// Of the widest cutting part.
    double GetToolDiameter() const override { return qdToolShaft::Measure(m_shaft).maxCuttingDiameter; }

    /// The height of the lowest point.
    double GetBottom() const { return qdToolShaft::Measure(m_shaft).bottom; }
    qd3dBoundingBox<double> GetBoundingBox(std::uint32_t partMask) const override;

    const qdToolShaft::Shaft& GetParts() const { return m_shaft; }
    PositionedParts GetCuttingParts() const { return qdToolShaft::GetCuttingParts(m_shaft); }
    PositionedParts GetNonCuttingParts() const { return qdToolShaft::GetNonCuttingParts(m_shaft); }
    PositionedParts GetPositionedParts() const { return qdToolShaft::GetPositionedParts(m_shaft); }

    const misc::qdstring& GetLabel() const { return m_label; }
    void SetLabel(const misc::qdstring& label) { m_label = label; }

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    qdToolShaft::Shaft m_shaft;
    misc::qdstring m_label;
};
} // namespace cadcam
