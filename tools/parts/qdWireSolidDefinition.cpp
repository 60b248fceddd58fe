#include "tools/parts/qdWireSolidDefinition.h"

#include "tools/qdToolChecks.h"

#include <cmath>
#include <limits>

namespace cadcam
{
template <class T>
qdWireSolidDefinition<T>::qdWireSolidDefinition(T wireDiameter, T wireLength, Units units, bool infiniteLength)
    : qdSolidDefinition<T>(units),
      m_wireDiameter(wireDiameter),
      m_wireLength(wireLength),
      m_infiniteLength(infiniteLength)
{
    constexpr std::uint32_t kInvalidDiameter = 2105;
    constexpr std::uint32_t kInvalidLength = 2103;
    CheckToolValue(std::abs(wireDiameter) <= kLargestToolSize, kInvalidDiameter, wireDiameter); // 0 in old files
    CheckToolValue(infiniteLength || std::abs(wireLength) <= kLargestToolSize, kInvalidLength, wireLength);
}

template <class T>
qd3dBoundingBox<T> qdWireSolidDefinition<T>::GetBoundingBox() const
{
    constexpr T kInfinity = std::numeric_limits<T>::infinity();
    const T radius = m_wireDiameter / 2;
    const T bottom = m_infiniteLength ? -kInfinity : 0;
    const T top = m_infiniteLength ? kInfinity : m_wireLength;
    return {{-radius, -radius, bottom}, {radius, radius, top}};
}

template <class T>
void qdWireSolidDefinition<T>::AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const
{
    visitor.Visit(*this);
}

template <class T>
void qdWireSolidDefinition<T>::Scale(Units, const double& factor)
{
    m_wireDiameter *= factor;
    m_wireLength *= factor;
}

template class qdWireSolidDefinition<double>;
} // namespace cadcam
