#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

#include <algorithm>
#include <cstddef>
#include <vector>

namespace Verifier
{
/// Boxes in their order, in larger ones around each `kInBox` of them, and so on. So it is fast to find those near a
/// place, if boxes that follow each other lie side by side.
class OrderedBoxes
{
public:
    using Box = geom::TAlignedBox3<float>;
    using Level = std::vector<Box>;

    static constexpr std::size_t kInBox = 8;

    std::size_t GetCount() const { return m_levels.front().size(); }

    /// The boxes themselves come first, then those around them, and at last the one around all.
    const std::vector<Level>& GetLevels() const { return m_levels; }

    void Add(const Box& box);
    void ExtendLast(const Box& box);

    /// Drops all boxes but the first `count` ones.
    void Truncate(std::size_t count);

    /// Calls `use(i)` for each box that reaches a space, in their order.
    template <class Use>
    void ForEach(const Box& space, const Use& use) const
    {
        const auto open = [&](const auto& openNext, std::size_t level, std::size_t first) -> void
        {
            const Level& boxes = m_levels[level];
            const std::size_t end = std::min(first + kInBox, boxes.size());
            for (std::size_t i = first; i < end; ++i)
                if (!boxes[i].Overlaps(space))
                    continue;
                else if (level == 0)
                    use(i);
                else
                    openNext(openNext, level - 1, i * kInBox);
        };
        open(open, m_levels.size() - 1, 0);
    }

private:
    std::vector<Level> m_levels = std::vector<Level>(1);
};
} // namespace Verifier
