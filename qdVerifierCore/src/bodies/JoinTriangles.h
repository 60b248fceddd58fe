#pragma once

namespace Verifier::SI
{
struct ClosedSurface;

/// Finds the edges between the triangles of a surface, and all normals. Holes get a cover of triangles that meet in a
/// new point in their middle, which is their last corner.
void JoinTriangles(ClosedSurface& surface);

/// Must be called after points were moved.
void ComputeNormals(ClosedSurface& surface);
} // namespace Verifier::SI
