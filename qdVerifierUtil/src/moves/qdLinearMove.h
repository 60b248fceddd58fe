#pragma once

#include "qdVerifierUtil/src/moves/qdMove.h"

namespace VerifierUtil
{
/// The tool tip goes straight from one frame to the other while the tool turns.
class QD_API qdLinearMove : public qdMove
{
public:
    qdLinearMove(const Frame& start, const Frame& end) : m_start(start), m_end(end) {}

    const Frame& GetStartFrame() const { return m_start; }
    const Frame& GetEndFrame() const { return m_end; }

    void Accept(const qdMoveVisitor& visitor) const override { visitor.Visit(*this); }

private:
    Frame m_start;
    Frame m_end;
};
} // namespace VerifierUtil
