#pragma once

#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"

#include <vector>

namespace Verifier
{
/// The material volume of a grid of nails, kept by blocks of nails so that only changed blocks are measured again. Each
/// nail stands for one grid cell; on height fields those on the border, corners too, stand for half of one.
class qdvVolumeComputation
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    qdvVolumeComputation() : qdvVolumeComputation(Scaling(), Scaling()) {}
    qdvVolumeComputation(const Scaling& x, const Scaling& y);

    /// To be called after nails under the box have changed; its heights don't count.
    void Invalidate(const geom::TAlignedBox3<float>& box);

    /// For a `qdvHeightField2d` or a vector of `qdvNail`.
    template <class Nails>
    float GetVolume(const Nails& nails);

private:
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
