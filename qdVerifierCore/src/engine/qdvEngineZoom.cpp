#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/refine/PartSimulation.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"

#include <algorithm>

/// Zooming to a part of the stock, which is simulated again with a finer grid.
namespace Verifier
{
namespace
{
using AlignedBox = geom::TAlignedBox3<float>;

float GetLongestSide(const AlignedBox& box)
{
    const auto size = box.GetSize();
    return std::max({size.x, size.y, size.z});
}

/// The part of a box that lies in the stock, at least as thick as the distance between nails.
AlignedBox FitIntoStock(const AlignedBox& box, const AlignedBox& stock, float precision)
{
    AlignedBox part = box;
    part.Intersect(stock);
    for (int axis = 0; axis < 3; ++axis)
    {
        const float missing = precision - (part.max[axis] - part.min[axis]);
        if (missing <= 0)
            continue;
        part.min[axis] = std::max(stock.min[axis], std::min(part.min[axis], stock.max[axis]) - missing / 2);
        part.max[axis] = std::min(stock.max[axis], part.min[axis] + precision);
        part.min[axis] = std::max(stock.min[axis], part.max[axis] - precision);
    }
    return part;
}

/// Removes chunks from the part that the whole stock doesn't have.
void RemoveLostChunks(
    qdvWorkpiece& part, const AlignedBox& box, const CurrentStock& whole, const CurrentSimulation& current)
{
    if (qdvExtFieldWorkpiece* const boards = whole.FindExtended())
    {
        const PartSimulation simulation(*boards, current.GetList(), current.GetPlayer().GetNextMoveToSimulate());
        simulation.RemoveLostChunks(
            *part.FindExtended(), box, simulation.ReadMaterial(*boards, box), [] { return true; });
        return;
    }
    RemoveMissingChunks(part, ReadMaterial(*whole, part.GetSpace()));
}
} // namespace

void qdvEngine::IncreaseZoom()
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::IncreaseZoom");
    m_simulation.RequireCutHistory("IncreaseZoom");
    m_refinement.GetSchedule().Stop();
    if (m_view.selectionMode == VerifierUtil::SelectionMode::ZoomIn)
        ZoomToVisible();
    else if (m_view.zoomBox.firstCorner && m_view.zoomBox.secondCorner)
    {
        AlignedBox box;
        box.Extend(*m_view.zoomBox.firstCorner);
        box.Extend(*m_view.zoomBox.secondCorner);
        ZoomTo(box);
    }
}

void qdvEngine::IncreaseZoomToBB(const Point& minimum, const Point& maximum)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::IncreaseZoomToBB");
    m_simulation.RequireCutHistory("IncreaseZoomToBB");
    m_refinement.GetSchedule().Stop();
    AlignedBox box;
    box.Extend(minimum);
    box.Extend(maximum);
    ZoomTo(box);
}

void qdvEngine::DecreaseZoom()
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::DecreaseZoom");
    m_stock.LeaveZoom();
}

/// Zooms to the visible part of the stock. If all of it is visible, the zoom ends.
void qdvEngine::ZoomToVisible()
{
    constexpr float kMargin = 0.02f; // as a share of the size, since pixels aren't exact
    if (!m_stock || !m_view.lastView)
        return;
    const AlignedBox visible = OpenGLOutput::FindVisibleBox(*m_view.lastView, m_display.Update());
    if (!visible.IsValid())
        return;
    AlignedBox material = m_stock.Get()->GetMaterialBox();
    const auto margin = material.GetSize() * kMargin;
    material = {material.min + margin, material.max - margin};
    if (visible.Contains(material.min) && visible.Contains(material.max))
        m_stock.LeaveZoom();
    else
        ZoomTo(visible.Grown(m_stock->GetPrecision() / 2)); // a face seen from straight above has no thickness
}

/// Zooms to a box. The smaller it is, the finer is the grid, so that the number of nails stays about the same.
void qdvEngine::ZoomTo(const AlignedBox& box)
{
    constexpr float kMarginInNails = 1.5f;
    if (!m_stock)
        return;
    if (!m_simulation.CanRepeatParts())
    {
        LogLine() << "(" << m_lock.GetData().number
                  << ") Unable to zoom to an inverted stock, or to what other engines have cut";
        return;
    }
    const AlignedBox stockBox = m_stock->GetSpace();
    const float wholePrecision = m_stock->GetPrecision();
    if (!stockBox.Overlaps(box) || !(GetLongestSide(box) > 0))
        return;
    if (box.Contains(stockBox.min) && box.Contains(stockBox.max))
        return m_stock.LeaveZoom();

    AlignedBox part = FitIntoStock(box, stockBox, wholePrecision);
    const float precision = wholePrecision * GetLongestSide(part) / GetLongestSide(stockBox);
    part = part.Grown(kMarginInNails * precision);
    LogLine() << "(" << m_lock.GetData().number << ") Zoom to [" << part.min.x << "," << part.min.y << "," << part.min.z
              << "] [" << part.max.x << "," << part.max.y << "," << part.max.z << "] with factor "
              << wholePrecision / precision;
    const auto stock = GetStockCreator().CreatePart(*m_stock, part, precision);
    m_simulation.Repeat(*stock, true);
    RemoveLostChunks(*stock, part, m_stock, m_simulation);
    m_chunks.CopyIdsTo(*stock);
    m_stock.ShowPart(stock);
}
} // namespace Verifier
