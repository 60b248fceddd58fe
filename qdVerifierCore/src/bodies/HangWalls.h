#pragma once

namespace cadcam
{
template <class T>
class qdTMesh;
}

namespace Verifier
{
/// Closes the sides of an open mesh: from every edge at which it ends, a wall hangs down to the floor. Gaps between
/// patches, up to the width of a seam, are bridged instead.
void HangWalls(cadcam::qdTMesh<float>& mesh, float floor, float seamWidth = 0);
} // namespace Verifier
