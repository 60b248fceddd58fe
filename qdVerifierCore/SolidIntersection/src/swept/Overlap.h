#pragma once

/// How near is "the same" for what goes its way. What just touches at round numbers is settled by the nails, which
/// stand a thousandth of their distance beside the lines of their grid. All here is about rounding alone, and much
/// less.
namespace Verifier::SI
{
/// Rounding must not leave a nail between two pieces of a surface, two parts of a solid or two ways, so each reaches
/// that much too far: in distances of the nails, and so in millimetres as in inches. Places are off by less.
constexpr double kOverlap = 1e-4;

/// Searches may find more nails than they need: those are then measured.
constexpr double kSearchMargin = 1e-5;

/// As a share of its length: instead of 0, where a way or an axis stands on the grid. So places at infinity stay
/// numbers, and on their side.
constexpr double kUpright = 1e-9;

/// The cosine between directions that meet nowhere near: formulas would divide by it.
constexpr double kParallel = 1e-12;
} // namespace Verifier::SI
