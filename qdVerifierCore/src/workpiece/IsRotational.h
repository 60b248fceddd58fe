#pragma once

#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// Whether the stock looks the same however it turns about an axis through the origin. Only nails across the axis tell;
/// a small share of them may be off. Throws for any other axis.
bool IsRotational(const qdvExtFieldWorkpiece& stock, VerifierUtil::TurningRotaryAxis axis);
} // namespace Verifier
