/*
 * Stores what decides the look of the picture: draw mode, render options, section planes, tool
 * colours and custom tools. The values lie in m_view or m_parameters, and where a picture becomes
 * outdated here, m_display.ChangeLook() is told. FindDrawMode supplies the entry of a draw mode,
 * which says whether the mode needs the cut history and how it measures a move. SetDrawMode, the
 * retreat to solid drawing and the colour extent all rest on that entry. The edge switches change
 * a copy of the render options and hand it to SetRenderOptions.
 */
#include "foundation/qdException.h"
#include "qdVerifierCore/src/engine/RequireNumber.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>
#include <tuple>

/// What pictures show, and in which colours.
namespace Verifier
{
namespace
{
/// The smallest and the largest value of all moves that have touched the stock.
std::pair<float, float> MeasureMoves(const qdvMoveList& moves, float (*measure)(const qdvToolMove&))
{
    // If no touched move yields a value, the pair comes back as kNotSet and its negative, not as
    // zeros.
    float minimum = qdvParameters::kNotSet;
    float maximum = -qdvParameters::kNotSet;
    for (std::uint64_t i = 0; i < moves.GetCount(); ++i)
        if (const qdvToolMove& move = moves.GetMoveUnsafe(i); move.GetState() & qdvToolMove::Touched)
            if (const float value = measure(move); value != kNotMeasured)
            {
                minimum = std::min(minimum, value);
                maximum = std::max(maximum, value);
            }
    return {minimum, maximum};
}
} // namespace

// Falls back to solid drawing and to plain picking where the current modes depend on the cut
// history, and stops the automatic refinement. Modes that can do without the history stay as they
// are.
void qdvEngine::LeaveModesOfCutHistory()
{
    using Selection = VerifierUtil::SelectionMode;
    if (FindDrawMode(m_view.visualizer.drawMode).needsCutHistory)
        SetDrawMode(VerifierUtil::WDM_SOLID);
    if (m_view.selectionMode == Selection::ZoomBoxCorner || m_view.selectionMode == Selection::ZoomIn)
        m_view.selectionMode = Selection::PickOnly;
    StopAutoRefine();
}

void qdvEngine::SetDrawMode(VerifierUtil::WorkpieceDrawModes mode)
{
    // Checked before the mode is stored and before the comparison with the current mode, so asking
    // again for a mode that is already active is checked too.
    if (FindDrawMode(mode).needsCutHistory && m_parameters.GetNoCutHistory())
        CurrentSimulation::RefuseWithoutCutHistory("SetDrawMode");
    if (mode == kMoveColors)
        LogLine() << "qdvEngine::SetDrawMode(9999";
    if (mode == m_view.visualizer.drawMode)
        return;
    m_view.visualizer.drawMode = mode;
    // With this setting the new mode is stored all the same, but the picture isn't told about it
    // here.
    if (!m_parameters.m_experimentalSettings.m_suppressRedrawOnWorkpieceDrawModeChange)
        m_display.ChangeLook();
}

void qdvEngine::GetColorSchemeExtent(VerifierUtil::WorkpieceDrawModes mode, float& minimum, float& maximum)
{
    // The extent stays 0 to 0 if the mode measures nothing or if a deviation is wanted without a
    // stock. Both deviation modes share the entry of WDM_DEVIATION.
    minimum = maximum = 0;
    const bool measuresStock = mode == VerifierUtil::WDM_DEVIATION || mode == VerifierUtil::WDM_DEVIATION_OFFSETED;
    const DrawMode& drawMode = FindDrawMode(measuresStock ? VerifierUtil::WDM_DEVIATION : mode);
    if (!measuresStock && !drawMode.measure)
        return;

    if (measuresStock)
    {
        if (!m_stock)
            return;
        // Must come before the next line, which reads the extent of the deviation from the stock.
        m_gougeExcess.FillStockDeviation(*m_stock);
        std::tie(minimum, maximum) = m_stock->GetDeviationExtent();
    }
    else
        std::tie(minimum, maximum) = MeasureMoves(m_simulation.GetList().GetMoveList(), drawMode.measure);
    LogLine() << drawMode.name << " (" << minimum << " <=" << maximum << ") ";
}

void qdvEngine::SetShowColorEdges(bool show)
{
    VerifierUtil::RenderOptions options = m_parameters.m_renderOptions;
    options.ShowColorEdges = show;
    SetRenderOptions(options);
}

/// 1 shows edges. Returns the opposite mode.
int qdvEngine::SetMeshRenderMode(int mode)
{
    // Mode 1 turns the edges on and returns 0, mode 0 turns them off and returns 1, so a host can
    // toggle by passing the last result back. Other numbers count as "no edges".
    VerifierUtil::RenderOptions options = m_parameters.m_renderOptions;
    options.ShowEdges = mode == 1;
    SetRenderOptions(options);
    return 1 - mode;
}

void qdvEngine::ForceRedraw()
{
    // The chunks are told that the stock has changed although no move has cut it, so that what
    // they derive from it is renewed along with the look.
    m_display.ChangeLook();
    m_chunks.OnStockChanged();
}

// Makes the setter and the getter of one plane. The bodies use the names normal, distance and
// enable, so each parameter list must use them too; it is variadic because it contains commas. The
// normal is stored as given and scaled to length 1 when read: (0, 0, 2) comes back as (0, 0, 1). A
// zero vector is refused because that division would have no result.
#define QD_PLANE(Plane, index, ...)                                                                                    \
    void qdvEngine::Set##Plane(__VA_ARGS__)                                                                            \
    {                                                                                                                  \
        if (normal == Point())                                                                                         \
            misc::ThrowException("Set" #Plane " called with zero length normal direction vector.");                    \
        m_view.section.planes[index] = {normal, distance, enable};                                                     \
    }                                                                                                                  \
    void qdvEngine::Get##Plane(Point& normal, float& distance, bool& enabled)                                          \
    {                                                                                                                  \
        const OpenGLOutput::SectionPlane& plane = m_view.section.planes[index];                                        \
        normal = plane.normal / Length(plane.normal);                                                                  \
        distance = plane.distance;                                                                                     \
        enabled = plane.isEnabled;                                                                                     \
    }
QD_PLANE(SectionPlane, 0, Point normal, float distance, bool enable)
QD_PLANE(SecondarySectionPlane, 1, const Point& normal, const float& distance, const bool& enable)
#undef QD_PLANE

void qdvEngine::SetSectionParameters(const Point& color, const float& alpha, const bool& hasCaps, const bool& isWedge)
{
    m_view.section.color = qdvColorData::FromFloats(color.x, color.y, color.z, alpha);
    m_view.section.hasCaps = hasCaps;
    m_view.section.isWedge = isWedge;
}

void qdvEngine::GetSectionParameters(Point& color, float& alpha, bool& hasCaps, bool& isWedge)
{
    // tuple_cat turns the tuple-like result of ToFloats() into a std::tuple, which std::tie can be
    // assigned from.
    std::tie(color.x, color.y, color.z, alpha) = std::tuple_cat(m_view.section.color.ToFloats());
    hasCaps = m_view.section.hasCaps;
    isWedge = m_view.section.isWedge;
}

void qdvEngine::SetToolColor(Point flute, Point shaft, Point arbor, Point holder, float alpha)
{
    const auto convert = [alpha](const Point& color)
    { return qdvColorData::FromFloats(color.x, color.y, color.z, alpha); };
    // The order must match that of the members of m_toolColors: flute, shaft, arbor, holder. The
    // four share one alpha.
    m_parameters.m_toolColors = {convert(flute), convert(shaft), convert(arbor), convert(holder)};
}

void qdvEngine::SetCustomToolDrawingPosition(const Frame& position)
{
    RequireNumber("SetCustomToolDrawingPosition", position);
    m_view.customToolPosition = position;
}

void qdvEngine::SetCustomTools(const std::vector<VerifierUtil::qdSetCustomToolParameters>& tools)
{
    // The new list is built aside and moved into the view at the end, so an exception in the loop
    // leaves the former tools in place. An empty input removes the custom tools.
    std::vector<qdvView::CustomTool> customTools;
    for (const VerifierUtil::qdSetCustomToolParameters& tool : tools)
    {
        RequireNumber("SetCustomTools", tool.position);
        customTools.push_back(
            {misc::MakeAutoPointer<qdvTool>(tool.tool, qdvTool::kNotInList, tool.customId), tool.position});
    }
    m_view.customTools = std::move(customTools);
}
} // namespace Verifier
