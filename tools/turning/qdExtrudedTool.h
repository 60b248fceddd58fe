#pragma once

#include "tools/parts/qdArborDefinition.h"
#include "tools/parts/qdHolderDefinition.h"
#include "tools/qdTool.h"

namespace cadcam
{
/// A tool whose cutting part is a flat shape with a thickness, such as a turning insert.
class QD_API qdExtrudedTool : public qdTool
{
public:
    const qdHolderDefinition<double>& GetHolder() const override { return m_holder; }
    const qdArborDefinition<double>& GetArbor() const override { return m_arbor; }

    using qdTool::AcceptVisitor;
    void AcceptVisitor(qdToolBranchVisitor& visitor) const override;
    void AcceptVisitor(qdToolVisitor& visitor) const override;

protected:
    explicit qdExtrudedTool(Units units); ///< with an empty arbor and holder

    /// Copies both parts without a look at them.
    qdExtrudedTool(const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor, Units units);

    void Scale(Units newUnits, const double& factor) override;

private:
    qdArborDefinition<double> m_arbor;
    qdHolderDefinition<double> m_holder;
};
} // namespace cadcam
