#pragma once

#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"

#include <utility>
#include <vector>

namespace Verifier
{
/// The material volume of a grid of nails, kept by blocks of nails and by rows of blocks: only what has changed is
/// measured again, and a question costs little on large grids, too.
class qdvVolumeComputation
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    qdvVolumeComputation() : qdvVolumeComputation(Scaling(), Scaling()) {}
    qdvVolumeComputation(const Scaling& x, const Scaling& y)
        : m_layout(x, y, {}, kNailsPerBlock), m_blocks(m_layout.GetGroupCount()), m_rows(m_layout.GetGroupCountY())
    {
    }

    /// To be called after nails under the box have changed; its heights don't count.
    void Invalidate(const geom::TAlignedBox3<float>& box)
    {
        const qdvNailRect blocks = m_layout.FindGroups(m_layout.FindNails(box));
        for (std::int32_t b = blocks.y0; b < blocks.y1; ++b)
        {
            m_rows[b].isChanged = true;
            for (std::int32_t a = blocks.x0; a < blocks.x1; ++a)
                m_blocks[m_layout.GetGroupIndex(a, b)].isChanged = true;
        }
    }

    /// `measure` tells what the nails of a rectangle stand for together, and is always the same.
    template <class Measure>
    double GetVolume(const Measure& measure)
    {
        double volume = 0;
        for (std::int32_t b = 0; b < m_layout.GetGroupCountY(); ++b)
            volume += m_rows[b].Get([&] { return GetRowVolume(b, measure); });
        return volume;
    }

private:
    static constexpr std::int32_t kNailsPerBlock = 5; ///< a side

    struct Volume
    {
        double last = 0;
        bool isChanged = true;

        template <class Measure>
        double Get(const Measure& measure)
        {
            if (std::exchange(isChanged, false))
                last = measure();
            return last;
        }
    };

    template <class Measure>
    double GetRowVolume(std::int32_t b, const Measure& measure)
    {
        double volume = 0;
        for (std::int32_t a = 0; a < m_layout.GetGroupCountX(); ++a)
            volume +=
                m_blocks[m_layout.GetGroupIndex(a, b)].Get([&] { return measure(m_layout.GetNailsOfGroup(a, b)); });
        return volume;
    }

    qdvNailGroupLayout m_layout;
    std::vector<Volume> m_blocks;
    std::vector<Volume> m_rows; ///< of blocks
};
} // namespace Verifier
