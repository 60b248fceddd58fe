/*
 * Builds a closed triangle mesh of an uncut stock straight from its definition.
 * `CreateMeshOfDefinition` dispatches on the kind of stock: boxes and cylinders are reduced to a
 * flat outline that `Extrude` sweeps along a straight way, while a stock made of meshes is copied.
 * Both outlines must run counter-clockwise seen from the end of the way, or the faces would point
 * inwards.
 */
#include "qdVerifierCore/src/stockmesh/CreateMeshOfDefinition.h"

#include "foundation/qdException.h"
#include "qdVerifierGeom/CircleSegmentCount.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockOffsettedMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockRevolved.h"

#include <cmath>
#include <numbers>

namespace Verifier
{
namespace
{
using Mesh = cadcam::qdTMesh<float>;
using Point = cadcam::qdTPoint3d<float>;

/// The solid that a flat convex outline sweeps when it moves by `way`. Seen from its end position, the outline runs
/// counter-clockwise.
misc::qdAutoPointer<Mesh> Extrude(const Mesh::Points& outline, const Point& way)
{
    const auto count = static_cast<std::uint32_t>(outline.size());
    // The start outline takes indices 0 to `count` - 1 and the moved one follows, so `i + count`
    // is the corner opposite `i`.
    Mesh::Points points = outline;
    for (const Point& point : outline)
        points.push_back(point + way);

    Mesh::Triangles triangles;
    const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        triangles.push_back({.vertexIndices = {a, b, c}, .normal = GetFaceNormal(points[a], points[b], points[c])});
    };
    // Each edge gives two side triangles. The two ends are fans around corner 0, so the edges that
    // touch it add nothing there. An outline of 4 points gives 8 side triangles and 2 for each
    // end, 12 in all.
    for (std::uint32_t i = 0; i < count; ++i)
    {
        const std::uint32_t next = (i + 1) % count;
        add(i, next, next + count);
        add(i, next + count, i + count);
        if (i == 0 || next == 0)
            continue;
        // The start face is listed the other way round than the end face, since it looks against
        // `way`.
        add(0, next, i);
        add(count, i + count, next + count);
    }
    return misc::MakeAutoPointer<Mesh>(points, triangles, measures::qdMeasurable::Units::Metric);
}

misc::qdAutoPointer<Mesh> CreateCylinder(const VerifierUtil::qdvInitStockCylinder& stock)
{
    constexpr float kDeviation = 0.01f;
    constexpr float kShortest = 1e-4f;
    const float radius = stock.GetRadius();
    // At least 3 sides are needed to enclose a volume. The inner `max` keeps the last argument
    // from falling below `kShortest` when the radius is tiny.
    const int count = std::max(3, math::CircleSegmentCount(radius, kDeviation, kShortest, std::max(radius, kShortest)));
    const Point x = stock.GetAxis().GetUnitOrthogonal();
    // This order of the factors makes growing angles run counter-clockwise seen from the tip of
    // the axis, as `Extrude` needs.
    const Point y = Cross(stock.GetAxis(), x);
    Mesh::Points circle;
    for (int i = 0; i < count; ++i)
    {
        const auto angle = static_cast<float>(2 * std::numbers::pi * i / count);
        circle.push_back(stock.GetBasePoint() + (x * std::cos(angle) + y * std::sin(angle)) * radius);
    }
    return Extrude(circle, stock.GetAxis() * stock.GetHeight());
}
} // namespace

misc::qdAutoPointer<Mesh> CreateMeshOfDefinition(const VerifierUtil::qdvInitStockGeometry& stock)
{
    using Result = misc::qdAutoPointer<Mesh>;
    return misc::Visit(
        stock, &VerifierUtil::qdvInitStockGeometry::Accept,
        [](const VerifierUtil::qdvInitStockRevolved&) -> Result
        { misc::ThrowException("Error: GetOriginalStockMesh() not implemented for qdvInitStockRevolved!"); },
        [](const VerifierUtil::qdvInitStockOffsettedMesh&) -> Result
        { misc::ThrowException("Error: GetOriginalStockMesh() not implemented for qdvInitStockOffsettedMesh!"); },
        [](const VerifierUtil::qdvInitStockMesh& mesh) -> Result
        {
            LogLine() << "Visit GetOriginalStockMesh qdvInitStockMesh";
            // There must be at least one mesh. The caller gets a copy, so changing it leaves the
            // definition alone.
            return mesh.GetMeshes().front().DeepCopy();
        },
        [](const VerifierUtil::qdvInitStockCylinder& cylinder)
        {
            LogLine() << "Visit GetOriginalStockMesh qdInitStockCylinder";
            return CreateCylinder(cylinder);
        },
        [](const VerifierUtil::qdvInitStockCube& cube)
        {
            LogLine() << "Visit GetOriginalStockMesh qdInitStockCube";
            const Point a = cube.GetMinimum();
            const Point b = cube.GetMaximum();
            // The outline is the bottom of the box, counter-clockwise seen from above, and is
            // moved up by the height.
            return Extrude({a, {b.x, a.y, a.z}, {b.x, b.y, a.z}, {a.x, b.y, a.z}}, {0, 0, b.z - a.z});
        },
        [](const VerifierUtil::qdvInitStockGeometry&)
        { return misc::MakeAutoPointer<Mesh>(measures::qdMeasurable::Units::Metric); });
}
} // namespace Verifier
