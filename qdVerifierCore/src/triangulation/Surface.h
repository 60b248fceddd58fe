#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>
#include <vector>

namespace Verifier::Dual
{
using Vector = cadcam::qdTPoint3d<float>;

/// What a triangle shows. Whoever wants a surface says which of its places are of one kind.
using SurfaceKind = std::uint32_t;

struct Triangle
{
    std::array<std::uint32_t, 3> corners; ///< counter-clockwise, seen from outside
    Vector normal;                        ///< of the surface, also where the triangle has hardly an area
    SurfaceKind kind = 0;

    void Remove() { corners[1] = corners[0]; }
    bool IsRemoved() const { return corners[1] == corners[0]; }
};

struct Surface
{
    std::vector<Vector> vertices;
    std::vector<Triangle> triangles;

    /// Of what was removed, and of vertices without a triangle.
    void TidyUp();
};

/// How far a surface may stray where that saves triangles.
struct SurfaceTolerance
{
    float surface;
    float kinds; ///< for the borders between kinds
};
} // namespace Verifier::Dual
