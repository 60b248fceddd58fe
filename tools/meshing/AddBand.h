#pragma once

#include "meshes/qdTriangleAccumulator.h"

namespace cadcam
{
/// Joins two rings of equally many points, each with its first point again at the end. Seen from outside, the way along
/// a ring is a quarter turn counter-clockwise from the way to the next one. Where points of both rings coincide, the
/// band narrows to nothing.
inline void AddBand(qdTriangleAccumulator& triangles, const std::vector<qdTPoint3d<double>>& ring,
    const std::vector<qdTPoint3d<double>>& next)
{
    for (std::size_t i = 0; i + 1 < ring.size(); ++i)
    {
        triangles.AddTriangle(ring[i], next[i], ring[i + 1]);
        triangles.AddTriangle(next[i], next[i + 1], ring[i + 1]);
    }
}
} // namespace cadcam
