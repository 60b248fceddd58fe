#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"

#include "qdVerifierCore/SolidIntersection/src/GetCutNormal.h"

namespace Verifier::SI
{
/// Successive steps are mostly of the same kind, so the scanner is reused with the memory that it has allocated.
template <class Scanner>
void qdvSolidSweep::Set(const StraightStep& step, bool hasUpperSide)
{
    if (!std::holds_alternative<Scanner>(m_scanner))
        m_scanner.emplace<Scanner>(*m_solid);
    std::get<Scanner>(m_scanner).Set(step, hasUpperSide);
}

void qdvSolidSweep::SetStep(const StraightStep& step, bool hasUpperSide, bool hasUpperEnd)
{
    // The formulas for ball mills don't hold if the axis gets vertical during its turn, or nearly so.
    const auto leansClearly = [&step] { return std::hypot(step.axis.x, step.axis.y) >= 2 * Length(step.turn); };
    const Vector path = step.to - step.from;
    m_parts = step.IsTurning() ? Middle : path != Vector{} ? All : step.startTime == 1 ? End : Start;
    if (!step.IsTurning() && step.turning == Vector{} && step.axis.x == 0 && step.axis.y == 0)
        Set<UprightScanner>(step, hasUpperSide);
    else if (Cross(step.bend, path) != Vector{}) // otherwise the solid only moves along its axis
        Set<RingScanner>(step, hasUpperSide);
    else if (m_isBallMill && !hasUpperEnd && leansClearly())
        Set<BallMillScanner>(step, hasUpperSide);
    else if (VerticalScanner::IsVertical(step))
        Set<VerticalScanner>(step, hasUpperSide);
    else
        Set<ContactScanner>(step, hasUpperSide);
}

cadcam::qdTPoint3d<float> qdvSolidSweep::FindSurfaceNormal(const Hit& hit, double x, double y, bool isUpper) const
{
    const bool isSurface = !isUpper || GetScanner().HasUpperSide();
    return GetCutNormal(isSurface ? GetScanner().GetNormal(hit, x, y, isUpper) : Vector{0, 0, 1}, isUpper);
}
} // namespace Verifier::SI
