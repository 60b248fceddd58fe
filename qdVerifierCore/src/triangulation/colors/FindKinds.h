#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier
{
class qdvWorkpiece;
}

namespace Verifier::Dual
{
/// Gives each triangle the kind that the stock has at its middle.
void FindKinds(Surface& surface, const qdvWorkpiece& stock, const KindFinder& findKind);
} // namespace Verifier::Dual
