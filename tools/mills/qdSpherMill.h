/*
 * Describes a ball mill whose corner isn't stored but worked out from the tool diameter on each
 * call, so it follows a changed diameter.
 */
#pragma once

#include "tools/revolved/qdPlainRevolvedTool.h"

namespace cadcam
{
/// A ball mill.
class QD_API qdSpherMill : public qdToolKind<qdSpherMill, qdPlainRevolvedTool>
{
public:
    using qdToolKind::qdToolKind;

    qdSpherMill() : qdToolKind(10, MakeDefaultHolder(6), 40, 25, MakeDefaultArbor({{5, 0}, {6, 10}}), Units::Metric) {}

    double GetCornerRadius() const { return GetToolDiameter() / 2; }
    qdCornerRadiusType GetCornerRadiusType() const { return qdCornerRadiusType::Full; }
};
} // namespace cadcam
