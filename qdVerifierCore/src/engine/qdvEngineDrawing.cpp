/*
 * Draws the scene with OpenGL, or passes the surface on to a renderer that the host supplies.
 * Render turns to Draw when it gets no renderer. Draw stores the current view first, because the
 * labels and the zoom box read it from m_view afterwards, and then draws the bodies, the labels,
 * the zoom box and the debug shapes in this order. What is visible, and in which colour, comes
 * from the parameters, the view and the debug settings.
 */
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdException.h"
#include "platform/qdOpenGLContext.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "settings/qdDebugSettings.h"

/// Pictures of the stock, the tool and all else that the host sees.
namespace Verifier
{
namespace
{
using Frame = MATH::Frame<float>;

void DrawTool(const qdvParameters& parameters, const qdvTool& tool, const Frame& position)
{
    // The index of the part picks both the colour and the layer, so the two stay in step for an
    // element.
    for (const qdvToolElement& element : tool.GetElements())
    {
        const auto part = ToIndex(element.GetType());
        // Layers decide which part is visible where an insert and its holder coincide.
        const auto layer = static_cast<OpenGLOutput::Layer>(part);
        OpenGLOutput::Draw(MakePicture(element.GetMesh(), parameters.m_toolColors[part]), position, layer);
    }
}

void DrawTools(const qdvParameters& parameters, const qdvView& view, const CurrentSimulation& simulation)
{
    // The debug setting wins over the parameter: a hidden tool is still drawn while it is on.
    if (!parameters.m_toolVisible && !qdDebugSettings::GetAlwaysDrawTool())
        return;
    // A single custom tool takes precedence over the list of custom tools below.
    if (view.drawsCustomTools && view.customTool)
        return DrawTool(parameters, *view.customTool, view.customToolPosition);
    if (view.drawsCustomTools)
    {
        if (view.customTools.empty())
            LogLine() << "No tool avail for custom draw! Aborting draw";
        for (const qdvView::CustomTool& customTool : view.customTools)
            DrawTool(parameters, *customTool.tool, customTool.position);
        // Leaves even if the list was empty, so that the tools of the simulation don't appear in
        // place of custom ones.
        return;
    }
    const qdvToolList& tools = simulation.GetList().GetToolList();
    // Starts at the base of the active tool and skips tools that haven't moved.
    for (std::uint64_t i = simulation.GetPlayer().GetActiveToolBase(); i < tools.GetCount(); ++i)
        if (simulation.HasMoved(i))
            DrawTool(parameters, tools.GetTool(i), simulation.GetPlayer().GetActiveToolPos(i));
}

void DrawFixtures(const qdvParameters& parameters, const qdvMeshCollisionChecker& fixtures)
{
    if (parameters.m_drawCollisionMeshes || qdDebugSettings::GetDrawCollisionMeshes())
        fixtures.VisitShownMeshes(
            [](const cadcam::qdTMesh<float>& mesh, const qdvColorData& color, const Frame& placement)
            { OpenGLOutput::Draw(MakePicture(mesh, color), placement); });
}

void DrawZoomBox(const qdvView& view)
{
    const auto& [corner, oppositeCorner] = view.zoomBox;
    // Until the opposite corner is known, the first one stands for both, and the box shrinks to a
    // point.
    if (view.selectionMode == VerifierUtil::SelectionMode::ZoomBoxCorner && corner)
        OpenGLOutput::DrawWireBox(*view.lastView, *corner, oppositeCorner.value_or(*corner));
}
} // namespace

/// Sends the surface to a host that draws it itself. Later calls only send what has changed.
void qdvEngine::Render(VerifierUtil::qdvAbstractRendererBase* renderer)
{
    if (!renderer)
        return Draw();

    const qdvScopedDurationLog duration("Verifier::qdvEngine::Render");
    m_view.section = {};
    if (!m_stock)
        return m_display.SendTo(*renderer);
    try
    {
        m_display.Update();
    }
    catch (const qdAbortedOperationException&)
    {
        LogLine() << "qdvEngine::Render() - User requested abort";
        // An abort leaves before SendTo, so this call sends nothing from an update that was cut
        // short.
        return ThrowIfAborted();
    }
    m_display.SendTo(*renderer);
}

/// Draws with OpenGL. Errors are logged and not thrown; the rest of the picture is then left out.
void qdvEngine::Draw()
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::Draw");
    if (!platform::HasCurrentOpenGLContext())
    {
        LogLine() << "Warning: cannot draw stock without valid context in Draw() call!";
        return;
    }
    OpenGLOutput::RequireView();
    m_view.lastView = OpenGLOutput::GetCurrentView();
    try
    {
        // The guard is local to the try block. Its destructor therefore runs before a handler
        // below does, also when drawing throws.
        const OpenGLStateGuard state;
        DrawAll();
        DrawLabels();
        DrawZoomBox(m_view);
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
    catch (...)
    {
        LogLine() << "qdvEngine::Draw() - Unknown exception has occurred in qdvEngine::Draw()";
    }
    OpenGLOutput::CheckErrors();
    ThrowIfAborted();
}

void qdvEngine::DrawAll()
{
    const auto drawTargets = [this]
    {
        if (m_parameters.m_targetsVisible)
            m_targetPictures.Draw(m_gougeExcess.GetTargets(), m_parameters.m_targetVisible);
    };
    if (!OpenGLOutput::IsBlending())
    {
        m_display.Draw();
        drawTargets();
        DrawTools(m_parameters, m_view, m_simulation);
        DrawFixtures(m_parameters, m_meshCollisionChecker);
        return;
    }
    // Transparent bodies have to be blended over what is already in the picture, so opaque ones go
    // first. A body is drawn only in the pass that matches its colour.
    for (const bool isOpaque : {true, false})
    {
        OpenGLOutput::BeginPass(isOpaque);
        if (m_view.visualizer.defaultColor.IsOpaque() == isOpaque)
            m_display.Draw();
        if (m_parameters.m_targetColor.IsOpaque() == isOpaque)
            drawTargets();
        // The holder's colour decides for the whole tool, whatever the colours of its other parts
        // are.
        if (m_parameters.m_toolColors[ToIndex(qdvToolElementType::Holder)].IsOpaque() == isOpaque)
            DrawTools(m_parameters, m_view, m_simulation);
    }
}
} // namespace Verifier
