#pragma once

#include "tools/parts/qdArborDefinition.h"
#include "tools/parts/qdHolderDefinition.h"
#include "tools/qdTool.h"

namespace cadcam
{
/// A tool whose body is turned about its axis, with arbor and holder above it.
class QD_API qdRevolvedTool : public qdTool
{
public:
    const qdHolderDefinition<double>& GetHolder() const override { return m_holder; }
    const qdArborDefinition<double>& GetArbor() const override { return m_arbor; }

    using qdTool::AcceptVisitor;
    void AcceptVisitor(qdToolBranchVisitor& visitor) const override;
    void AcceptVisitor(qdToolVisitor& visitor) const override;

    virtual double GetToolDiameter() const = 0;

    /// Both throw a `qdcadcamException` when the part is a revolved solid with a bad profile; other solids pass.
    static void ValidateHolder(const qdHolderDefinition<double>& holder);
    static void ValidateArbor(const qdArborDefinition<double>& arbor);

protected:
    /// Copies both parts. Throws `qdcadcamException` 2106 around whatever is wrong with them.
    qdRevolvedTool(const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor, Units units);

    void Scale(Units newUnits, const double& factor) override;

private:
    qdArborDefinition<double> m_arbor;
    qdHolderDefinition<double> m_holder;
};
} // namespace cadcam
