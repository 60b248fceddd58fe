#pragma once

namespace cadcam
{
class qdCNCMove;

/// Whether both moves are of one kind, nearer to each other than the tolerance, and point the same way: the cosine of
/// the angle between them must be greater than the given one. Markers and everything else don't count. Six-axis moves
/// need an angle.
bool MovesExactlyEqual(const qdCNCMove& a, const qdCNCMove& b, double positionTolerance, double directionCosine);
} // namespace cadcam
