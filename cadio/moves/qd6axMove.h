#pragma once

#include "cadio/moves/qd5axMove.h"

namespace cadcam
{
inline constexpr double kUndefinedSideAngle = -1e308;

/// How far the tool is turned about its own axis: the angle of its side direction from x, seen after the tool was
/// tilted upright. Both vectors must have length 1 and be perpendicular; without a side the angle is undefined.
double AngleFromUpAndSide(const qdTPoint3d<double>& up, const qdTPoint3d<double>& side);

/// The side direction of an angle between -pi and pi.
qdTPoint3d<double> SideFromUpAndAngle(const qdTPoint3d<double>& up, double angle);

/// A five-axis move whose tool is also turned about its own axis.
class qd6axMove : public qd5axMove
{
public:
    void AcceptVisitor(qdCNCMoveVisitor& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qdCNCMove> Clone() const override { return misc::MakeAutoPointer<qd6axMove>(*this); }

    /// Gives the orientation length 1, and keeps the side direction as far as the new orientation allows.
    void SetOrientation(const Point& orientation) override;

    Point GetSide() const; ///< the null vector without an angle

    double angle = kUndefinedSideAngle;
};
} // namespace cadcam
