/*
 * Models a tool by its diameter, flute length and shoulder length, with a shoulder definition for
 * the part between flutes and arbor. The constructors store and check the three measures before
 * they fit the shoulder to them, since its base length is bound by the other two lengths. The box
 * is stacked from the tip up: flutes, shoulder, arbor, holder.
 */
#include "tools/revolved/qdTypedRevolvedTool.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"
#include "tools/qdToolChecks.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <cmath>

namespace cadcam
{
namespace
{
qd3dBoundingBox<double> GetCylinderBox(double diameter, double height)
{
    const double radius = diameter / 2;
    return {{-radius, -radius, 0}, {radius, radius, height}};
}
} // namespace

qdTypedRevolvedTool::qdShoulderDefinitionExtender::qdShoulderDefinitionExtender(
    double shoulderDiameter, double shoulderBaseLength, Units units)
    : qdMeasurable(units)
{
    // The setters do the checking, so no extender is built with a size out of range.
    SetShoulderDiameter(shoulderDiameter);
    SetShoulderBaseLength(shoulderBaseLength);
}

void qdTypedRevolvedTool::qdShoulderDefinitionExtender::SetShoulderDiameter(double diameter)
{
    CheckToolValue(diameter > kRounding && diameter <= kLargestToolSize, Error::InvalidShoulderDiameter, diameter);
    m_diameter = diameter;
}

void qdTypedRevolvedTool::qdShoulderDefinitionExtender::SetShoulderBaseLength(double baseLength)
{
    CheckToolValue(
        baseLength > kRounding && baseLength <= kLargestToolSize, Error::InvalidShoulderBaseLength, baseLength);
    m_baseLength = baseLength;
}

void qdTypedRevolvedTool::qdShoulderDefinitionExtender::Scale(Units, const double& factor)
{
    m_diameter *= factor;
    m_baseLength *= factor;
}

// The flutes reach to 1, the shoulder to 1.5 and the arbor to 2; the holder is empty.
qdTypedRevolvedTool::qdTypedRevolvedTool()
    : qdTypedRevolvedTool(
          1, MakeCylinderHolder(0, 0, Units::Metric), 1, MakeCylinderArbor(1, 0.5, Units::Metric), 1.5, Units::Metric)
{
}

qdTypedRevolvedTool::Arbor qdTypedRevolvedTool::MakeDefaultArbor(std::initializer_list<qdTPoint2d<double>> profile)
{
    // The span only borrows the list, which lives until this call ends; the points are copied into
    // the profile.
    return MakeArborFromPoints({profile.begin(), profile.size()}, Units::Metric);
}

qdTypedRevolvedTool::Holder qdTypedRevolvedTool::MakeDefaultHolder(double innerRadius)
{
    // A flat foot from innerRadius to 23, a bevel out to 25 at height 2, then a straight side up
    // to 30.
    const qdTPoint2d<double> profile[] = {{innerRadius, 0}, {23, 0}, {25, 2}, {25, 30}};
    return MakeHolderFromPoints(profile, Units::Metric);
}

// Without a shoulder of its own, the tool gets one as wide as itself that starts where the flutes
// end. The 1, 1 only satisfies the extender's checks until the real values have been tested.
qdTypedRevolvedTool::qdTypedRevolvedTool(double toolDiameter, const Holder& holder, double fluteLength,
    const Arbor& arbor, double shoulderLength, Units units)
    : qdRevolvedTool(holder, arbor, units), m_shoulder(1, 1, units)
{
    SetDiameterAndLengths(toolDiameter, fluteLength, shoulderLength);
    m_shoulder.SetShoulderBaseLength(fluteLength);
    // A diameter of 0 passes SetDiameterAndLengths but throws here.
    m_shoulder.SetShoulderDiameter(toolDiameter);
}

qdTypedRevolvedTool::qdTypedRevolvedTool(double toolDiameter, const Holder& holder, double fluteLength,
    const Arbor& arbor, double shoulderLength, const Shoulder& shoulder, Units units)
    : qdRevolvedTool(holder, arbor, units), m_shoulder(shoulder)
{
    SetDiameterAndLengths(toolDiameter, fluteLength, shoulderLength);

    const double baseLength = shoulder.GetShoulderBaseLength();
    // With flutes of 20 and a shoulder length of 40, a base length of 30 passes and 15 throws.
    CheckToolValue(baseLength >= fluteLength - kRounding && baseLength <= shoulderLength + kRounding,
        Error::ShoulderBaseOutsideShaft);
}

bool qdTypedRevolvedTool::IsShoulderDiameterOtherThan(double diameter) const
{
    return std::abs(m_shoulder.GetShoulderDiameter() - diameter) > kRounding;
}

qd3dBoundingBox<double> qdTypedRevolvedTool::GetBoundingBox(std::uint32_t partMask) const
{
    qd3dBoundingBox<double> stack;
    qd3dBoundingBox<double> result;
    const auto stackPart = [&](qdToolPartMask part, const qd3dBoundingBox<double>& box)
    { StackPartBox(stack, result, partMask, box, part); };

    stackPart(kCuttingPart, GetCylinderBox(m_toolDiameter, m_fluteLength));
    // Takes only what the flutes leave: 40 - 20 gives a cylinder 20 high, standing on them.
    stackPart(kNonCuttingPart, GetCylinderBox(m_shoulder.GetShoulderDiameter(), m_shoulderLength - m_fluteLength));
    stackPart(kArborPart, GetArbor().GetSolidDefinition().GetBoundingBox());
    stackPart(kHolderPart, GetHolder().GetSolidDefinition().GetBoundingBox());
    return result;
}

void qdTypedRevolvedTool::SetDiameterAndLengths(double toolDiameter, double fluteLength, double shoulderLength)
{
    // All three are stored first because the checks of flute and shoulder length read each other's
    // member. A throw leaves them set, which doesn't matter to the constructors, as the object is
    // lost.
    m_toolDiameter = toolDiameter;
    m_fluteLength = fluteLength;
    m_shoulderLength = shoulderLength;
    CheckTool(Error::InvalidTypedRevolvedTool,
        [this]
        {
            ValidateToolDiameter(m_toolDiameter);
            ValidateFluteLength(m_fluteLength);
            ValidateShoulderLength(m_shoulderLength);
        });
}

void qdTypedRevolvedTool::RequireDiameter() const
{
    CheckTool(Error::InvalidTypedRevolvedTool, [this] { ValidateNonZeroDiameter(m_toolDiameter); });
}

void qdTypedRevolvedTool::ValidateNonZeroDiameter(double diameter)
{
    CheckToolValue(std::abs(diameter) > 0, Error::InvalidToolDiameter, diameter);
}

void qdTypedRevolvedTool::ValidateToolDiameter(double diameter)
{
    CheckToolValue(diameter >= 0 && diameter <= kLargestToolSize, Error::InvalidToolDiameter, diameter);
}

void qdTypedRevolvedTool::ValidateFluteLength(double length) const
{
    CheckToolValue(length > 0 && length <= kLargestToolSize, Error::InvalidFluteLength, length);
    // Only a flute that is too long for the shoulder goes on, to get an error whose nested reason
    // names both lengths.
    if (length - GetEnteredTolerance() <= m_shoulderLength)
        return;
    const misc::qdException reason(0, misc::FormatNumber(length, 6, true) + L" exceeds the shoulder length of " +
                                          misc::FormatNumber(m_shoulderLength, 6, true));
    throw qdcadcamException(Error::InvalidFluteLength, &reason);
}

void qdTypedRevolvedTool::ValidateShoulderLength(double length) const
{
    CheckToolValue(length >= m_fluteLength - GetEnteredTolerance() && length <= kLargestToolSize,
        Error::InvalidShoulderLength, length);
}

void qdTypedRevolvedTool::Scale(Units newUnits, const double& factor)
{
    qdRevolvedTool::Scale(newUnits, factor);
    m_toolDiameter *= factor;
    m_fluteLength *= factor;
    m_shoulderLength *= factor;
    // The shoulder has units of its own, so it's converted by SetUnits instead of multiplied here;
    // a factor of 1 asks it to keep its values.
    m_shoulder.SetUnits(newUnits, factor == 1.0);
}
} // namespace cadcam
