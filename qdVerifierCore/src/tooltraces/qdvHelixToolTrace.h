#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"

namespace Verifier
{
/// The tip turns about an axis, given by a point on it and its direction of any length.
class qdvHelixToolTrace : public qdvToolTrace
{
public:
    const Vector& GetCenter() const { return m_center; }
    const Vector& GetNormal() const { return m_normal; }

    Frame GetStartPosition() const override { return m_start; }
    void Accept(qdvToolTraceVisitor& visitor) const override { visitor.Visit(*this); }

protected:
    qdvHelixToolTrace() = default;
    qdvHelixToolTrace(const Frame& start, const Vector& center, const Vector& normal)
        : m_start(start), m_center(center), m_normal(normal)
    {
    }

private:
    Frame m_start;
    Vector m_center;
    Vector m_normal;
};
} // namespace Verifier
