#pragma once

#include "qdVerifierUtil/src/moves/qdvCutInterpolator.h"
#include "qdVerifierUtil/src/moves/qdvTurnPath.h"

#include <algorithm>

namespace VerifierUtil
{
/// Counterclockwise about a normal from one frame to the other, less than a full turn; height and radius change evenly.
class qdvArcCutInterpolator : public qdvCutInterpolator
{
public:
    /// Throws for a zero normal and for an end on the axis.
    qdvArcCutInterpolator(const Frame& start, const Frame& end, const Point& center, const Point& normal);

    Frame GetFrame(float t) const override;
    float GetLength() const override;

    virtual float GetSweepAngle() const; ///< in degrees

protected:
    float GetSweep() const { return m_sweep; } ///< in radians
    float GetLargestRadius() const { return std::max(m_path.GetStartRadius(), m_endRadius); }

private:
    Frame m_start;
    Frame m_end;
    qdvTurnPath m_path;
    float m_endRadius;
    float m_endHeight;
    float m_sweep;
};
} // namespace VerifierUtil
