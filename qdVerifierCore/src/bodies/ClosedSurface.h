#pragma once

#include "meshes/Declarations.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>
#include <vector>

namespace Verifier::SI
{
/// The surface of a solid, prepared for sweeping: triangles whose corners run counter-clockwise seen from outside, and
/// the edges between them. It has no holes, so every line enters the solid as often as it leaves it.
struct ClosedSurface
{
    using Vector = cadcam::qdTPoint3d<double>;

    struct Triangle
    {
        std::array<std::uint32_t, 3> corners;
        Vector normal; ///< of length 1, or 0 if the triangle has no area

        /// Indices into the surface's `cornerNormals`. Neighbours on a smooth surface share the normal at a common
        /// corner.
        std::array<std::uint32_t, 3> cornerNormals{};
    };

    /// The left triangle contains the two points in this order, the right one in the opposite order.
    struct Edge
    {
        std::uint32_t from;
        std::uint32_t to;
        std::uint32_t left;
        std::uint32_t right;
    };

    std::vector<Vector> points;
    std::vector<Triangle> triangles;
    std::vector<Edge> edges;
    std::vector<cadcam::qdTPoint3d<float>> cornerNormals; ///< of length 1
    bool hadHoles = false;                                ///< the mesh had holes, which were covered

    cadcam::qd3dBoundingBox<float> box; ///< around all points
    Vector middle;
    double radius = 0; ///< greatest distance of a point from the middle, before the offset
};

inline constexpr double kSoftest = 0.9;

/// Makes a closed surface from any mesh. Parts that are inside out are turned over, unless they are cavities, and holes
/// are covered. `offset` moves all faces outwards, or inwards if it is negative; something of the solid always remains.
/// Neighbouring triangles count as a smooth surface if the cosine between their normals is above `softest`. With 1,
/// corners get no normals.
ClosedSurface MakeClosedSurface(const cadcam::qdTMesh<float>& mesh, double offset, double softest = kSoftest);

/// Removes the part of the solid below a height.
void CutBottom(ClosedSurface& surface, double height, double softest = kSoftest);
} // namespace Verifier::SI
