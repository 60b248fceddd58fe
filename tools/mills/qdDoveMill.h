#pragma once

#include "tools/revolved/qdTaperedTool.h"

namespace cadcam
{
/// A dovetail mill: its flanks lean inwards from the tool diameter at the tip.
class QD_API qdDoveMill : public qdToolKind<qdDoveMill, qdTaperedTool>
{
public:
    qdDoveMill();

    /// The shaft is as wide as the top of the flutes.
    qdDoveMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType, Units units);
    qdDoveMill(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, double taperAngle, qdCornerRadiusType cornerRadiusType, const Shoulder& shoulder,
        Units units);

    bool HasDistinctShoulder() const override;
};
} // namespace cadcam
