#include "qdVerifierCore/src/stockmesh/CreateMeshOfDefinition.h"

#include "foundation/qdException.h"
#include "qdVerifierGeom/CircleSegmentCount.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"

#include <cmath>
#include <numbers>

namespace Verifier
{
namespace
{
using Mesh = cadcam::qdTMesh<float>;
using Point = cadcam::qdTPoint3d<float>;

/// The solid that a flat convex outline leaves on its way. Seen against the way, the outline runs counter-clockwise.
misc::qdAutoPointer<Mesh> Extrude(const Mesh::Points& outline, const Point& way)
{
    const auto count = static_cast<std::uint32_t>(outline.size());
    Mesh::Points points = outline;
    for (const Point& point : outline)
        points.push_back(point + way);

    Mesh::Triangles triangles;
    const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        triangles.push_back({.vertexIndices = {a, b, c}, .normal = GetFaceNormal(points[a], points[b], points[c])});
    };
    for (std::uint32_t i = 0; i < count; ++i)
    {
        const std::uint32_t next = (i + 1) % count;
        add(i, next, next + count);
        add(i, next + count, i + count);
        if (i == 0 || next == 0)
            continue;
        add(0, next, i);
        add(count, i + count, next + count);
    }
    return misc::MakeAutoPointer<Mesh>(points, triangles, measures::qdMeasurable::Units::Metric);
}

class MeshOfDefinition : public VerifierUtil::qdvInitStockGeometryVisitor
{
public:
    void Visit(const VerifierUtil::qdvInitStockRevolved&) override
    {
        misc::ThrowException("Error: GetOriginalStockMesh() not implemented for qdvInitStockRevolved!");
    }
    void Visit(const VerifierUtil::qdvInitStockOffsettedMesh&) override
    {
        misc::ThrowException("Error: GetOriginalStockMesh() not implemented for qdvInitStockOffsettedMesh!");
    }
    void Visit(const VerifierUtil::qdvInitStockMesh& stock) override
    {
        LogLine() << "Visit GetOriginalStockMesh qdvInitStockMesh";
        result = stock.GetMeshes().front().DeepCopy();
    }
    void Visit(const VerifierUtil::qdvInitStockCylinder& stock) override
    {
        LogLine() << "Visit GetOriginalStockMesh qdInitStockCylinder";
        constexpr float kDeviation = 0.01f;
        constexpr float kShortest = 1e-4f;
        const float radius = stock.GetRadius();
        const int count =
            std::max(3, math::CircleSegmentCount(radius, kDeviation, kShortest, std::max(radius, kShortest)));
        const Point x = stock.GetAxis().GetUnitOrthogonal();
        const Point y = Cross(stock.GetAxis(), x);
        Mesh::Points circle;
        for (int i = 0; i < count; ++i)
        {
            const auto angle = static_cast<float>(2 * std::numbers::pi * i / count);
            circle.push_back(stock.GetBasePoint() + (x * std::cos(angle) + y * std::sin(angle)) * radius);
        }
        result = Extrude(circle, stock.GetAxis() * stock.GetHeight());
    }
    void Visit(const VerifierUtil::qdvInitStockCube& stock) override
    {
        LogLine() << "Visit GetOriginalStockMesh qdInitStockCube";
        const Point a = stock.GetMinimum();
        const Point b = stock.GetMaximum();
        result = Extrude({a, {b.x, a.y, a.z}, {b.x, b.y, a.z}, {a.x, b.y, a.z}}, {0, 0, b.z - a.z});
    }
    void Visit(const VerifierUtil::qdvInitStockGeometry&) override {}

    misc::qdAutoPointer<Mesh> result = misc::MakeAutoPointer<Mesh>(measures::qdMeasurable::Units::Metric);
};
} // namespace

misc::qdAutoPointer<Mesh> CreateMeshOfDefinition(const VerifierUtil::qdvInitStockGeometry& stock)
{
    MeshOfDefinition visitor;
    stock.Accept(visitor);
    return visitor.result;
}
} // namespace Verifier
