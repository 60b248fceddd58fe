#include "qdVerifierCore/src/workpiece/IsBoxMesh.h"

#include "meshes/qdTMesh.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/log/LogLine.h"

namespace Verifier
{
namespace
{
using Box = geom::TAlignedBox3<float>;
using Point = cadcam::qdTPoint3d<float>;

constexpr std::uint32_t kAllSides = 7; // x, y and z
constexpr std::uint32_t kNoCorner = 8;

/// The number of the box's corner at which the point lies. Its lowest three bits tell for X, Y and Z whether it is on
/// the upper side.
std::uint32_t FindCorner(const Box& box, const Point& point)
{
    constexpr float kNear = 1e-4f; // as a share of the size: less than the distance between nails
    const Point sides[] = {box.min, box.max};
    const float distance = kNear * Length(sides[1] - sides[0]);
    for (std::uint32_t corner = 0; corner < kNoCorner; ++corner)
    {
        const Point offset = point - Point{sides[corner & 1].x, sides[corner >> 1 & 1].y, sides[corner >> 2].z};
        if (Length(offset) <= distance)
            return corner;
    }
    return kNoCorner;
}
} // namespace

bool IsBoxMesh(const cadcam::qdTMesh<float>& mesh)
{
    constexpr std::size_t kTrianglesOfBox = 12;
    if (mesh.GetTrianglesCount() != kTrianglesOfBox)
        return false;

    const Box box = mesh.GetBoundingBox();
    std::uint32_t corners = 0; // a bit for each corner that belongs to a triangle
    for (std::size_t triangle = 0; triangle < kTrianglesOfBox; ++triangle)
    {
        std::uint32_t upper = kAllSides;
        std::uint32_t lower = kAllSides;
        for (std::uint32_t i = 0; i < 3; ++i)
        {
            const std::uint32_t corner = FindCorner(box, mesh.GetTriangleVertex(triangle, i));
            if (corner == kNoCorner)
                return false;
            corners |= 1u << corner;
            upper &= corner;
            lower &= ~corner;
        }
        if (upper == 0 && lower == 0)
            return false; // the triangle runs through the inside of the box
    }
    if (corners != 0xff)
        return false;
    LogLine() << "Box stock detected!";
    return true;
}
} // namespace Verifier
