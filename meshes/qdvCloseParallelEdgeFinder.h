#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <span>
#include <vector>

namespace VerifierUtil
{
template <class T>
struct qdvEdge
{
    cadcam::qdTPoint3d<T> start;
    cadcam::qdTPoint3d<T> end;
};

/// Whether two edges have nearly the same direction, or the opposite one, and run side by side for at least a twentieth
/// of the longer one's length, no farther apart than a hundredth of it. An edge without length throws.
template <class T>
bool AreCloseParallel(const qdvEdge<T>& first, const qdvEdge<T>& second);

/// A flag for every edge: whether it is close and parallel to another one. An edge without length throws when another
/// one is near.
template <class T>
std::vector<bool> FindCloseParallelEdges(std::span<const qdvEdge<T>> edges);
} // namespace VerifierUtil
