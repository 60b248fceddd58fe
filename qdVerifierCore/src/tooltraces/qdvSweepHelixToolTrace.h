#pragma once

#include "qdVerifierCore/src/tooltraces/qdvHelixToolTrace.h"
#include "qdVerifierUtil/src/moves/qdvArcSweepCutInterpolator.h"

namespace Verifier
{
/// Through an angle about the axis, any number of turns; the tool keeps its orientation.
class qdvSweepHelixToolTrace final : public qdvHelixToolTrace
{
public:
    qdvSweepHelixToolTrace() = default;

    /// The angle is in degrees. The height is the way along the normal, and the radius change that of the distance from
    /// the axis, both over the whole sweep.
    qdvSweepHelixToolTrace(const Frame& start, const Vector& center, const Vector& normal, float sweepAngle,
        float height, float radiusChange)
        : qdvHelixToolTrace(start, center, normal),
          m_sweepAngle(sweepAngle),
          m_height(height),
          m_radiusChange(radiusChange)
    {
    }

    float GetSweepAngle() const { return m_sweepAngle; }
    float GetHeight() const { return m_height; }
    float GetRadiusChange() const { return m_radiusChange; }

    /// Throws for a zero normal.
    VerifierUtil::qdvArcSweepCutInterpolator MakeInterpolator() const
    {
        return {GetStartPosition(), m_sweepAngle, GetCenter(), GetNormal(), m_height, m_radiusChange};
    }

    Frame GetEndPosition() const override { return GetPositionAt(1); }
    Frame GetPositionAt(float t) const override { return MakeInterpolator().GetFrame(t); }
    void Accept(qdvToolTraceVisitor& visitor) const override { visitor.Visit(*this); }

private:
    float m_sweepAngle = 0;
    float m_height = 0;
    float m_radiusChange = 0;
};
} // namespace Verifier
