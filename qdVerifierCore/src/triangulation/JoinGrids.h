#pragma once

#include "qdVerifierCore/src/triangulation/FineParts.h"
#include "qdVerifierCore/src/triangulation/StockSurface.h"

namespace Verifier::Dual
{
/// The surface of a stock, of which each fine part shows what lies in its blocks. Each grid strays by the same share of
/// its nail distance. At least what lies in a part of space is closed.
Surface JoinGrids(qdvExtFieldWorkpiece& whole, const FineParts& parts, const geom::TAlignedBox3<float>& space,
    const StockSurface::Wish& wish);
} // namespace Verifier::Dual
