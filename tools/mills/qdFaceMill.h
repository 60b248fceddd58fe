#pragma once

#include "tools/revolved/qdTaperedTool.h"

namespace cadcam
{
/// A face mill: its flank widens from the tool diameter at the flat end to the outside diameter.
class QD_API qdFaceMill : public qdToolKind<qdFaceMill, qdTaperedTool>
{
public:
    qdFaceMill() { m_taperAngle = 0.1; }
    qdFaceMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, double outsideDiameter, double taperAngle, qdCornerRadiusType cornerRadiusType,
        const Shoulder& shoulder, Units units);

    double GetOutsideDiameter() const { return m_outsideDiameter; }

protected:
    std::vector<double*> GetLengths() override { return {&m_cornerRadius, &m_outsideDiameter}; }

private:
    double m_outsideDiameter = 1;
};
} // namespace cadcam
