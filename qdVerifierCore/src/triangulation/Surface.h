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

/// A number for what a triangle shows, mostly its colour. Each triangle shows one kind. Borders between kinds stay
/// where they are when triangles are saved.
using SurfaceKind = std::uint32_t;
constexpr SurfaceKind kHidden = 0; ///< triangles of this kind are left out of the finished surface
constexpr SurfaceKind kAnyKind = 1;

/// Tells the kind of a place by what is known of the surface there. The caller who wants a surface provides it, and so
/// decides by which property the surface is divided. The normal in `data` is in the frame of the stock. Several threads
/// may call it.
using KindFinder = std::function<SurfaceKind(const qdvVertexData& data, const Vector& place)>;

struct Crossing;

/// Corrects the place and the normal of a crossing by the cut that has left it: `end` moves to where that cut runs past
/// `place`. The way there begins `depth` inside the material. Several threads may call it.
using SweepFinder = std::function<void(Crossing& end, const Vector& place, float depth)>;

struct Triangle
{
    std::array<std::uint32_t, 3> corners; ///< counter-clockwise, seen from outside
    Vector normal;                        ///< normal of the surface, also where the triangle has hardly an area
    SurfaceKind kind = kAnyKind;

    void Remove() { corners[1] = corners[0]; }
    bool IsRemoved() const { return corners[1] == corners[0]; }

    friend bool operator==(const Triangle&, const Triangle&) = default;
};

/// What nails know of a vertex in the surface of a height field.
struct KnownVertex
{
    Vector normal;
    bool isOnEdge; ///< between two such vertices, triangles may meet sharply or in two kinds
    bool goesOn;   ///< whether the surface goes on beyond what may be an edge, and no wall begins

    friend bool operator==(const KnownVertex&, const KnownVertex&) = default;
};

constexpr std::uint32_t kUnused = 0xFFFFFFFF;

/// Drops removed triangles, and vertices that no triangle has. Vertices from `firstKept` on stay anyway. Returns the
/// new number of each vertex, or `kUnused`.
std::vector<std::uint32_t> TidyUp(
    std::vector<Vector>& vertices, std::vector<Triangle>& triangles, std::size_t firstKept);

struct Surface
{
    std::vector<Vector> vertices;
    std::vector<Triangle> triangles;
    std::vector<KnownVertex> known{}; ///< for each vertex, if nails know more of it than triangles do
    std::uint64_t division = 0;       ///< a number for how it is divided into triangles, see `qdvSurfacePieces`

    /// Drops removed triangles and unused vertices. Returns the new number of each vertex.
    std::vector<std::uint32_t> TidyUp() { return Dual::TidyUp(vertices, triangles, vertices.size()); }

    void DropHidden();

    /// Tells for each vertex of a height field whether its triangles look where `known` does, as in planes. Elsewhere
    /// the surface turns, and light changes from vertex to vertex. In upright walls, nails know it better.
    std::vector<char> FindEvenVertices() const;

    Vector GetMiddle(const Triangle& triangle) const
    {
        const auto& [a, b, c] = triangle.corners;
        return (vertices[a] + vertices[b] + vertices[c]) / 3;
    }

    friend bool operator==(const Surface&, const Surface&) = default;
};

/// The surface of a mesh, all of one kind.
Surface ToSurface(const cadcam::qdTMesh<float>& mesh);

/// How far a surface may stray where that saves triangles.
struct SurfaceTolerance
{
    float surface;
    float kinds;                        ///< for the borders between kinds
    bool keepsApart = false;            ///< whether sides of thin parts must not touch, which takes more triangles
    bool hasSharpNails = false;         ///< whether nails are corrected for a picture, see `SharpNails`
    const ToolWays* toolWays = nullptr; ///< the moves, which tell what lies between the nails
    SweepFinder findSweep{};            ///< if vertices shall lie exactly on the surfaces that tools have left
};
} // namespace Verifier::Dual
