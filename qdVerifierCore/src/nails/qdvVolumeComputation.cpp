#include "qdVerifierCore/src/nails/qdvVolumeComputation.h"

#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/nails/qdvNail.h"

#include <algorithm>

namespace Verifier
{
namespace
{
constexpr std::int32_t kNailsPerBlock = 10; ///< a side

double Measure(const qdvHeightField2d& field, const qdvNailGroupLayout&, const qdvNailRect& nails)
{
    const std::int32_t lastColumn = field.GetAxisX().count - 1;
    const std::int32_t lastRow = field.GetAxisY().count - 1;
    double sum = 0;
    for (std::int32_t j = nails.y0; j < nails.y1; ++j)
        for (std::int32_t i = nails.x0; i < nails.x1; ++i)
        {
            const bool isOnBorder = i == 0 || j == 0 || i == lastColumn || j == lastRow;
            const double height = std::max(field.GetHeight(field.GetIndex(i, j)), 0.0f);
            sum += isOnBorder ? height / 2 : height;
        }
    return sum;
}

double Measure(const std::vector<qdvNail>& board, const qdvNailGroupLayout& layout, const qdvNailRect& nails)
{
    double sum = 0;
    for (std::int32_t j = nails.y0; j < nails.y1; ++j)
        for (std::int32_t i = nails.x0; i < nails.x1; ++i)
        {
            const qdvNail& nail = board[layout.GetNailIndex(i, j)];
            for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
                sum += nail[entry + 1].height - nail[entry].height;
        }
    return sum;
}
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

template <class Nails>
float qdvVolumeComputation::GetVolume(const Nails& nails)
{
    double sum = 0;
    for (std::int32_t b = 0; b < m_layout.GetGroupCountY(); ++b)
        for (std::int32_t a = 0; a < m_layout.GetGroupCountX(); ++a)
        {
            Block& block = m_blocks[m_layout.GetGroupIndex(a, b)];
            if (block.isChanged)
                block = {Measure(nails, m_layout, m_layout.GetNailsOfGroup(a, b)), false};
            sum += block.height;
        }
    return static_cast<float>(sum * m_cellArea);
}

template float qdvVolumeComputation::GetVolume(const qdvHeightField2d&);
template float qdvVolumeComputation::GetVolume(const std::vector<qdvNail>&);
} // namespace Verifier
