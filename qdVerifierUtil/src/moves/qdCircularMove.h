#pragma once

#include "qdVerifierUtil/src/moves/qdMove.h"

namespace VerifierUtil
{
/// Counterclockwise about the normal from one frame to the other; less than a full turn.
class QD_API qdCircularMove : public qdMove
{
public:
    qdCircularMove(const Frame& start, const Frame& end, const Point& center, const Point& normal)
        : m_start(start), m_end(end), m_center(center), m_normal(normal)
    {
    }

    const Frame& GetStartFrame() const { return m_start; }
    const Frame& GetEndFrame() const { return m_end; }
    const Point& GetCenter() const { return m_center; }
    const Point& GetNormal() const { return m_normal; }

    void Accept(const qdMoveVisitor& visitor) const override { visitor.Visit(*this); }

private:
    Frame m_start;
    Frame m_end;
    Point m_center;
    Point m_normal;
};
} // namespace VerifierUtil
