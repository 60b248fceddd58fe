#pragma once

#include "qdVerifierCore/src/rendering/PictureEdges.h"

namespace Verifier
{
/// How far from a stroke `DropCrowded` looks for others, in nail distances.
constexpr float kCrowd = 2.25f;

/// Drops strokes that have others like them close by on both sides, as on slopes of steps that are hardly wider than
/// the nails are apart: a line along each step would blacken the slope. The outermost ones stay, and so do those of
/// narrow slots and ribs, however many lie side by side. `others` are the strokes around, and `precision` is the nail
/// distance.
void DropCrowded(PictureEdges::Strokes& strokes, const PictureEdges::Strokes& others, float precision);
} // namespace Verifier
