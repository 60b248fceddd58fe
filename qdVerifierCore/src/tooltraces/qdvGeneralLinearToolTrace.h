#pragma once

#include "qdVerifierCore/src/tooltraces/NailDirectionTags.h"
#include "qdVerifierCore/src/tooltraces/qdvLinearToolTrace.h"

namespace Verifier
{
/// A straight move between two full frames, for any tool.
class qdvGeneralLinearToolTrace final : public qdvLinearToolTrace
{
public:
    qdvGeneralLinearToolTrace() = default;
    qdvGeneralLinearToolTrace(const Frame& start, const Frame& end) : m_start(start), m_end(end) {}

    /// A copy that is shifted along Z.
    qdvGeneralLinearToolTrace(const qdvGeneralLinearToolTrace& trace, float offset);

    /// The same move in the coordinates (y, z, x) of the nails along X, or (z, x, y) of those along Y.
    qdvGeneralLinearToolTrace(const qdvGeneralLinearToolTrace& trace, X);
    qdvGeneralLinearToolTrace(const qdvGeneralLinearToolTrace& trace, Y);

    Frame GetStartPosition() const override { return m_start; }
    Frame GetEndPosition() const override { return m_end; }
    void Accept(qdvToolTraceVisitor& visitor) const override { visitor.Visit(*this); }

private:
    Frame m_start;
    Frame m_end;
};
} // namespace Verifier
