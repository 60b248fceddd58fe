#pragma once

#include "qdVerifierUtil/src/moves/qdLinearMove.h"

namespace VerifierUtil
{
/// A straight move of the machine while the stock turns about its spindle. Positive angles turn the stock
/// counterclockwise about the axis, from where it is at 0. They are in radians.
class QD_API qdThreadMove : public qdLinearMove
{
public:
    qdThreadMove(const Frame& start, const Frame& end, float startSpindleAngle, float endSpindleAngle)
        : qdLinearMove(start, end), m_startSpindleAngle(startSpindleAngle), m_endSpindleAngle(endSpindleAngle)
    {
    }

    float GetStartSpindleAngle() const { return m_startSpindleAngle; }
    float GetEndSpindleAngle() const { return m_endSpindleAngle; }

    void Accept(const qdMoveVisitor& visitor) const override { visitor.Visit(*this); }

private:
    float m_startSpindleAngle;
    float m_endSpindleAngle;
};
} // namespace VerifierUtil
