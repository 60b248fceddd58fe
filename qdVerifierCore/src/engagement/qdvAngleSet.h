#pragma once

#include "qdverifiermath/Interval.h"

#include <numbers>
#include <utility>
#include <vector>

namespace Verifier
{
/// Angles around an axis, in radians from 0 to a full turn.
class qdvAngleSet
{
public:
    using Ranges = std::vector<std::pair<float, float>>; ///< from and to

    static constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;

    void Add(float middle, float width);
    void Clear() { m_free = {{0, kFullTurn}}; }

    /// In their order. What goes on across angle 0 comes as two ranges.
    Ranges GetRanges() const;

    /// How much of the full turn the set covers, from 0 to 1.
    float GetShare() const;

private:
    std::vector<Interval> m_free{{0, kFullTurn}}; ///< what is not in the set
};
} // namespace Verifier
