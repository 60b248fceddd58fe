#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/qdvExtFieldTriangulator.h"
#include "qdVerifierCore/src/triangulation/qdvROAMTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpieceVisitor.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier
{
namespace
{
Dual::Surface ToSurface(const cadcam::qdTMesh<float>& mesh)
{
    Dual::Surface surface{mesh.GetPoints(), {}};
    surface.triangles.reserve(mesh.GetTrianglesCount());
    for (const auto& triangle : mesh.GetTriangles())
        surface.triangles.push_back({triangle.vertexIndices, triangle.normal});
    return surface;
}

class Factory : public qdvWorkpieceVisitor
{
public:
    Factory(float tolerance, const geom::TAlignedBox3<float>& part) : m_tolerance(tolerance), m_part(part) {}

    void Visit(qdvExtFieldWorkpiece& workpiece) override
    {
        constexpr std::int32_t kTriangulation = 6;
        if (workpiece.GetProgressHandler())
            workpiece.GetProgressHandler()->SetOperationKind(kTriangulation);
        if (!qdDebugSettings::GetGenerateTriangles())
        {
            result = std::make_unique<qdvExtFieldTriangulator>(Dual::Surface());
            return;
        }
        constexpr float kFlat = 0.1f; // joins what lies in one plane
        const float least = qdvTriangulator::GetWholeTolerance(workpiece, 0);
        Dual::StockSurface surface(workpiece, least, qdvTriangulator::GetThreadCount(),
            Dual::StockSurface::GetGrid(workpiece).FindBlocks(m_part), workpiece.GetProgressHandler());
        surface.Reduce(std::max(kFlat * least, m_tolerance));
        result = std::make_unique<qdvExtFieldTriangulator>(surface.Get());
    }
    /// The terrain saves time with some of the tolerance. With more it would move walls.
    void Visit(qdvFieldWorkpiece& workpiece) override
    {
        constexpr float kLargestShareOfPrecision = 0.2f;
        const float ofTerrain = std::min(m_tolerance / 4, kLargestShareOfPrecision * workpiece.GetPrecision());
        const std::int32_t threadCount = qdvTriangulator::GetThreadCount();
        result = std::make_unique<qdvROAMTriangulator>(
            workpiece.GetHeightField(), qdvTriangulator::GetWholeTolerance(workpiece, ofTerrain), threadCount);
        if (m_tolerance <= 0)
            return;
        Dual::Surface surface = ToSurface(*result->CreateMesh());
        Dual::ReduceSurface(surface, {m_tolerance - ofTerrain, workpiece.GetPrecision()}, threadCount);
        result = std::make_unique<qdvExtFieldTriangulator>(std::move(surface));
    }

    std::unique_ptr<qdvTriangulator> result;

private:
    float m_tolerance;
    geom::TAlignedBox3<float> m_part;
};
} // namespace

std::int32_t qdvTriangulator::GetThreadCount()
{
    if (!qdDebugSettings::GetParallelTriangulation())
        return 1;
    const std::int32_t most = qdOpenMPParams::GetThreadCount();
    const std::int32_t wanted = qdDebugSettings::GetTriangulateOpenMPThreads();
    return wanted > 0 ? std::min(wanted, most) : most;
}

float qdvTriangulator::GetWholeTolerance(const qdvWorkpiece& workpiece, float tolerance)
{
    const float shareOfPrecision = workpiece.IsExtendedModel() ? 0.05f : 0.2f;
    return shareOfPrecision * workpiece.GetPrecision() + tolerance;
}

float qdvTriangulator::GetTolerance(const qdvWorkpiece& workpiece, int quality)
{
    constexpr float kSharesOfPrecision[] = {0, 0.1f, 0.2f, 0.4f, 0.8f};
    const bool isKnown = quality >= 1 && quality <= static_cast<int>(std::size(kSharesOfPrecision));
    return isKnown ? kSharesOfPrecision[quality - 1] * workpiece.GetPrecision() : 0;
}

std::unique_ptr<qdvTriangulator> qdvTriangulator::Create(qdvWorkpiece& workpiece, float tolerance)
{
    constexpr float kFar = geom::TAlignedBox3<float>::kFar;
    return CreateForPart(workpiece, tolerance, {{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}});
}

std::unique_ptr<qdvTriangulator> qdvTriangulator::CreateForPart(
    qdvWorkpiece& workpiece, float tolerance, const geom::TAlignedBox3<float>& part)
{
    workpiece.FlushChanges();
    Factory factory(tolerance, part);
    workpiece.Accept(factory);
    return std::move(factory.result);
}
} // namespace Verifier
