#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
enum class Roundness
{
    Faceted, ///< round like a mesh with 24 sides or more
    Rough,   ///< a small share of the nails may differ, and all of them a little
    Exact    ///< up to the usual tolerance of surfaces; only nails across the axis are checked
};

/// Whether the stock is rotationally symmetric about the X, Y or Z axis. Throws for any other axis.
bool IsRotational(
    const qdvWorkpiece& stock, VerifierUtil::TurningRotaryAxis axis, Roundness roundness = Roundness::Rough);
} // namespace Verifier
