#pragma once

#include "tools/qdToolKind.h"
#include "tools/turning/qdTypedExtrudedTool.h"

namespace cadcam
{
/// A round insert. The position of a move is its centre.
class QD_API qdRoundTurningTool : public qdToolKind<qdRoundTurningTool, qdTypedExtrudedTool>
{
public:
    explicit qdRoundTurningTool(Units units);

    qdRoundTurningTool(const qdHolderDefinition<double>& holder, double thickness, double diameter);

    double GetDiameter() const { return m_diameter; }

protected:
    std::vector<double*> GetLengths() override { return {&m_diameter}; }

private:
    double m_diameter;
};
} // namespace cadcam
