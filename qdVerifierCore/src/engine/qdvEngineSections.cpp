#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "qdVerifierCore/src/stockmesh/StockSections.h"

/// Sections of the stock, and the height that remains. Hosts plan their next moves with them.
namespace Verifier
{
namespace
{
/// The surface of the stock, as far as a question needs it.
misc::qdAutoPointer<cadcam::qdTMesh<float>> CreateMesh(qdvWorkpiece& stock, const SurfaceWish& wish)
{
    if (!wish.space.IsValid())
        return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(measures::qdMeasurable::Units::Metric);
    return CreateTriangulator(stock, wish)->CreateMesh();
}

/// The stock's box, with a margin for inexact surfaces.
StockSections::AlignedBox GetBox(const qdvWorkpiece& stock)
{
    return GetShownBox(stock).Grown(stock.GetPrecision());
}

/// How far the surface strays from flat sides across a direction. Nails tell little of walls along them.
float GetWaver(const qdvWorkpiece& stock, const StockSections::Point& normal)
{
    constexpr float kSteepest = 0.1f; // sine of the angle between such a wall and the nails
    const bool isWall =
        stock.GetRepresentation() == VerifierUtil::QDV_FM_EXTFIELD && std::abs(normal.z) < kSteepest * Length(normal);
    return (isWall ? 0.25f : 0.06f) * stock.GetPrecision();
}
} // namespace

misc::qdAutoPointer<std::vector<std::vector<VerifierUtil::qdPolyLine3dTreeNode>>> qdvEngine::GetIntersectionPlanesStock(
    const Point& normal, const std::vector<float>& offsets)
{
    using Sections = std::vector<StockSections::Region>;
    if (!m_stock)
        return {};
    constexpr float kShareOfPrecision = 0.05f;
    const auto mesh = CreateMesh(
        *m_stock, m_display.WishMesh(0, StockSections::FindSpaceOfPlanes(GetBox(*m_stock), normal, offsets)));
    return misc::MakeAutoPointer<Sections>(StockSections::FindSections(*mesh, normal, offsets,
        {GetWaver(*m_stock.GetDefinition(), normal), kShareOfPrecision * m_stock->GetPrecision()}));
}

float qdvEngine::GetRemainingStockHeight(const Point& direction, const float& level,
    const std::vector<VerifierUtil::qdPolyLine3dTreeNode>& region, Point& point)
{
    qdvWorkpiece& stock = GetActiveWorkpiece();
    const auto mesh =
        CreateMesh(stock, m_display.WishMesh(0, StockSections::FindSpaceOfRegion(GetBox(stock), direction, region)));
    const auto [height, place] = StockSections::FindTop(*mesh, direction, level, region);
    point = place;
    return height;
}
} // namespace Verifier
