#pragma once

#include "meshes/Declarations.h"

#include <cstdint>
#include <vector>

namespace cadcam
{
/// A side that a triangle shares with no other one. The points are indices.
struct BorderSide
{
    std::uint32_t from; ///< in the order in which the triangle has them
    std::uint32_t to;
    std::uint32_t opposite; ///< the third corner
    std::uint32_t triangle;
};

/// Where a mesh ends. Points in one place count as one, and a triangle that is there twice as well.
template <class T>
std::vector<BorderSide> FindBorder(const qdTMesh<T>& mesh);

/// Whether an even number of triangles meets at each edge, so that any line enters the mesh as often as it leaves it.
/// Points in one place count as one.
bool IsClosed(const qdTMesh<float>& mesh);
} // namespace cadcam
