#include "qdVerifierCore/src/nails/qdvVolumeComputation.h"

#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/nails/qdvNail.h"

#include <algorithm>

namespace Verifier
{
namespace
{
constexpr std::int32_t kNailsPerBlock = 10; ///< a side
} // namespace

qdvVolumeComputation::qdvVolumeComputation(const Scaling& x, const Scaling& y)
    : m_layout(x, y, {}, kNailsPerBlock),
      m_cellArea(static_cast<double>(x.spacing) * y.spacing),
      m_blocks(m_layout.GetGroupCount())
{
}

void qdvVolumeComputation::Invalidate(const geom::TAlignedBox3<float>& box)
{
    const qdvNailRect blocks = m_layout.FindGroups(m_layout.FindNails(box));
    for (std::int32_t b = blocks.y0; b < blocks.y1; ++b)
        for (std::int32_t a = blocks.x0; a < blocks.x1; ++a)
            m_blocks[m_layout.GetGroupIndex(a, b)].isChanged = true;
}

template <class Measure>
float qdvVolumeComputation::Sum(const Measure& measure)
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
                        block.height += measure(i, j);
            }
            sum += block.height;
        }
    return static_cast<float>(sum * m_cellArea);
}

float qdvVolumeComputation::GetVolume(
    const qdvHeightField2d& field, const NailShares::Lines& x, const NailShares::Lines& y)
{
    return Sum([&](std::int32_t i, std::int32_t j)
        { return std::max<double>(field.GetHeight(field.GetIndex(i, j)), 0) * x[i] * y[j]; });
}

float qdvVolumeComputation::GetVolume(
    const std::vector<qdvNail>& board, const NailShares::Lines& x, const NailShares::Lines& y)
{
    return Sum(
        [&](std::int32_t i, std::int32_t j)
        {
            const qdvNail& nail = board[m_layout.GetNailIndex(i, j)];
            double length = 0;
            for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
                length += nail[entry + 1].height - nail[entry].height;
            return length * x[i] * y[j];
        });
}
} // namespace Verifier
