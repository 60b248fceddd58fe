#pragma once

#include "foundation/qdException.h"
#include "tools/qdTool.h"
#include "tools/qdToolFamily.h"
#include "tools/qdToolKind.h"

namespace cadcam
{
/// A wire or a laser beam along the tool axis. It is held by nothing. The position of a move is its lower end, or any
/// place of an endless one.
class QD_API qdWireTool : public qdToolKind<qdWireTool, qdToolFamily<qdWireTool, qdTool>>
{
public:
    qdWireTool(); ///< metric, without a size

    /// Throws unless the diameter is a size, and the length, too, which an endless wire doesn't need.
    qdWireTool(double wireDiameter, double wireLength, Units units, bool infiniteLength);

    double GetWireDiameter() const { return m_wireDiameter; }
    double GetWireLength() const { return m_wireLength; }
    bool HasInfiniteLength() const { return m_infiniteLength; }

    /// Both throw `misc::qdException`.
    const qdHolderDefinition<double>& GetHolder() const override { misc::ThrowException("WireTool has no holder!"); }
    const qdArborDefinition<double>& GetArbor() const override { misc::ThrowException("WireTool has no arbor!"); }

    /// From 0 up to the wire length, also when the wire is endless.
    qd3dBoundingBox<double> GetBoundingBox(std::uint32_t partMask) const override;

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    double m_wireDiameter = 0;
    double m_wireLength = 0;
    bool m_infiniteLength = false;
};
} // namespace cadcam
