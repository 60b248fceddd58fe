#pragma once

#include "cadio/moves/SideAngle.h"
#include "cadio/moves/qd5axMove.h"

namespace cadcam
{
/// A five-axis move whose tool is also turned about its own axis.
class qd6axMove : public qd5axMove
{
public:
    void AcceptVisitor(qdCNCMoveVisitor& visitor) const override { visitor.Visit(*this); }

    /// Gives the orientation length 1, and keeps the side direction as far as the new orientation allows.
    void SetOrientation(const Point& orientation) override;

    Point GetSide() const; ///< the null vector without an angle

    double angle = kUndefinedSideAngle;
};
} // namespace cadcam
