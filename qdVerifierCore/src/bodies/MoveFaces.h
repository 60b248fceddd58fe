#pragma once

namespace Verifier::SI
{
struct ClosedSurface;

/// Moves all faces outwards by the offset, or inwards when it is negative. Around edges and corners that stick out the
/// surface grows round, and nowhere less than by the offset.
void MoveFaces(ClosedSurface& surface, double offset);
} // namespace Verifier::SI
