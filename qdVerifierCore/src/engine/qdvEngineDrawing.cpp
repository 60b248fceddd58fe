#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdException.h"
#include "platform/qdOpenGLContext.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/rendering/GetShownSpace.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "qdVerifierUtil/src/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/qdvInitStockRevolved.h"
#include "settings/qdDebugSettings.h"

/// The pictures of all that the host sees.
namespace Verifier
{
namespace
{
geom::TAlignedBox3<float> GetGridBox(const qdvWorkpiece& stock)
{
    const auto& [x, y, z] = stock.GetScaling();
    return {{x.start, y.start, z.start}, {x.start + x.length, y.start + y.length, z.start + z.length}};
}

/// One that turns, or was round from the beginning.
std::optional<CutMaterialTextures::RoundStock> FindRoundStock(const qdvExtFieldWorkpiece& stock)
{
    using Round = CutMaterialTextures::RoundStock;
    constexpr float kAlong = 0.9999f;
    if (stock.GetSpindleState().IsOn())
        return Round{static_cast<int>(stock.GetSpindleState().GetTurningAxis()), true};
    const auto* const geometry = stock.GetInitialGeometryPointer().Get();
    if (const auto* const revolved = dynamic_cast<const VerifierUtil::qdvInitStockRevolved*>(geometry))
        return Round{static_cast<int>(revolved->GetAxis()), false};
    if (const auto* const cylinder = dynamic_cast<const VerifierUtil::qdvInitStockCylinder*>(geometry))
        for (int axis = 0; axis < 3; ++axis)
            if (std::abs(cylinder->GetAxis()[axis]) > kAlong)
                return Round{axis, false};
    return std::nullopt;
}
} // namespace

/// The host draws what it gets. Only what has changed since then comes again.
void qdvEngine::Render(VerifierUtil::qdvAbstractRendererBase* renderer)
{
    if (!renderer)
        return Draw();
    Look(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::Render");
            if (!m_stock)
                return;
            try
            {
                UpdateStockPicture();
            }
            catch (const qdAbortedOperationException&)
            {
                LogLine() << "qdvEngine::Render() - User requested abort";
                return ThrowIfAborted();
            }
            if (!qdDebugSettings::GetOpenGLCalls())
                return;
            m_view.pictureSender.Send(*m_view.stockPicture, m_view.visualizer, *GetShownWorkpiece(),
                m_parameters.m_renderOptions.requestedAttributes, *renderer);
        });
}

/// Whoever draws the host's picture mustn't fail with it: what goes wrong is logged, and the rest is left out.
void qdvEngine::Draw()
{
    Look(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::Draw");
            if (!platform::HasCurrentOpenGLContext())
            {
                LogLine() << "Warning: cannot draw stock without valid context in Draw() call!";
                return;
            }
            OpenGLOutput::CheckErrors();
            m_view.lastView = OpenGLOutput::GetCurrentView();
            try
            {
                const OpenGLOutput::StateGuard state;
                DrawAll();
                DrawLabels();
                DrawZoomBox();
                DrawDebugShapes();
            }
            catch (const std::bad_alloc&)
            {
                LogLine() << "qdvEngine::Draw() - std::bad_alloc not enough memory exception during "
                             "qdvEngine::Draw() ...";
            }
            catch (const misc::qdException& exception)
            {
                LogLine() << "qdvEngine::Draw() - " << exception.GetMessage().ToWString();
            }
            OpenGLOutput::CheckErrors();
            ThrowIfAborted();
        });
}

void qdvEngine::DrawAll()
{
    if (!OpenGLOutput::IsBlending())
    {
        DrawStock();
        DrawTargets();
        DrawTools();
        DrawCollisionMeshes();
        return;
    }
    for (const bool isOpaque : {true, false})
    {
        OpenGLOutput::BeginPass(isOpaque);
        if (m_view.visualizer.defaultColor.IsOpaque() == isOpaque)
            DrawStock();
        if (m_parameters.m_targetColor.IsOpaque() == isOpaque)
            DrawTargets();
        if (m_parameters.m_holderColor.IsOpaque() == isOpaque)
            DrawTools();
    }
}

void qdvEngine::DrawStock()
{
    if (!m_parameters.m_workpieceVisible || qdDebugSettings::GetTurnWorkpieceOff() || !m_stock)
        return;
    UpdateStockPicture();
    m_view.pictureSender.StartAnew(); // for a host that returns to its own renderer
    if (qdDebugSettings::GetShowTriangleNumber())
        LogLine() << "Number of Triangles in Draw/Render: " << m_view.stockPicture->GetTriangleCount();
    if (!qdDebugSettings::GetOpenGLCalls() || !qdDebugSettings::GetShowFilledTriangles())
        return;
    constexpr int kOnlyWires = 1;
    const int wires = qdDebugSettings::GetWireFrame();
    const bool isFlat =
        qdDebugSettings::GetOpenGLShading() != 0 ||
        (qdDebugSettings::GetUseFlatShading() && m_stock->GetRepresentation() == VerifierUtil::QDV_FM_EXTFIELD);
    OpenGLOutput::SetShading(isFlat);
    const bool showsSurface = wires != kOnlyWires && qdDebugSettings::GetShowTriangles();
    const StockPicture& picture = *m_view.stockPicture;
    const bool isTranslucent = OpenGLOutput::IsBlending() && !m_view.visualizer.defaultColor.IsOpaque();
    const auto drawSurface = [&]
    {
        if (m_view.textures && m_view.visualizer.ShowsTextures())
            m_view.textures->Draw();
        else if (isTranslucent)
            OpenGLOutput::DrawFromBackToFront(picture.GetPieces());
        else
            OpenGLOutput::DrawSurface(picture.GetPieces());
    };
    if (showsSurface)
        OpenGLOutput::DrawSection(m_view.section, GetGridBox(*GetShownWorkpiece()), drawSurface);
    if (wires > 0)
        OpenGLOutput::DrawWires(picture.GetPieces(), m_view.section, showsSurface);
    OpenGLOutput::DrawEdges(picture.GetEdges(), m_view.visualizer.GetShownEdgeColor(), m_view.section);
}

/// Whether pictures depend on it.
bool qdvEngine::ShowsDeviation() const
{
    return m_view.visualizer.ShowsDeviation() ||
           m_parameters.m_renderOptions.Needs(VerifierUtil::RenderOptions::RequestDeviationAttributes);
}

/// Whether pictures depend on them.
bool qdvEngine::ShowsChunks() const
{
    return m_view.visualizer.drawMode == VerifierUtil::WDM_CHUNKS || !m_chunks.GetHidden().empty() ||
           m_parameters.m_renderOptions.Needs(VerifierUtil::RenderOptions::RequestChunkIdAttributes);
}

/// Brings up to date what they tell of the stock.
qdvVertexDataVisualizer::Sources qdvEngine::PrepareColors(qdvWorkpiece& stock)
{
    if (ShowsDeviation())
    {
        m_gougeExcess.FillStockDeviation(stock, m_simulation.GetList(), m_stock.GetProgressHandler());
        for (const FineParts::Part& part : m_fineParts.Get())
            m_gougeExcess.FillStockDeviation(*part.stock, m_simulation.GetList(), m_stock.GetProgressHandler());
    }
    if (ShowsChunks())
        m_chunks.BringUpToDate();
    return {m_simulation.GetList(), m_parameters.m_loadedStockMoveCount, m_gougeExcess.GetTargets(),
        m_parameters.m_gougeExcessSettings.m_deviationOffset, m_parameters.m_collisionColorMode, m_chunks.GetHidden(),
        m_parameters.GetClimbAndConventionalThreshold()};
}

void qdvEngine::UpdateStockPicture()
{
    constexpr std::uint32_t kUpToDate = 1;
    constexpr std::uint32_t kStockChanged = 2;
    qdvWorkpiece& shown = *GetShownWorkpiece();
    const geom::TAlignedBox3<float> space = GetShownSpace();
    const geom::TAlignedBox3<float> section = GetTurningSection(shown);
    if (std::exchange(m_view.shownSpace, space) != space || std::exchange(m_view.turningSection, section) != section)
        ChangeLook();
    const auto reduction = m_parameters.GetDrawReduction();
    if (std::exchange(m_view.reduction, reduction) != reduction)
        ChangeLook();
    if (const std::uint64_t version = m_gougeExcess.GetVersion();
        ShowsDeviation() && std::exchange(m_view.targetVersion, version) != version)
        ChangeLook();
    if (const bool only = qdDebugSettings::GetShowOnlyRefined(); std::exchange(m_view.showsOnlyRefined, only) != only)
        ChangeLook();
    m_fineParts.Update(shown);
    if (!m_fineParts.TakeNews() && m_view.stockPicture && m_parameters.GetDisplayUpdateLevel() <= kUpToDate)
        return;
    qdvRuntime::CheckMemoryLoad("qdvEngine::UpdateStockPicture");
    const qdvVertexDataVisualizer::Sources sources = PrepareColors(shown);
    const bool looksDifferent = !m_view.stockPicture || m_parameters.GetDisplayUpdateLevel() > kStockChanged;
    if (!m_view.stockPicture)
        m_view.stockPicture.emplace();
    m_view.stockPicture->Update(shown, reduction ? FineParts() : m_fineParts,
        {m_parameters.m_meshQuality, m_parameters.m_renderOptions, m_view.visualizer, sources, reduction},
        looksDifferent);
    if (m_view.textures && m_view.visualizer.ShowsTextures())
    {
        const qdvExtFieldWorkpiece* const stock = m_stock.FindExtended();
        m_view.textures->SetPicture(m_view.stockPicture->GetPieces(), stock ? FindRoundStock(*stock) : std::nullopt);
    }
    m_parameters.InvalidateDisplay(qdvParameters::DisplayEvent::Drawn);
}

void qdvEngine::DrawTargets()
{
    if (!m_parameters.m_targetsVisible)
        return;
    const auto& targets = m_gougeExcess.GetTargets();
    m_view.targetPictures.resize(targets.size());
    for (std::size_t i = 0; i < targets.size(); ++i)
    {
        if (i < m_parameters.m_targetVisible.size() && !m_parameters.m_targetVisible[i])
            continue;
        const auto& [mesh, gougeThreshold, excessThreshold, red, green, blue, alpha] = targets[i];
        const qdvColorData color = qdvColorData::FromFloats(red, green, blue, alpha);
        qdvView::TargetPicture& shown = m_view.targetPictures[i];
        if (shown.mesh != mesh || shown.color != color)
            shown = {mesh, color, MakePicture(*mesh, color)};
        OpenGLOutput::Draw(shown.picture);
    }
}

void qdvEngine::DrawTool(const qdvTool& tool, const Frame& position)
{
    const qdvColorData colors[] = {
        m_parameters.m_edgeColor, m_parameters.m_ncEdgeColor, m_parameters.m_arborColor, m_parameters.m_holderColor};
    for (const qdvToolElement& element : tool.GetElements())
        OpenGLOutput::Draw(MakePicture(element.GetMesh(), colors[ToIndex(element.GetType())]), position);
}

void qdvEngine::DrawTools()
{
    if (!m_parameters.m_toolVisible && !qdDebugSettings::GetAlwaysDrawTool())
        return;
    if (m_view.drawsCustomTools && m_view.customTool)
        return DrawTool(*m_view.customTool, m_view.customToolPosition);
    if (m_view.drawsCustomTools)
    {
        for (const qdvView::CustomTool& customTool : m_view.customTools)
            DrawTool(*customTool.tool, customTool.position);
        return;
    }
    const qdvToolList& tools = m_simulation.GetList().GetToolList();
    for (std::uint64_t i = m_simulation.GetPlayer().GetActiveToolBase(); i < tools.GetCount(); ++i)
        DrawTool(tools.GetTool(i), m_simulation.GetPlayer().GetActiveToolPos(i));
}

void qdvEngine::DrawCollisionMeshes()
{
    if (!m_parameters.m_drawCollisionMeshes && !qdDebugSettings::GetDrawCollisionMeshes())
        return;
    m_meshCollisionChecker.VisitShownMeshes(
        [](const cadcam::qdTMesh<float>& mesh, const qdvColorData& color, const Frame& placement)
        { OpenGLOutput::Draw(MakePicture(mesh, color), placement); });
}
} // namespace Verifier
