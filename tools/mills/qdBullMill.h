#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A mill with a flat end and rounded corners.
class QD_API qdBullMill : public qdToolKind<qdBullMill, qdTypedRevolvedTool>
{
public:
    qdBullMill();
    qdBullMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, const Shoulder& shoulder, Units units);

    double GetCornerRadius() const { return m_cornerRadius; }
    qdCornerRadiusType GetCornerRadiusType() const { return qdCornerRadiusType::Corner; }

protected:
    void ScaleParameters(Units newUnits, double factor) override { m_cornerRadius *= factor; }

private:
    double m_cornerRadius = 2;
};
} // namespace cadcam
