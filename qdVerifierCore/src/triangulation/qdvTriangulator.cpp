#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

#include "foundation/qdNotBuiltYet.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/triangulation/qdvExtFieldTriangulator.h"
#include "qdVerifierCore/src/triangulation/qdvROAMTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpieceVisitor.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
namespace
{
class Factory : public qdvWorkpieceVisitor
{
public:
    explicit Factory(float tolerance) : m_tolerance(tolerance) {}

    void Visit(qdvExtFieldWorkpiece& workpiece) override
    {
        if (!workpiece.Is3Ortho())
            QD_NOT_BUILT_YET("meshes of nails in a single direction");
        constexpr float kShareOfPrecision = 0.05f;
        const std::int32_t threadCount =
            qdDebugSettings::GetParallelTriangulation() ? qdOpenMPParams::GetThreadCount() : 1;
        result = std::make_unique<qdvExtFieldTriangulator>(
            workpiece, kShareOfPrecision * workpiece.GetPrecision() + m_tolerance, threadCount);
    }
    void Visit(qdvFieldWorkpiece& workpiece) override
    {
        constexpr float kShareOfPrecision = 0.2f;
        const std::int32_t threadCount =
            qdDebugSettings::GetParallelTriangulation() ? qdOpenMPParams::GetThreadCount() : 1;
        result = std::make_unique<qdvROAMTriangulator>(
            workpiece.GetHeightField(), kShareOfPrecision * workpiece.GetPrecision() + m_tolerance, threadCount);
    }

    std::unique_ptr<qdvTriangulator> result;

private:
    float m_tolerance;
};
} // namespace

std::unique_ptr<qdvTriangulator> qdvTriangulator::Create(qdvWorkpiece& workpiece, float tolerance)
{
    workpiece.FlushChanges();
    Factory factory(tolerance);
    workpiece.Accept(factory);
    return std::move(factory.result);
}
} // namespace Verifier
