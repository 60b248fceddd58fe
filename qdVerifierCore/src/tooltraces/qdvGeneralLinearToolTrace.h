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
    void Accept(qdvToolTraceVisitor& visitor) const override { visitor.Visit(*this); }

private:
    Frame m_start;
    Frame m_end;
};
} // namespace Verifier
