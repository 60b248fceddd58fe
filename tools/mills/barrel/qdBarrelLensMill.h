#pragma once

#include "tools/revolved/qdCornerTool.h"

namespace cadcam
{
/// A lens mill: its end is one large arc about the axis, with rounded corners.
class QD_API qdBarrelLensMill : public qdToolKind<qdBarrelLensMill, qdCornerTool>
{
public:
    qdBarrelLensMill();
    qdBarrelLensMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double cornerRadius, double convexTipRadius, const Shoulder& shoulder, Units units);

    double GetConvexTipRadius() const { return m_convexTipRadius; } ///< of the large arc

protected:
    std::vector<double*> GetLengths() override { return {&m_cornerRadius, &m_convexTipRadius}; }

private:
    void Validate() const;

    double m_convexTipRadius = 10;
};
} // namespace cadcam
