#pragma once

#include "qdVerifierCore/src/nails/qdvNailCallbackCaller.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
class RemovedVolume;

/// Parameters of a cut that all operations on nails get.
struct qdvNailSetParameters
{
    /// Material no thicker than this beside a cut is removed, too; gaps no wider than this beside added material are
    /// closed.
    float tolerance;
    float keepDistance; ///< a surface that moves by less, with nearly the same normal, still belongs to its old move
    float keepCosine;   ///< normals whose angle has a greater cosine count as the same
    qdvNailCallbackCaller caller;
    RemovedVolume* removed = nullptr;            ///< gets the removed volume; null if nobody wants it
    geom::TAlignedBox3<float>* cutBox = nullptr; ///< is extended around all cuts; x and y are column and row numbers
    float deviation = 0;                         ///< how far the new surfaces may be from the true ones
};
} // namespace Verifier
