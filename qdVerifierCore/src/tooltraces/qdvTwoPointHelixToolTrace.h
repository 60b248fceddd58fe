#pragma once

#include "qdVerifierCore/src/tooltraces/qdvHelixToolTrace.h"
#include "qdVerifierUtil/src/moves/qdvArcCutInterpolator.h"

namespace Verifier
{
/// Counterclockwise about the axis from one frame to the other; less than a full turn.
class qdvTwoPointHelixToolTrace final : public qdvHelixToolTrace
{
public:
    qdvTwoPointHelixToolTrace() = default;
    qdvTwoPointHelixToolTrace(const Frame& start, const Vector& center, const Vector& normal, const Frame& end)
        : qdvHelixToolTrace(start, center, normal), m_end(end)
    {
    }

    /// Throws for a zero normal and for an end on the axis.
    VerifierUtil::qdvArcCutInterpolator MakeInterpolator() const
    {
        return {GetStartPosition(), m_end, GetCenter(), GetNormal()};
    }

    Frame GetEndPosition() const override { return m_end; }
    Frame GetPositionAt(float t) const override { return MakeInterpolator().GetFrame(t); }
    void Accept(qdvToolTraceVisitor& visitor) const override { visitor.Visit(*this); }

private:
    Frame m_end;
};
} // namespace Verifier
