#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

#include <cstdint>
#include <vector>

namespace Verifier
{
class qdvHeightField2d;

/// The material volume of a height field, kept by blocks of nails so that only changed blocks are measured again. Each
/// nail stands for its grid cell, of which one on the border has half.
class qdvVolumeComputation
{
public:
    void Initialize(const qdvHeightField2d& field);
    void Invalidate(const geom::TAlignedBox3<float>& box);
    float GetVolume(const qdvHeightField2d& field);

private:
    static constexpr std::int32_t kNailsPerBlock = 10; ///< a side

    struct Block
    {
        double height = 0; ///< of all its nails together
        bool isChanged = true;
    };

    double MeasureBlock(const qdvHeightField2d& field, std::int32_t a, std::int32_t b) const;

    std::int32_t m_countX = 0;
    std::int32_t m_countY = 0;
    float m_startX = 0;
    float m_startY = 0;
    float m_blockWidth = 1;
    float m_blockDepth = 1;
    std::vector<Block> m_blocks;
};
} // namespace Verifier
