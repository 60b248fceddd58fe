/*
 * Builds a chain saw blade from its dimensions, checks them and gives its bounding box. Holder and
 * thickness are already checked by the base class when the constructor's body runs `Validate`,
 * which therefore covers just the blade's other lengths.
 */
#include "tools/sawing/qdChainSawTool.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

namespace cadcam
{
namespace
{
qdHolderDefinition<double> MakeDefaultHolder()
{
    // Pairs of radius and height: a flat ring from 6 to 23, a bevel to 25, then a cylinder up to
    // 30.
    const qdTPoint2d<double> profile[] = {{6, 0}, {23, 0}, {25, 2}, {25, 30}};
    return MakeHolderFromPoints(profile, measures::qdMeasurable::Units::Metric);
}
} // namespace

// Takes its sizes from the member initializers without running `Validate`, so changed defaults
// must keep its rules by themselves.
qdChainSawTool::qdChainSawTool() : qdToolKind(MakeDefaultHolder(), 5, Units::Metric) {}

qdChainSawTool::qdChainSawTool(const qdHolderDefinition<double>& holder, double cornerRadius, std::int32_t tipType,
    std::int32_t flankType, double bladeWidth, double thickness, double bladeLength, double straightBladeLength,
    double bladeUpperWidth, Units units)
    : qdToolKind(holder, thickness, units),
      m_cornerRadius(cornerRadius),
      m_tipType(tipType),
      m_flankType(flankType),
      m_bladeWidth(bladeWidth),
      m_bladeLength(bladeLength),
      m_straightBladeLength(straightBladeLength),
      m_bladeUpperWidth(bladeUpperWidth)
{
    Validate();
}

qd3dBoundingBox<double> qdChainSawTool::GetBoundingBox(std::uint32_t partMask) const
{
    // The blade is centred in x and y and stands on z = 0: the defaults span 100 by 5 by 500.
    const qdTPoint3d<double> corner{m_bladeWidth / 2, GetThickness() / 2, m_bladeLength};
    qd3dBoundingBox<double> stack;
    qd3dBoundingBox<double> result;
    StackPartBox(stack, result, partMask, {{-corner.x, -corner.y, 0}, corner}, kCuttingPart);
    StackPartBox(stack, result, partMask, GetHolder().GetSolidDefinition().GetBoundingBox(), kHolderPart);
    return result;
}

void qdChainSawTool::Validate() const
{
    CheckToolValue(m_cornerRadius > kRounding, Error::InvalidCornerRadius);
    CheckToolValue(m_bladeWidth > kRounding, Error::InvalidBladeWidth);
    CheckToolValue(m_bladeLength > kRounding, Error::InvalidBladeLength);
    CheckToolValue(m_straightBladeLength > kRounding, Error::InvalidBladeLength);
    // Equal lengths pass. With other flank types the straight length may even exceed the blade's,
    // but must still be positive.
    CheckToolValue(m_flankType != kStraightFlank || m_straightBladeLength - kRounding <= m_bladeLength,
        Error::BladeShorterThanStraightPart);
    CheckToolValue(m_bladeUpperWidth > kRounding, Error::InvalidBladeUpperWidth);
}
} // namespace cadcam
