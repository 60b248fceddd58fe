/*
 * Holds the measures of a grooving insert and the rules that tie them together. The checking
 * constructor stores everything first and then validates it, while the other one fills in a row of
 * defaults for its units.
 */
#include "tools/turning/inserts/qdGrooveTurningTool.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"
#include "tools/turning/qdTurningToolHelper.h"

namespace cadcam
{
qdGrooveTurningTool::qdGrooveTurningTool(Units units) : qdToolKind(MakeDefaultHolder(units, InsertType::Groove), units)
{
    // Needs the units, which the base has stored by now.
    SetDefaultParameters(Type::A);
}

qdGrooveTurningTool::qdGrooveTurningTool(const qdHolderDefinition<double>& holder, double thickness, Type type,
    double cornerRadius, const Parameters& parameters)
    : qdToolKind(holder, thickness, holder.GetUnits()),
      m_type(type),
      m_cornerRadius(cornerRadius),
      m_parameters(parameters)
{
    CheckTool(Error::InvalidGrooveTool, [this] { Validate(); });
}

void qdGrooveTurningTool::SetDefaultParameters(Type type)
{
    // Must come before the type is used as an index: each table has one row for each type, in the
    // order of the enumeration.
    CheckToolValue(type <= Type::E, Error::UnknownGrooveType);
    static constexpr Parameters kMetric[] = {
        {8, 4, 5, 6, 0}, {8, 1, 3, 6, 10}, {7, 2, 5, 6, 50}, {10, 4, 5, 2, 0}, {10, 4, 5, 2, 20}};
    static constexpr Parameters kInch[] = {{0.32, 0.16, 0.2, 0.24, 0}, {0.32, 0.04, 0.12, 0.24, 10},
        {0.28, 0.08, 0.2, 0.24, 50}, {0.39, 0.16, 0.2, 0.08, 0}, {0.39, 0.16, 0.2, 0.08, 20}};

    const bool isMetric = GetUnits() == Units::Metric;
    m_type = type;
    m_cornerRadius = isMetric ? 0.5 : 0.02;
    m_parameters = (isMetric ? kMetric : kInch)[static_cast<std::size_t>(type)];
}

void qdGrooveTurningTool::Validate() const
{
    const auto& [a, b, c, d, e] = m_parameters;
    ValidateHolder(InsertType::Groove);
    CheckToolValue(m_type <= Type::E, Error::UnknownGrooveType);
    ValidateCornerRadius(m_cornerRadius);
    // The angle is left out here, as zero is a valid value for it.
    for (const double length : {a, b, c, d})
        CheckToolValue(length > kRounding, Error::GrooveLengthNotPositive);
    CheckToolValue(e >= -kRounding && e < 90 - kRounding, Error::GrooveAngleENotWithin90);
    // The overall length includes C, so it must be greater: 8 against 5 in the metric type A.
    CheckToolValue(a > c + kRounding, Error::GrooveANotAboveC);

    // Compares the body D with the tip B. Types A and C allow equal widths, B needs a wider body
    // (6 against 1 by default), and D and E a narrower one (2 against 4).
    if (m_type == Type::A || m_type == Type::C)
        CheckToolValue(d >= b - kRounding, Error::GrooveDBelowB);
    else if (m_type == Type::B)
        CheckToolValue(d > b + kRounding, Error::GrooveDNotAboveB);
    else
        CheckToolValue(d < b - kRounding, Error::GrooveBNotAboveD);
    CheckToolValue(
        qdTurningToolHelper::IsCornerRadiusValid(m_cornerRadius, m_type, m_parameters), Error::CornerDoesNotFitInsert);
}
} // namespace cadcam
