#pragma once

#include "qdverifiermath/qdvReal.h"

namespace cadcam
{
/// What rounding may leave of lengths, angles and cosines of tools and outlines that should be 0.
constexpr double kRounding = Verifier::Math::Epsilon<double>();

/// Error of coordinates that were stored in single precision, as a share of them.
constexpr double kStoredError = 1e-6;
} // namespace cadcam
