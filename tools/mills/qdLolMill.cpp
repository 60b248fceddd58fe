#include "tools/mills/qdLolMill.h"

#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/qdToolChecks.h"

namespace cadcam
{
namespace
{
/// 0 for an arbor that isn't revolved or has no width.
double GetFirstDiameter(const qdArborDefinition<double>& arbor)
{
    const auto* solid = dynamic_cast<const qdRevolvedSolidDefinition<double>*>(&arbor.GetSolidDefinition());
    if (!solid)
        return 0;

    constexpr double kOnAxis = 1e-12;
    constexpr std::uint32_t kArborNotDefined = 2138;
    const auto polygon = solid->GetPolygon();
    CheckToolValue(!polygon.GetPoints().empty(), kArborNotDefined);
    for (const auto& point : polygon.GetPoints())
    {
        if (point.x > kOnAxis)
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
    CheckTool(2316,
        [this]
        {
            CheckToolValue(m_outsideDiameter > kEnteredTolerance, 2155);
            CheckToolValue(m_outsideDiameter <= GetToolDiameter() + kEnteredTolerance, 2191);
            if (HasDistinctShoulder())
            {
                CheckToolValue(
                    m_outsideDiameter - kEnteredTolerance <= GetShoulderDefinition().GetShoulderDiameter(), 2240);
                CheckToolValue(GetToolDiameter() / 2 - kEnteredTolerance <= GetFluteLength(), 2241);
            }
            ValidateNonZeroDiameter(GetToolDiameter());
        });
}
} // namespace cadcam
