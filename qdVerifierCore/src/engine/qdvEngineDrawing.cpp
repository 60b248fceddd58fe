#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdException.h"
#include "foundation/qdNotBuiltYet.h"
#include "platform/qdOpenGLContext.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/rendering/PictureSender.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

/// What the host sees, and in which colours.
namespace Verifier
{
namespace
{
using Mode = VerifierUtil::WorkpieceDrawModes;

constexpr float kByte = 255;

bool NeedsCutHistory(Mode mode)
{
    return (mode >= VerifierUtil::WDM_OPERATION && mode <= VerifierUtil::WDM_ORIENTATION_CHANGE) ||
           mode == kToolSides || mode == VerifierUtil::WDM_REMOVED_VOLUME;
}

void ToFloats(const qdvColorData& color, float& red, float& green, float& blue, float& alpha)
{
    red = color.red / kByte;
    green = color.green / kByte;
    blue = color.blue / kByte;
    alpha = color.alpha / kByte;
}

void SetPlane(OpenGLOutput::SectionPlane& plane, const cadcam::qdTPoint3d<float>& normal, float distance, bool enable,
    const char* operation)
{
    if (normal == cadcam::qdTPoint3d<float>())
        misc::ThrowException((std::string(operation) + " called with zero length normal direction vector.").c_str());
    plane = {normal, distance, enable};
}

void GetPlane(
    const OpenGLOutput::SectionPlane& plane, cadcam::qdTPoint3d<float>& normal, float& distance, bool& enabled)
{
    normal = plane.normal / Length(plane.normal);
    distance = plane.distance;
    enabled = plane.isEnabled;
}
} // namespace

void qdvEngine::ChangeLook()
{
    m_parameters.InvalidateDisplay(qdvParameters::DisplayEvent::LookChanged);
}

void qdvEngine::SetDrawMode(VerifierUtil::WorkpieceDrawModes mode)
{
    if (NeedsCutHistory(mode))
        CheckCutHistory("SetDrawMode");
    if (mode == kToolSides)
        QD_NOT_BUILT_YET("colours of tool sides");
    if (mode == m_view.visualizer.drawMode)
        return;
    m_view.visualizer.drawMode = mode;
    ChangeLook();
}

VerifierUtil::WorkpieceDrawModes qdvEngine::GetDrawMode()
{
    return m_view.visualizer.drawMode;
}

qdKinetraVerifierColorScheme* qdvEngine::GetColorScheme(VerifierUtil::WorkpieceDrawModes mode)
{
    return &m_view.visualizer.GetColorScheme(mode);
}

void qdvEngine::GetColorSchemeExtent(VerifierUtil::WorkpieceDrawModes mode, float& minimum, float& maximum)
{
    minimum = maximum = 0;
    const auto measureMoves = [&](const auto& measure)
    {
        minimum = qdvParameters::kNotSet;
        maximum = -qdvParameters::kNotSet;
        for (std::uint64_t i = 0; i < m_simulationList.GetMoveList().GetCount(); ++i)
        {
            const float value = measure(m_simulationList.GetMoveList().GetMoveUnsafe(i));
            minimum = std::min(minimum, value);
            maximum = std::max(maximum, value);
        }
    };
    Call(
        [&]
        {
            switch (mode)
            {
            case VerifierUtil::WDM_DEVIATION:
            case VerifierUtil::WDM_DEVIATION_OFFSETED:
                if (!m_workpiece)
                    return;
                m_gougeExcess.FillStockDeviation(*m_workpiece, m_simulationList, m_progressHandler);
                std::tie(minimum, maximum) = m_workpiece->GetDeviationExtent();
                return;
            case VerifierUtil::WDM_TOOL_PATH_SEGMENT_LENGTH:
                return measureMoves(GetLengthOfMove);
            case VerifierUtil::WDM_HEIGHT_CHANGE:
                return measureMoves(GetSlopeOfMove);
            case VerifierUtil::WDM_ORIENTATION_CHANGE:
                return measureMoves(GetOrientationChangeOfMove);
            case VerifierUtil::WDM_REMOVED_VOLUME:
                return measureMoves([](const qdvToolMove& move) { return std::max(0.0f, move.GetRemovedVolume()); });
            default:
                return;
            }
        });
}

void qdvEngine::SetMeshColor(float red, float green, float blue, float alpha)
{
    const qdvColorData color = qdvColorData::FromFloats(red, green, blue, alpha);
    if (color == m_view.visualizer.defaultColor)
        return;
    m_view.visualizer.defaultColor = color;
    ChangeLook();
}

void qdvEngine::GetMeshColor(float& red, float& green, float& blue, float& alpha)
{
    ToFloats(m_view.visualizer.defaultColor, red, green, blue, alpha);
}

void qdvEngine::SetCollisionColor(float red, float green, float blue, float alpha)
{
    m_view.visualizer.collisionColor = qdvColorData::FromFloats(red, green, blue, alpha);
}

void qdvEngine::SetSharpEdgeColor(float red, float green, float blue, float alpha)
{
    m_view.visualizer.edgeColor = qdvColorData::FromFloats(red, green, blue, alpha);
}

void qdvEngine::GetSharpEdgeColor(float& red, float& green, float& blue, float& alpha)
{
    ToFloats(m_view.visualizer.edgeColor, red, green, blue, alpha);
}

void qdvEngine::SetRenderOptions(const VerifierUtil::RenderOptions& options)
{
    if (options == m_parameters.m_renderOptions)
        return;
    m_parameters.m_renderOptions = options;
    ChangeLook();
}

void qdvEngine::GetRenderOptions(VerifierUtil::RenderOptions& options) const
{
    options = m_parameters.m_renderOptions;
}

void qdvEngine::SetShowColorEdges(bool show)
{
    VerifierUtil::RenderOptions options = m_parameters.m_renderOptions;
    options.ShowColorEdges = show;
    SetRenderOptions(options);
}

void qdvEngine::GetShowColorEdges(bool& show)
{
    show = m_parameters.m_renderOptions.ShowColorEdges;
}

/// 1 shows edges; returns the opposite mode.
int qdvEngine::SetMeshRenderMode(int mode)
{
    VerifierUtil::RenderOptions options = m_parameters.m_renderOptions;
    options.ShowEdges = mode == 1;
    SetRenderOptions(options);
    return 1 - mode;
}

void qdvEngine::SetProjectedCollisionColor(bool enable)
{
    m_parameters.m_collisionColorMode.m_projectedCollisionColor = enable;
}

void qdvEngine::GetProjectedCollisionColor(bool& enabled) const
{
    enabled = m_parameters.m_collisionColorMode.m_projectedCollisionColor;
}

void qdvEngine::SetMarkCollidingElementsOnly(bool enable)
{
    m_parameters.m_collisionColorMode.m_markCollidingElementsOnly = enable;
}

void qdvEngine::GetMarkCollidingElementsOnly(bool& enabled) const
{
    enabled = m_parameters.m_collisionColorMode.m_markCollidingElementsOnly;
}

void qdvEngine::SetCollisionColorMode(const VerifierUtil::qdvCollisionColorMode& mode)
{
    if (mode == m_parameters.m_collisionColorMode)
        return;
    m_parameters.m_collisionColorMode = mode;
    ChangeLook();
}

void qdvEngine::GetCollisionColorMode(VerifierUtil::qdvCollisionColorMode& mode)
{
    mode = m_parameters.m_collisionColorMode;
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetWorkpieceVisibility(bool visible)
{
    m_parameters.m_workpieceVisible = visible;
    return VerifierUtil::QDV_SUCCESS;
}

std::uint64_t qdvEngine::GetTrianglesDrawn() const
{
    return m_view.stockPicture ? m_view.stockPicture->GetTriangles().size() : 0;
}

void qdvEngine::ForceRedraw()
{
    ChangeLook();
    ++m_stockChangeCounter;
}

bool qdvEngine::IsOwnerDraw() const
{
    return true;
}

void qdvEngine::SetSectionPlane(Point normal, float distance, bool enable)
{
    SetPlane(m_view.section.planes[0], normal, distance, enable, "SetSectionPlane");
}

void qdvEngine::GetSectionPlane(Point& normal, float& distance, bool& enabled)
{
    GetPlane(m_view.section.planes[0], normal, distance, enabled);
}

void qdvEngine::SetSecondarySectionPlane(const Point& normal, const float& distance, const bool& enable)
{
    SetPlane(m_view.section.planes[1], normal, distance, enable, "SetSecondarySectionPlane");
}

void qdvEngine::GetSecondarySectionPlane(Point& normal, float& distance, bool& enabled)
{
    GetPlane(m_view.section.planes[1], normal, distance, enabled);
}

void qdvEngine::SetSectionParameters(
    const Point& color, const float& alpha, const bool& backFaceCulling, const bool& twoPlanes)
{
    m_view.section.color = qdvColorData::FromFloats(color.x, color.y, color.z, alpha);
    m_view.section.hasCaps = backFaceCulling;
    m_view.section.isWedge = twoPlanes;
}

void qdvEngine::GetSectionParameters(Point& color, float& alpha, bool& backFaceCulling, bool& twoPlanes)
{
    ToFloats(m_view.section.color, color.x, color.y, color.z, alpha);
    backFaceCulling = m_view.section.hasCaps;
    twoPlanes = m_view.section.isWedge;
}

void qdvEngine::SetToolColor(Point flute, Point shaft, Point arbor, Point holder, float alpha)
{
    const auto convert = [alpha](const Point& color)
    { return qdvColorData::FromFloats(color.x, color.y, color.z, alpha); };
    m_parameters.m_edgeColor = convert(flute);
    m_parameters.m_ncEdgeColor = convert(shaft);
    m_parameters.m_arborColor = convert(arbor);
    m_parameters.m_holderColor = convert(holder);
}

void qdvEngine::SetToolColor(float red, float green, float blue, float alpha)
{
    m_parameters.m_edgeColor = qdvColorData::FromFloats(red, green, blue, alpha);
}

void qdvEngine::SetToolVisibility(bool visible)
{
    m_parameters.m_toolVisible = visible;
}

void qdvEngine::SetCustomToolDrawingPosition(const Frame& position)
{
    m_view.customToolPosition = position;
}

void qdvEngine::EnableCustomToolDrawingPosition(bool enable)
{
    m_view.drawsCustomTools = enable;
}

void qdvEngine::SetCustomToolDrawing(ToolPointer tool)
{
    m_view.customTool = misc::MakeAutoPointer<qdvTool>(tool, qdvTool::kNotInList);
}

void qdvEngine::SetCustomTools(const std::vector<VerifierUtil::qdSetCustomToolParameters>& tools)
{
    std::vector<qdvView::CustomTool> customTools;
    for (const VerifierUtil::qdSetCustomToolParameters& tool : tools)
        customTools.push_back(
            {misc::MakeAutoPointer<qdvTool>(tool.tool, qdvTool::kNotInList, tool.customId), tool.position});
    m_view.customTools = std::move(customTools);
}

/// The whole stock is one group, which comes again whenever something about it has changed.
void qdvEngine::Render(VerifierUtil::qdvAbstractRendererBase* renderer)
{
    if (!renderer)
        return Draw();
    Call(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::Render");
            if (!m_workpiece)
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
            if (m_view.informedRenderer == renderer)
                return;
            const Picture& picture = m_view.stockPicture->GetTriangles();
            SendPicture(picture, m_view.edges, m_view.visualizer.edgeColor,
                VertexAttributes(
                    picture, *m_workpiece, m_simulationList, m_parameters.m_renderOptions.requestedAttributes),
                *renderer);
            m_view.informedRenderer = renderer;
        });
}

/// Whoever draws the host's picture mustn't fail with it: what goes wrong is logged, and the rest is left out.
void qdvEngine::Draw()
{
    Call(
        [&]
        {
            const qdvScopedDurationLog duration("Verifier::qdvEngine::Draw");
            if (!platform::HasCurrentOpenGLContext())
            {
                LogLine() << "Warning: cannot draw stock without valid context in Draw() call!";
                return;
            }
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
    if (!m_parameters.m_workpieceVisible || qdDebugSettings::GetTurnWorkpieceOff() || !m_workpiece)
        return;
    UpdateStockPicture();
    m_view.informedRenderer = nullptr; // a host that returns to its own renderer gets the whole stock again
    if (m_view.textures && m_view.visualizer.ShowsTextures())
        m_view.textures->Draw(m_view.section);
    else
        OpenGLOutput::DrawSection(m_view.stockPicture->GetTriangles(), m_view.section);
    OpenGLOutput::DrawEdges(m_view.edges, m_view.visualizer.edgeColor, m_view.section);
}

void qdvEngine::UpdateStockPicture()
{
    constexpr std::uint32_t kUpToDate = 1;
    constexpr std::uint32_t kStockChanged = 2;
    m_fineParts.Update(*m_workpiece);
    if (!m_fineParts.TakeNews() && m_view.stockPicture && m_parameters.GetDisplayUpdateLevel() <= kUpToDate)
        return;
    if (m_view.visualizer.ShowsDeviation())
        m_gougeExcess.FillStockDeviation(*m_workpiece, m_simulationList, m_progressHandler);
    const bool showsChunks =
        m_view.visualizer.drawMode == VerifierUtil::WDM_CHUNKS || !m_chunkDetection.GetHiddenChunks().empty();
    if (showsChunks)
        BringChunksUpToDate();
    const bool hasOtherColors = !m_view.stockPicture || m_parameters.GetDisplayUpdateLevel() > kStockChanged ||
                                m_view.visualizer.ShowsDeviation() || showsChunks;
    if (!m_view.stockPicture)
        m_view.stockPicture.emplace();
    m_view.stockPicture->Update(*m_workpiece, m_fineParts, m_view.visualizer,
        {m_simulationList, m_gougeExcess.GetTargets(), m_parameters.m_gougeExcessSettings.m_deviationOffset,
            m_parameters.m_collisionColorMode, m_chunkDetection.GetHiddenChunks()},
        hasOtherColors);
    if (m_view.textures && m_view.visualizer.ShowsTextures())
    {
        const qdvExtFieldWorkpiece* const stock = FindExtendedStock();
        const bool isTurned = stock && stock->GetSpindleState().IsOn();
        m_view.textures->SetPicture(m_view.stockPicture->GetTriangles(),
            isTurned ? std::optional<int>(stock->GetSpindleState().GetTurningAxis()) : std::nullopt);
    }
    m_view.edges = m_view.stockPicture->FindEdges(m_parameters.m_renderOptions);
    m_view.informedRenderer = nullptr;
    m_parameters.InvalidateDisplay(qdvParameters::DisplayEvent::Drawn);
}

void qdvEngine::SetTextureHandler(VerifierUtil::qdCutMaterialTextureHandlerParameters* parameters)
{
    m_view.textures.reset();
    if (parameters)
        m_view.textures.emplace(*parameters);
    ChangeLook();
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
    const qdvToolList& tools = m_simulationList.GetToolList();
    for (std::uint64_t i = m_simulationPlayer.GetActiveToolBase(); i < tools.GetCount(); ++i)
        DrawTool(tools.GetTool(i), m_simulationPlayer.GetActiveToolPos(i));
}

void qdvEngine::DrawCollisionMeshes()
{
    if (!m_parameters.m_drawCollisionMeshes && !qdDebugSettings::GetDrawCollisionMeshes())
        return;
    m_meshCollisionChecker.VisitEnabledMeshes(
        [](const cadcam::qdTMesh<float>& mesh, const qdvColorData& color, const Frame& placement)
        { OpenGLOutput::Draw(MakePicture(mesh, color), placement); });
}
} // namespace Verifier
