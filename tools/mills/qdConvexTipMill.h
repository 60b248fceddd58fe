#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A mill with a domed end face, flat in its centre, and rounded corners.
class QD_API qdConvexTipMill : public qdToolKind<qdConvexTipMill, qdTypedRevolvedTool>
{
public:
    qdConvexTipMill();
    qdConvexTipMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double cornerRadius, double convexTipRadius, double flatnessRadius,
        const Shoulder& shoulder, Units units);

    double GetCornerRadius() const { return m_cornerRadius; }
    qdCornerRadiusType GetCornerRadiusType() const;
    double GetConvexTipRadius() const { return m_convexTipRadius; } ///< of the dome
    double GetFlatnessRadius() const { return m_flatnessRadius; }   ///< of the flat centre

protected:
    void ScaleParameters(Units newUnits, double factor) override
    {
        m_cornerRadius *= factor;
        m_convexTipRadius *= factor;
        m_flatnessRadius *= factor;
    }

private:
    double m_cornerRadius = 1;
    double m_convexTipRadius = 10;
    double m_flatnessRadius = 0;
};
} // namespace cadcam
