#pragma once

#include "meshes/Declarations.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

namespace Verifier
{
class ToolWays;
struct qdvVertexData;
} // namespace Verifier

namespace Verifier::Dual
{
using Vector = cadcam::qdTPoint3d<float>;

/// What a triangle shows. Triangles lie within one kind, and its borders stay where they are when triangles are saved.
using SurfaceKind = std::uint32_t;
constexpr SurfaceKind kHidden = 0; ///< isn't part of the surface in the end
constexpr SurfaceKind kAnyKind = 1;

/// Whoever wants a surface says which places are of one kind, by what is known of them. The normal among the data is in
/// the frame of the stock. Several threads may ask.
using KindFinder = std::function<SurfaceKind(const qdvVertexData& data, const Vector& place)>;

struct Crossing;

/// Puts what is known of the surface at a nail where the cut that the nail has met runs past a place, seen from so far
/// inside the material. Several threads may ask.
using SweepFinder = std::function<void(Crossing& end, const Vector& place, float depth)>;

struct Triangle
{
    std::array<std::uint32_t, 3> corners; ///< counter-clockwise, seen from outside
    Vector normal;                        ///< of the surface, also where the triangle has hardly an area
    SurfaceKind kind = kAnyKind;

    void Remove() { corners[1] = corners[0]; }
    bool IsRemoved() const { return corners[1] == corners[0]; }

    friend bool operator==(const Triangle&, const Triangle&) = default;
};

struct KnownVertex
{
    Vector normal;
    bool isOnEdge; ///< between two of those, triangles may meet sharply or in two kinds
    bool goesOn;   ///< whether the surface does, beyond what may be an edge, and no wall begins

    friend bool operator==(const KnownVertex&, const KnownVertex&) = default;
};

constexpr std::uint32_t kUnused = 0xFFFFFFFF;

/// Forgets removed triangles, and vertices without one that come before those to be kept. Returns the new numbers of
/// all vertices, or `kUnused`.
std::vector<std::uint32_t> TidyUp(
    std::vector<Vector>& vertices, std::vector<Triangle>& triangles, std::size_t firstKept);

struct Surface
{
    std::vector<Vector> vertices;
    std::vector<Triangle> triangles;
    std::vector<KnownVertex> known{}; ///< the vertices, when nails know more of them than triangles do
    std::uint64_t division = 0;       ///< into triangles: see `qdvSurfacePieces`

    /// The new numbers of all vertices.
    std::vector<std::uint32_t> TidyUp() { return Dual::TidyUp(vertices, triangles, vertices.size()); }

    void DropHidden();

    friend bool operator==(const Surface&, const Surface&) = default;
};

/// Of one kind.
Surface ToSurface(const cadcam::qdTMesh<float>& mesh);

/// How far a surface may stray where that saves triangles.
struct SurfaceTolerance
{
    float surface;
    float kinds;                        ///< for the borders between kinds
    bool keepsApart = false;            ///< the sides of thin parts, which takes more triangles
    bool isSharp = false;               ///< see `SharpNails`
    const ToolWays* toolWays = nullptr; ///< tell more of stocks
    SweepFinder findSweep{};            ///< if vertices shall lie on what tools have swept
};
} // namespace Verifier::Dual
