#pragma once

#include "qdVerifierCore/src/nails/NailShares.h"
#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"

#include <vector>

namespace Verifier
{
class qdvHeightField2d;
class qdvNail;

/// The material volume of a grid of nails, kept by blocks of nails so that only changed blocks are measured again.
class qdvVolumeComputation
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    qdvVolumeComputation() : qdvVolumeComputation(Scaling(), Scaling()) {}
    qdvVolumeComputation(const Scaling& x, const Scaling& y);

    /// To be called after nails under the box have changed; its heights don't count.
    void Invalidate(const geom::TAlignedBox3<float>& box);

    // The shares are those of the lines of both axes, always the same.
    float GetVolume(const qdvHeightField2d& field, const NailShares::Lines& x, const NailShares::Lines& y);
    float GetVolume(const std::vector<qdvNail>& board, const NailShares::Lines& x, const NailShares::Lines& y);

private:
    /// `measure` tells the material on a nail of the grid, times its share.
    template <class Measure>
    float Sum(const Measure& measure);

    struct Block
    {
        double height = 0; ///< of all its nails together
        bool isChanged = true;
    };

    qdvNailGroupLayout m_layout;
    double m_cellArea;
    std::vector<Block> m_blocks;
};
} // namespace Verifier
