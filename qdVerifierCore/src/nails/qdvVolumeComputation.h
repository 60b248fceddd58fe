#pragma once

#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"

#include <utility>
#include <vector>

namespace Verifier
{
/// The volume of the material on a grid of nails. It is stored for each block of nails and each row of blocks, so that
/// only changed blocks are measured again.
class qdvVolumeComputation
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    qdvVolumeComputation() : qdvVolumeComputation(Scaling(), Scaling()) {}
    qdvVolumeComputation(const Scaling& x, const Scaling& y)
        : m_layout(x, y, kNailsPerBlock), m_blocks(m_layout.GetGroupCount()), m_rows(m_layout.GetGroupCountY())
    {
    }

    /// Must be called after nails that pass through the box have changed. The heights of the box don't matter.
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

    /// `measure` returns the volume on a rectangle of nails. It must be the same function in each call.
    template <class Measure>
    double GetVolume(const Measure& measure)
    {
        double volume = 0;
        for (std::int32_t b = 0; b < m_layout.GetGroupCountY(); ++b)
            volume += m_rows[b].Get([&] { return GetRowVolume(b, measure); });
        return volume;
    }

private:
    static constexpr std::int32_t kNailsPerBlock = 5; ///< along each side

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
    std::vector<Volume> m_rows; ///< volumes of the rows of blocks
};
} // namespace Verifier
