#pragma once

/// For headers that only name it.
namespace cadcam
{
template <class T>
class qdTFractedMesh;
} // namespace cadcam
