#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/stockmesh/StockSections.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

/// What the host plans its next moves with: sections of the stock, and how high it still is.
namespace Verifier
{
misc::qdAutoPointer<std::vector<std::vector<VerifierUtil::qdPolyLine3dTreeNode>>> qdvEngine::GetIntersectionPlanesStock(
    const Point& normal, const std::vector<float>& offsets)
{
    using Sections = std::vector<StockSections::Region>;
    return Call(
        [&]() -> misc::qdAutoPointer<Sections>
        {
            if (!m_workpiece)
                return {};
            constexpr float kShareOfPrecision = 0.05f;
            const auto mesh = qdvTriangulator::Create(*m_workpiece, 0)->CreateMesh();
            return misc::MakeAutoPointer<Sections>(
                StockSections::FindSections(*mesh, normal, offsets, kShareOfPrecision * m_workpiece->GetPrecision()));
        });
}

float qdvEngine::GetRemainingStockHeight(const Point& direction, const float& level,
    const std::vector<VerifierUtil::qdPolyLine3dTreeNode>& region, Point& point)
{
    return Call(
        [&]
        {
            const auto mesh = qdvTriangulator::Create(GetActiveWorkpiece(), 0)->CreateMesh();
            const auto [height, place] = StockSections::FindTop(*mesh, direction, level, region);
            point = place;
            return height;
        });
}
} // namespace Verifier
