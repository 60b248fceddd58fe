/*
 * Measures the volume of a height field and stores the sum of heights for each block of nails.
 * `Initialize` must come first and marks every block as changed, `Invalidate` marks those under a
 * box, and `GetVolume` measures the marked ones again before it adds up all.
 */
#include "qdVerifierCore/src/workpiece/qdvVolumeComputation.h"

#include "qdVerifierCore/src/workpiece/qdvHeightField2d.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
void qdvVolumeComputation::Initialize(const qdvHeightField2d& field)
{
    const auto& x = field.GetAxisX();
    const auto& y = field.GetAxisY();
    // Rounds up, so the last block may be only partly filled: 25 nails need (25 + 9) / 10 = 3
    // blocks.
    m_countX = (x.count + kNailsPerBlock - 1) / kNailsPerBlock;
    m_countY = (y.count + kNailsPerBlock - 1) / kNailsPerBlock;
    m_startX = x.start;
    m_startY = y.start;
    m_blockWidth = x.spacing * kNailsPerBlock;
    m_blockDepth = y.spacing * kNailsPerBlock;
    m_blocks.assign(static_cast<std::size_t>(m_countX) * m_countY, {});
}

void qdvVolumeComputation::Invalidate(const geom::TAlignedBox3<float>& box)
{
    // Clamped before the conversion, because a float beyond the integer range can't be converted.
    // The results -1 and `count` mean outside, so for a box entirely beside the field the loops
    // below do nothing.
    const auto find = [](float x, float start, float size, std::int32_t count)
    { return static_cast<std::int32_t>(std::clamp(std::floor((x - start) / size), -1.0f, static_cast<float>(count))); };
    const std::int32_t lastA = std::min(find(box.max.x, m_startX, m_blockWidth, m_countX), m_countX - 1);
    const std::int32_t lastB = std::min(find(box.max.y, m_startY, m_blockDepth, m_countY), m_countY - 1);
    for (std::int32_t b = std::max(find(box.min.y, m_startY, m_blockDepth, m_countY), 0); b <= lastB; ++b)
        for (std::int32_t a = std::max(find(box.min.x, m_startX, m_blockWidth, m_countX), 0); a <= lastA; ++a)
            m_blocks[b * m_countX + a].isChanged = true;
}

double qdvVolumeComputation::MeasureBlock(const qdvHeightField2d& field, std::int32_t a, std::int32_t b) const
{
    const std::int32_t countX = field.GetAxisX().count;
    const std::int32_t countY = field.GetAxisY().count;
    double sum = 0;
    for (std::int32_t j = b * kNailsPerBlock; j < std::min((b + 1) * kNailsPerBlock, countY); ++j)
        for (std::int32_t i = a * kNailsPerBlock; i < std::min((a + 1) * kNailsPerBlock, countX); ++i)
        {
            const bool isOnBorder = i == 0 || j == 0 || i == countX - 1 || j == countY - 1;
            // Heights below 0 count as no material.
            const double height = std::max(field.GetHeight(field.GetIndex(i, j)), 0.0f);
            sum += isOnBorder ? height / 2 : height;
        }
    return sum;
}

float qdvVolumeComputation::GetVolume(const qdvHeightField2d& field)
{
    double sum = 0;
    for (std::int32_t b = 0; b < m_countY; ++b)
        for (std::int32_t a = 0; a < m_countX; ++a)
        {
            Block& block = m_blocks[b * m_countX + a];
            if (block.isChanged)
                block = {MeasureBlock(field, a, b), false};
            sum += block.height;
        }
    // The blocks hold sums of heights only. Times the area of one grid cell they become a volume.
    return static_cast<float>(sum * field.GetAxisX().spacing * field.GetAxisY().spacing);
}
} // namespace Verifier
