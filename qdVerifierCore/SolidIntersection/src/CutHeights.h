#pragma once

#include <algorithm>
#include <cstddef>
#include <unordered_map>
#include <utility>

namespace Verifier::SI
{
/// What the cutting parts of a tool take from the nails of a height field on one way. The field loses all above it,
/// too; in truth that is still there, in the way of the parts that follow.
class CutHeights
{
public:
    void Extend(std::size_t nail, float low, float high)
    {
        const auto [cut, isNew] = m_cuts.try_emplace(nail, low, high);
        cut->second = {std::min(cut->second.first, low), std::max(cut->second.second, high)};
    }

    /// Whether the way cuts all of a nail between two heights.
    bool Contain(std::size_t nail, float low, float high) const
    {
        const auto cut = m_cuts.find(nail);
        return cut != m_cuts.end() && cut->second.first <= low && cut->second.second >= high;
    }

private:
    std::unordered_map<std::size_t, std::pair<float, float>> m_cuts;
};
} // namespace Verifier::SI
