#pragma once

#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdTool.h"

#include <vector>

namespace cadcam
{
/// A tool with one arbor and one holder, either of which may be empty.
class QD_API qdHeldTool : public qdTool
{
public:
    const qdHolderDefinition<double>& GetHolder() const override { return m_holder; }
    const qdArborDefinition<double>& GetArbor() const override { return m_arbor; }
    void StopSharing() override;

protected:
    explicit qdHeldTool(Units units); ///< both are empty

    /// Copies both parts.
    qdHeldTool(const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor, Units units);

    void Scale(Units newUnits, const double& factor) override;

    /// Converts what only the kind has: these lengths.
    virtual void ScaleParameters(Units newUnits, double factor);
    virtual std::vector<double*> GetLengths() { return {}; }

    /// What the parts in the mask take up when the body is one piece, at once cutting part and shaft, and arbor and
    /// holder stand on it.
    qd3dBoundingBox<double> GetBoundingBoxOnBody(const qd3dBoundingBox<double>& body, std::uint32_t partMask) const;

private:
    qdArborDefinition<double> m_arbor;
    qdHolderDefinition<double> m_holder;
};
} // namespace cadcam
