#include "foundation/qdMeasurable.h"

#include "foundation/qdmeasuresException.h"

namespace measures
{
namespace
{
constexpr std::uint32_t kUnknownUnits = 2141;
constexpr std::uint32_t kUndefinedScaleFactor = 2146;

void RequireKnown(qdMeasurable::Units units)
{
    if (units != qdMeasurable::Units::Metric && units != qdMeasurable::Units::Inch)
        throw qdmeasuresException(kUnknownUnits);
}
} // namespace

double qdMeasurable::GetUnitsScaleFactor(Units from, Units to)
{
    if (from == to)
        return 1.0;
    if (from == Units::Inch && to == Units::Metric)
        return GetInchToMillimeterFactor();
    if (from == Units::Metric && to == Units::Inch)
        return GetMillimeterToInchFactor();
    throw qdmeasuresException(kUndefinedScaleFactor);
}

qdMeasurable::qdMeasurable(Units units) : m_units(units)
{
    RequireKnown(units);
}

void qdMeasurable::SetUnits(Units newUnits, bool keepValues)
{
    if (newUnits == m_units)
        return;
    RequireKnown(newUnits);
    Scale(newUnits, keepValues ? 1.0 : GetUnitsScaleFactor(m_units, newUnits));
    m_units = newUnits;
}
} // namespace measures
