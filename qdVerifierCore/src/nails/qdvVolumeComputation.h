#pragma once

#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"

#include <vector>

namespace Verifier
{
/// The material volume of a grid of nails, kept by blocks of nails so that only changed blocks are measured again.
class qdvVolumeComputation
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    qdvVolumeComputation() : qdvVolumeComputation(Scaling(), Scaling()) {}
    qdvVolumeComputation(const Scaling& x, const Scaling& y)
        : m_layout(x, y, {}, kNailsPerBlock), m_blocks(m_layout.GetGroupCount())
    {
    }

    /// To be called after nails under the box have changed; its heights don't count.
    void Invalidate(const geom::TAlignedBox3<float>& box)
    {
        const qdvNailRect blocks = m_layout.FindGroups(m_layout.FindNails(box));
        for (std::int32_t b = blocks.y0; b < blocks.y1; ++b)
            for (std::int32_t a = blocks.x0; a < blocks.x1; ++a)
                m_blocks[m_layout.GetGroupIndex(a, b)].isChanged = true;
    }

    /// `measure` tells what the nail (i, j) stands for, and is always the same.
    template <class Measure>
    double GetVolume(const Measure& measure)
    {
        double sum = 0;
        for (std::int32_t b = 0; b < m_layout.GetGroupCountY(); ++b)
            for (std::int32_t a = 0; a < m_layout.GetGroupCountX(); ++a)
            {
                Block& block = m_blocks[m_layout.GetGroupIndex(a, b)];
                if (block.isChanged)
                {
                    block = {0, false};
                    const qdvNailRect nails = m_layout.GetNailsOfGroup(a, b);
                    for (std::int32_t j = nails.y0; j < nails.y1; ++j)
                        for (std::int32_t i = nails.x0; i < nails.x1; ++i)
                            block.volume += measure(i, j);
                }
                sum += block.volume;
            }
        return sum;
    }

private:
    static constexpr std::int32_t kNailsPerBlock = 10; ///< a side

    struct Block
    {
        double volume = 0;
        bool isChanged = true;
    };

    qdvNailGroupLayout m_layout;
    std::vector<Block> m_blocks;
};
} // namespace Verifier
