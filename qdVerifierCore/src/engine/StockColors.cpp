/*
 * Decides what the colours of the stock depend on, and brings just that up to date. Deviations are
 * measured and chunks searched only if the drawing, hidden chunks or the requested attributes call
 * for them. Then the results are bundled for the visualizer.
 */
#include "qdVerifierCore/src/engine/StockColors.h"

#include "qdVerifierCore/src/deviation/qdvGEInterface.h"
#include "qdVerifierCore/src/engine/StockChunks.h"
#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/rendering/qdvView.h"
#include "qdVerifierCore/src/triangulation/blocks/FineParts.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier
{
using VerifierUtil::RenderOptions;

bool StockColors::ShowDeviation() const
{
    return m_view.visualizer.ShowsDeviation() ||
           m_parameters.m_renderOptions.Needs(RenderOptions::RequestDeviationAttributes);
}

bool StockColors::ShowChunks() const
{
    // Hidden chunks need ids in any drawing mode, since they have to be recognised to be left out.
    return m_view.visualizer.drawMode == VerifierUtil::WDM_CHUNKS || !m_chunks.GetHidden().empty() ||
           m_parameters.m_renderOptions.Needs(RenderOptions::RequestChunkIdAttributes);
}

std::optional<std::uint64_t> StockColors::GetTargetVersion() const
{
    return ShowDeviation() ? std::optional(m_targets.GetVersion()) : std::nullopt;
}

StockColors::Sources StockColors::Prepare(
    qdvWorkpiece& stock, const FineParts& fineParts, qdKinetraVerifierProgressHandler* progressHandler)
{
    if (ShowDeviation())
    {
        for (const FineParts::Part& part : fineParts.Get())
            m_targets.FillStockDeviation(*part.stock, progressHandler);
        m_targets.FillStockDeviation(stock, progressHandler); // last, so that later changes can be measured from now on
    }
    if (ShowChunks())
        m_chunks.BringUpToDate();
    // The function for measuring refers to `stock` and to this object, so both must outlive the
    // returned sources.
    return {m_simulation, m_parameters.m_loadedStockMoveCount, m_targets.GetTargets(),
        [&](const cadcam::qdTPoint3d<float>& place, qdvVertexData& data)
        { m_targets.MeasurePoint(stock, place, data); },
        m_parameters.m_gougeExcessSettings.m_deviationOffset, m_parameters.m_collisionColorMode, m_chunks.GetHidden(),
        m_parameters.GetClimbAndConventionalThreshold()};
}
} // namespace Verifier
