#pragma once

#include "tools/revolved/qdCornerTool.h"

namespace cadcam
{
/// A mill with a domed end face, flat in its centre, and rounded corners.
class QD_API qdConvexTipMill : public qdToolKind<qdConvexTipMill, qdCornerTool>
{
public:
    qdConvexTipMill();
    qdConvexTipMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double cornerRadius, double convexTipRadius, double flatnessRadius,
        const Shoulder& shoulder, Units units);

    double GetConvexTipRadius() const { return m_convexTipRadius; } ///< of the dome
    double GetFlatnessRadius() const { return m_flatnessRadius; }   ///< of the flat centre

protected:
    std::vector<double*> GetLengths() override { return {&m_cornerRadius, &m_convexTipRadius, &m_flatnessRadius}; }

private:
    double m_convexTipRadius = 10;
    double m_flatnessRadius = 0;
};
} // namespace cadcam
