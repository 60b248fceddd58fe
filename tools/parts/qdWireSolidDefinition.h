#pragma once

#include "tools/parts/qdSolidDefinition.h"

namespace cadcam
{
/// A round wire or beam along the tool axis, from 0 up to its length or endless both ways.
template <>
class QD_API qdWireSolidDefinition<double> : public qdSolidDefinition<double>
{
public:
    qdWireSolidDefinition(double wireDiameter, double wireLength, Units units, bool infiniteLength);

    double GetWireDiameter() const { return m_wireDiameter; }
    double GetWireLength() const { return m_wireLength; }
    bool HasInfiniteLength() const { return m_infiniteLength; }

    qd3dBoundingBox<double> GetBoundingBox() const override;
    void AcceptVisitor(qdSolidDefinitionVisitorGetter<double>& visitor) const override { visitor.Visit(*this); }

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    double m_wireDiameter;
    double m_wireLength;
    bool m_infiniteLength;
};
} // namespace cadcam
