#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

#include <algorithm>

namespace Verifier
{
/// Where nails have changed: in a box, except for a cylinder about one of the axes. Turning goes all around a stock,
/// but leaves its core as it was.
struct ChangedSpace
{
    geom::TAlignedBox3<float> box;
    int coreAxis = 2;     ///< X (0), Y (1) or Z (2)
    float coreRadius = 0; ///< the core is as long as the box

    void Extend(const ChangedSpace& other)
    {
        if (!other.box.IsValid())
            return;
        const bool isFirst = !box.IsValid();
        box.Extend(other.box);
        coreRadius = isFirst                      ? other.coreRadius
                     : coreAxis == other.coreAxis ? std::min(coreRadius, other.coreRadius)
                                                  : 0;
        coreAxis = other.coreAxis;
    }

    friend bool operator==(const ChangedSpace&, const ChangedSpace&) = default;
};
} // namespace Verifier
