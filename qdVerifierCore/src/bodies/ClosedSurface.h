#pragma once

#include "meshes/Declarations.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>
#include <vector>

namespace Verifier::SI
{
/// What bounds a solid, ready to be swept: triangles that run counter-clockwise seen from outside, and between any two
/// of them an edge. Nothing is open, so every line enters the solid as often as it leaves it.
struct ClosedSurface
{
    using Vector = cadcam::qdTPoint3d<double>;

    struct Triangle
    {
        std::array<std::uint32_t, 3> corners;
        Vector normal; ///< of length 1, or 0 without an area

        /// Where the surface bends softly, those of neighbours come together at a corner.
        std::array<std::uint32_t, 3> cornerNormals{};
    };

    /// The triangle on the left has the points in this order, the one on the right in the other.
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
    bool hadHoles = false;                                ///< before they were covered

    cadcam::qd3dBoundingBox<float> box; ///< around all points
    Vector middle;
    double radius = 0; ///< about the middle, of what was there before it grew
};

inline constexpr double kSoftest = 0.9;

/// Makes the most of any mesh. Parts that are inside out are turned over, unless they bound a cavity, and holes get a
/// cover. The offset moves all faces outwards, or inwards when it is negative; something of the solid always stays.
/// Neighbours stand for a round surface when the cosine between their normals is above `softest`.
/// With 1 no corner gets a normal.
ClosedSurface MakeClosedSurface(const cadcam::qdTMesh<float>& mesh, double offset, double softest = kSoftest);

/// Leaves what of the solid lies above a height.
void CutBottom(ClosedSurface& surface, double height, double softest = kSoftest);
} // namespace Verifier::SI
