/*
 * Builds lollipop mills and checks that ball, neck and shaft match. The shorter constructors fill
 * in what the caller leaves out and delegate: the neck width comes from the arbor, the shaft from
 * the neck. The full constructor stores the neck width and then runs the checks, which read it
 * from the member.
 */
#include "tools/mills/qdLolMill.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/qdToolChecks.h"

namespace cadcam
{
namespace
{
/// 0 for an arbor that isn't revolved or has no width.
double GetFirstDiameter(const qdArborDefinition<double>& arbor)
{
    // Null if the solid is of another kind, as the pointer form of dynamic_cast doesn't throw.
    const auto* solid = dynamic_cast<const qdRevolvedSolidDefinition<double>*>(&arbor.GetSolidDefinition());
    if (!solid)
        return 0;

    const auto polygon = solid->GetPolygon();
    CheckToolValue(!polygon.GetPoints().empty(), Error::ArborNotDefined);
    // Points on the axis have no width and are passed over: x = 0 followed by x = 3 gives a neck
    // of 6.
    for (const auto& point : polygon.GetPoints())
    {
        if (point.x > kRounding)
            return 2 * point.x;
    }
    return 0;
}
} // namespace

qdLolMill::qdLolMill()
    : qdToolKind(10, MakeDefaultHolder(4), 10, MakeDefaultArbor({{3, 0}, {4, 10}}), 40, Shoulder(6, 10, Units::Metric),
          Units::Metric)
{
}

qdLolMill::qdLolMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double outsideDiameter, Units units)
    : qdLolMill(toolDiameter, holder, shoulderLength, fluteLength, arbor, outsideDiameter,
          Shoulder(outsideDiameter, fluteLength, units), units)
{
}

// An arbor without a width yields 0 here, which the full constructor doesn't accept as a neck
// width.
qdLolMill::qdLolMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, Units units)
    : qdLolMill(toolDiameter, holder, shoulderLength, fluteLength, arbor, GetFirstDiameter(arbor), units)
{
}

qdLolMill::qdLolMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
    const Arbor& arbor, double outsideDiameter, const Shoulder& shoulder, Units units)
    : qdToolKind(toolDiameter, holder, fluteLength, arbor, shoulderLength, shoulder, units)
{
    m_outsideDiameter = outsideDiameter;
    CheckTool(Error::InvalidLollipopMill,
        [this]
        {
            CheckToolValue(m_outsideDiameter > kEnteredTolerance, Error::InvalidOutsideDiameter);
            CheckToolValue(m_outsideDiameter <= GetToolDiameter() + GetEnteredTolerance(), Error::OutsideWiderThanTool);
            // Compares the shaft with m_outsideDiameter, so that has to be set by now. With a
            // shaft as wide as the neck there is no step to check.
            if (HasDistinctShoulder())
            {
                CheckToolValue(
                    m_outsideDiameter - GetEnteredTolerance() <= GetShoulderDefinition().GetShoulderDiameter(),
                    Error::OutsideWiderThanShaft);
                // The flutes have to reach at least the middle of the ball: 5 for a ball of 10.
                CheckToolValue(
                    GetToolDiameter() / 2 - GetEnteredTolerance() <= GetFluteLength(), Error::FluteShorterThanBall);
            }
            ValidateNonZeroDiameter(GetToolDiameter());
        });
}
} // namespace cadcam
