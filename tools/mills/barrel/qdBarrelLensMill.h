#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A lens mill: its end is one large arc about the axis, with rounded corners.
class QD_API qdBarrelLensMill : public qdToolKind<qdBarrelLensMill, qdTypedRevolvedTool>
{
public:
    qdBarrelLensMill();
    qdBarrelLensMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double cornerRadius, double convexTipRadius, const Shoulder& shoulder, Units units);

    double GetCornerRadius() const { return m_cornerRadius; }
    qdCornerRadiusType GetCornerRadiusType() const;
    double GetConvexTipRadius() const { return m_convexTipRadius; } ///< of the large arc

protected:
    void ScaleParameters(Units newUnits, double factor) override
    {
        m_cornerRadius *= factor;
        m_convexTipRadius *= factor;
    }

private:
    void Validate() const;

    double m_cornerRadius = 1;
    double m_convexTipRadius = 10;
};
} // namespace cadcam
