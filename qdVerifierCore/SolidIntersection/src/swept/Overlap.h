#pragma once

namespace Verifier::SI
{
/// Rounding must not leave a nail between two pieces of a surface, two parts of a solid or two ways, so each reaches
/// that much too far. That is more than places are off by, and much less than nails stand beside their lines, in
/// millimetres and in inches: so a little overlap never takes what just touches at round numbers.
constexpr double kOverlap = 1e-5;
} // namespace Verifier::SI
