#include "foundation/qdMeasurable.h"

#include "foundation/qdmeasuresException.h"

namespace measures
{
namespace
{
void RequireKnown(qdMeasurable::Units units)
{
    if (units != qdMeasurable::Units::Metric && units != qdMeasurable::Units::Inch)
        throw qdmeasuresException(qdmeasuresException::UnknownUnits);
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
    throw qdmeasuresException(qdmeasuresException::UndefinedScaleFactor);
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
