#pragma once

#include "tools/parts/qdSolidDefinition.h"

namespace cadcam
{
/// A round wire or beam along the tool axis, from 0 up to its length or endless both ways.
template <class T>
class QD_API qdWireSolidDefinition : public qdSolidDefinition<T>
{
public:
    using Units = measures::qdMeasurable::Units;

    qdWireSolidDefinition(T wireDiameter, T wireLength, Units units, bool infiniteLength);

    T GetWireDiameter() const { return m_wireDiameter; }
    T GetWireLength() const { return m_wireLength; }
    bool HasInfiniteLength() const { return m_infiniteLength; }

    qd3dBoundingBox<T> GetBoundingBox() const override;
    void AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const override;

protected:
    void Scale(Units newUnits, const double& factor) override;

private:
    T m_wireDiameter;
    T m_wireLength;
    bool m_infiniteLength;
};

extern template class qdWireSolidDefinition<double>;
} // namespace cadcam
