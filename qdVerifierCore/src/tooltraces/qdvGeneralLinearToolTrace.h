#pragma once

#include "qdVerifierCore/src/tooltraces/qdvLinearToolTrace.h"

namespace Verifier
{
/// A straight move between two full frames, for any tool.
class qdvGeneralLinearToolTrace final : public qdvLinearToolTrace
{
public:
    qdvGeneralLinearToolTrace() = default;
    qdvGeneralLinearToolTrace(const Frame& start, const Frame& end) : m_start(start), m_end(end) {}

    Frame GetStartPosition() const override { return m_start; }
    Frame GetEndPosition() const override { return m_end; }

    /// The same way for a tool of revolution, which needn't turn about itself.
    qdvGeneralLinearToolTrace WithoutRoll() const
    {
        if (m_end.rotation == m_start.rotation)
            return *this;
        const auto turn = MATH::Quaternion<float>::FromVectorToVector(m_start.GetAxis(), m_end.GetAxis());
        return {m_start, {m_end.position, MATH::Quaternion<float>::MultiplyNormalized(turn, m_start.rotation)}};
    }

    void Accept(qdvToolTraceVisitor& visitor) const override { visitor.Visit(*this); }

private:
    Frame m_start;
    Frame m_end;
};
} // namespace Verifier
