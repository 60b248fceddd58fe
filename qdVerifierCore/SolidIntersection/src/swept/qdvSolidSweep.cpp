#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include "qdVerifierCore/SolidIntersection/src/GetCutNormal.h"

namespace Verifier::SI
{
/// Ways mostly follow others of their kind, and then keep what they have.
template <class Way>
void qdvSolidSweep::Set(const StraightStep& step, bool hasUpperSide)
{
    if (!std::holds_alternative<Way>(m_way))
        m_way.emplace<Way>(*m_solid);
    std::get<Way>(m_way).Set(step, hasUpperSide);
}

void qdvSolidSweep::SetWay(const StraightStep& step, bool hasUpperSide, bool hasUpperEnd)
{
    // The formulas for ball mills don't hold where the axis passes upright, or nearly.
    const bool leansClearly = std::hypot(step.axis.x, step.axis.y) >= 2 * Length(step.turn);
    const Vector way = step.to - step.from;
    m_parts = step.IsTurning() ? Middle : way != Vector{} ? All : step.startTime == 1 ? End : Start;
    if (!step.IsTurning() && step.turning == Vector{} && step.axis.x == 0 && step.axis.y == 0)
        Set<UprightWay>(step, hasUpperSide);
    else if (Cross(step.bend, way) != Vector{}) // or it only goes along its axis
        Set<RingWay>(step, hasUpperSide);
    else if (m_isBallMill && !hasUpperEnd && leansClearly)
        Set<BallMillWay>(step, hasUpperSide);
    else
        Set<CurvedWay>(step, hasUpperSide);
}

cadcam::qdTPoint3d<float> qdvSolidSweep::FindSurfaceNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    const bool isSurface = !isUpper || GetWay().HasUpperSide();
    return GetCutNormal(isSurface ? GetWay().GetNormal(hit, x, y, isUpper) : Vector{0, 0, 1}, isUpper);
}
} // namespace Verifier::SI
