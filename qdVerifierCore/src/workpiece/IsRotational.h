#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
enum class Roundness
{
    Faceted, ///< as a mesh with 24 sides or more
    Rough,   ///< a small share of the nails may be off, and all of them a little
    Exact    ///< but for what surfaces stray anyway; only nails across the axis tell
};

/// Whether the stock looks the same however it turns about an axis through the origin. Throws for any other axis.
bool IsRotational(
    const qdvWorkpiece& stock, VerifierUtil::TurningRotaryAxis axis, Roundness roundness = Roundness::Rough);
} // namespace Verifier
