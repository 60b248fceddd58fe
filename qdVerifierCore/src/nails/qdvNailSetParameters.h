#pragma once

#include "qdVerifierCore/src/nails/qdvNailCallbackCaller.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
class RemovedVolume;

/// What a cut hands to every operation on a nail.
struct qdvNailSetParameters
{
    float tolerance;    ///< a cut that ends this near to a point takes the point with it; touching material merges
    float keepDistance; ///< a cut that takes a thinner film, and keeps about the normal, leaves the old move
    float keepCosine;   ///< of the angle between the normals that count as the same
    qdvNailCallbackCaller caller;
    RemovedVolume* removed = nullptr;            ///< counts what cuts take, if somebody wants to know
    geom::TAlignedBox3<float>* cutBox = nullptr; ///< extended around what cuts take, by the numbers of the nails
    float deviation = 0;                         ///< how far surfaces that cuts leave may be from the true ones
};
} // namespace Verifier
