#pragma once

/// For headers that only name them.
namespace cadcam
{
template <class T>
class qdTMesh;
} // namespace cadcam
