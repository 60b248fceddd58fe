#include "cadio/moves/qd6axMove.h"

#include "qdverifiermath/Normalize.h"

namespace cadcam
{
auto qd6axMove::GetSide() const -> Point
{
    return angle == kUndefinedSideAngle ? Point{} : SideFromUpAndAngle(GetOrientation(), angle);
}

void qd6axMove::SetOrientation(const Point& orientation)
{
    const Point side = GetSide();
    const Point up = Normalize(orientation);
    qd5axMove::SetOrientation(up);
    if (angle != kUndefinedSideAngle)
        angle = AngleFromUpAndSide(up, Cross(up, Normalize(Cross(side, up))));
}
} // namespace cadcam
