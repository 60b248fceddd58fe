#pragma once

#include <algorithm>
#include <cstdint>
#include <unordered_map>

namespace Verifier::SI
{
/// How high the cutting parts of a tool reach over the nails of a height field on one way. A cut takes all above it
/// from the field; in truth what was higher than that is still there, in the way of the parts that follow.
class CutTops
{
public:
    void Extend(std::size_t nail, float height)
    {
        const auto [top, isNew] = m_tops.try_emplace(nail, height);
        top->second = std::max(top->second, height);
    }

    /// Whether the way cuts all of a nail that reaches so high.
    bool AreAbove(std::size_t nail, float height) const
    {
        const auto top = m_tops.find(nail);
        return top != m_tops.end() && top->second >= height;
    }

private:
    std::unordered_map<std::size_t, float> m_tops;
};
} // namespace Verifier::SI
