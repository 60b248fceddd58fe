#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdOpenMPParams.h"
#include "foundation/qdPerformanceTimer.h"
#include "qdVerifierCore/src/triangulation/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/ReplaceInBox.h"
#include "qdVerifierCore/src/triangulation/qdvExtFieldTriangulator.h"
#include "qdVerifierCore/src/triangulation/qdvROAMTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpieceVisitor.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
class Factory : public qdvWorkpieceVisitor
{
public:
    Factory(float tolerance, const geom::TAlignedBox3<float>& part, const Dual::KindFinder& findKind,
        std::span<const FineParts::Part> fineParts, const qdvTriangulator::SurfaceChange& change)
        : m_tolerance(tolerance), m_part(part), m_findKind(findKind), m_fineParts(fineParts), m_change(change)
    {
    }

    void Visit(qdvExtFieldWorkpiece& workpiece) override
    {
        constexpr std::int32_t kTriangulation = 6;
        constexpr float kFlat = 0.1f; // joins what lies in one plane
        if (workpiece.GetProgressHandler())
            workpiece.GetProgressHandler()->SetOperationKind(kTriangulation);
        Dual::Surface surface;
        if (qdDebugSettings::GetGenerateTriangles())
        {
            const float least = qdvTriangulator::GetWholeTolerance(workpiece, 0);
            const std::int32_t threadCount = qdvTriangulator::GetThreadCount();
            const misc::qdPerformanceTimer timer;
            const auto part = Dual::StockSurface::GetGrid(workpiece).FindBlocks(m_part);
            surface = std::move(
                Dual::StockSurface(workpiece, {least, threadCount, m_findKind, part, workpiece.GetProgressHandler()})
                    .Get());
            for (const FineParts::Part& fine : m_fineParts)
                ReplaceInBox(surface, MakeSurface(fine, threadCount), fine.box);
            if (m_change)
                m_change(surface);
            LogLine() << "Export mesh - Number of triangles: " << surface.triangles.size();
            LogLine() << "Triangulate export mesh done after " << timer.GetElapsed() << " - begin mesh reduction";
            ReduceSurface(surface, {std::max(kFlat * least, m_tolerance), workpiece.GetPrecision()}, threadCount);
            surface.DropHidden();
            LogLine() << "Mesh reduction done after " << timer.GetElapsed();
        }
        result = std::make_unique<qdvExtFieldTriangulator>(std::move(surface));
    }

    /// The terrain saves time with some of the tolerance. With more it would move walls.
    void Visit(qdvFieldWorkpiece& workpiece) override
    {
        constexpr float kLargestShareOfPrecision = 0.2f;
        const float ofTerrain = std::min(m_tolerance / 4, kLargestShareOfPrecision * workpiece.GetPrecision());
        const std::int32_t threadCount = qdvTriangulator::GetThreadCount();
        result = std::make_unique<qdvROAMTriangulator>(
            workpiece.GetHeightField(), qdvTriangulator::GetWholeTolerance(workpiece, ofTerrain), threadCount, m_part);
        if (m_tolerance <= 0)
            return;
        Dual::Surface surface = Dual::ToSurface(*result->CreateMesh());
        Dual::ReduceSurface(surface, {m_tolerance - ofTerrain, workpiece.GetPrecision()}, threadCount);
        result = std::make_unique<qdvExtFieldTriangulator>(std::move(surface));
    }

    std::unique_ptr<qdvTriangulator> result;

private:
    /// Without the walls that close the part in the material around it.
    Dual::Surface MakeSurface(const FineParts::Part& part, std::int32_t threadCount) const
    {
        constexpr float kOnSide = 0.01f; // in nail distances
        part.stock->FlushChanges();
        const Dual::KindFinder findKind = Dual::HideSides(part.box, kOnSide * part.stock->GetPrecision(), m_findKind);
        const float least = qdvTriangulator::GetWholeTolerance(*part.stock, 0);
        Dual::Surface surface = std::move(Dual::StockSurface(*part.stock, {least, threadCount, findKind}).Get());
        surface.DropHidden();
        return surface;
    }

    float m_tolerance;
    geom::TAlignedBox3<float> m_part;
    const Dual::KindFinder& m_findKind;
    std::span<const FineParts::Part> m_fineParts;
    const qdvTriangulator::SurfaceChange& m_change;
};

std::unique_ptr<qdvTriangulator> Make(qdvWorkpiece& workpiece, Factory factory)
{
    qdvRuntime::CheckMemoryLoad("qdvTriangulator::Create");
    workpiece.FlushChanges();
    workpiece.Accept(factory);
    return std::move(factory.result);
}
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

std::unique_ptr<qdvTriangulator> qdvTriangulator::Create(qdvWorkpiece& workpiece, float tolerance,
    const Dual::KindFinder& findKind, std::span<const FineParts::Part> fineParts, const SurfaceChange& change)
{
    constexpr float kFar = geom::TAlignedBox3<float>::kFar;
    return Make(
        workpiece, Factory(tolerance, {{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}}, findKind, fineParts, change));
}

std::unique_ptr<qdvTriangulator> qdvTriangulator::CreateForPart(
    qdvWorkpiece& workpiece, float tolerance, const geom::TAlignedBox3<float>& part, const Dual::KindFinder& findKind)
{
    return Make(workpiece, Factory(tolerance, part, findKind, {}, {}));
}
} // namespace Verifier
