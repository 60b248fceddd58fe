#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdOpenMPParams.h"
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
class Factory : public qdvWorkpieceVisitor
{
public:
    Factory(float tolerance, const geom::TAlignedBox3<float>& part) : m_tolerance(tolerance), m_part(part) {}

    void Visit(qdvExtFieldWorkpiece& workpiece) override
    {
        constexpr std::int32_t kTriangulation = 6;
        if (workpiece.GetProgressHandler())
            workpiece.GetProgressHandler()->SetOperationKind(kTriangulation);
        result = std::make_unique<qdvExtFieldTriangulator>(
            qdDebugSettings::GetGenerateTriangles()
                ? Dual::StockSurface(workpiece, m_tolerance, qdvTriangulator::GetThreadCount(),
                      Dual::StockSurface::GetGrid(workpiece).FindBlocks(m_part), workpiece.GetProgressHandler())
                : Dual::StockSurface());
    }
    void Visit(qdvFieldWorkpiece& workpiece) override
    {
        result = std::make_unique<qdvROAMTriangulator>(
            workpiece.GetHeightField(), m_tolerance, qdvTriangulator::GetThreadCount());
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
    Factory factory(GetWholeTolerance(workpiece, tolerance), part);
    workpiece.Accept(factory);
    return std::move(factory.result);
}
} // namespace Verifier
