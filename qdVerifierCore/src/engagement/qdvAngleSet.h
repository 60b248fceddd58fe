#pragma once

#include "geometry2d/fitting/qdIntervalSet.h"

#include <numbers>
#include <vector>

namespace Verifier
{
/// Angles around an axis, in radians from 0 to a full turn.
class qdvAngleSet
{
public:
    static constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;

    void Add(float middle, float width, float weight = 1);
    void Clear() { m_angles.Clear(), m_missing = 0; }

    /// In their order. What goes on across angle 0 comes as two ranges.
    const std::vector<cadcam::qdIntervalSet::Interval>& GetRanges() const { return m_angles.GetIntervals(); }

    /// How much of the full turn the set covers, from 0 to 1, with the weights of its angles.
    float GetShare() const;

private:
    cadcam::qdIntervalSet m_angles;
    float m_missing = 0; ///< what the weights take away
};
} // namespace Verifier
