#pragma once

#include "qdVerifierUtil/src/moves/qdvCutInterpolator.h"
#include "qdVerifierUtil/src/moves/qdvTurnPath.h"

namespace VerifierUtil
{
/// Through any angle about a normal; height and radius change evenly, and the tool keeps its orientation.
class qdvArcSweepCutInterpolator : public qdvCutInterpolator
{
public:
    /// The angle is in degrees. Throws for a zero normal.
    qdvArcSweepCutInterpolator(const Frame& start, float sweepAngle, const Point& center, const Point& normal,
        float height, float radiusChange);

    /// Throws after the start when that lies on the axis.
    Frame GetFrame(float t) const override;
    float GetLength() const override;

protected:
    float GetSweepAngle() const { return m_sweepAngle; }
    float GetLargestRadius() const;

private:
    Frame m_start;
    qdvTurnPath m_path;
    float m_sweepAngle;
    float m_height;
    float m_radiusChange;
};
} // namespace VerifierUtil
