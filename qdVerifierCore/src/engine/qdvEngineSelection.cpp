/*
 * Turns a pixel or a position in space into a point of the stock's surface and tells its normal,
 * move, tool, deviation and chunk. Picks by pixel first go through FindPointOnScreen, which works
 * on the last picture; the place and a reach that depends on the pixel size then go to
 * DescribeSurface. That one brings the stock up to date, searches the shown stock and fills the
 * outputs. Select also hands its result to ActOnPick, where the selection mode decides what
 * happens, while the SelectSurfaceInfo functions only report. With a positive setting
 * `SelectClipDisplay`, picks by pixel limit the picture instead.
 */
#include "foundation/streams/qdLogger.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/rendering/GetShownSpace.h"
#include "qdVerifierCore/src/rendering/ShowsCollision.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdverifiermath/Normalize.h"
#include "qdverifiermath/qdMatrix.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <array>
#include <numbers>
#include <set>

/// Picking in the picture, and questions about points of the surface.
namespace Verifier
{
namespace
{
using Mode = VerifierUtil::SelectionMode;
using Point = cadcam::qdTPoint3d<float>;

// Lets callers pass null for outputs they don't want. Both arguments take part in deducing T, so
// the value must have exactly the output's type; hence the float literal and the cast to int in
// the calls below.
template <class T>
void Set(T* output, const T& value)
{
    if (output)
        *output = value;
}

// Puts the rows one after another on a single line, as in "[(a, b, c, d) (e, f, g, h) ...]".
misc::qdstring ToText(const cadcam::qdMatrix<float, 4, 4>& matrix)
{
    misc::qdstring text = L"[";
    for (int row = 0; row < 4; ++row)
    {
        text += row == 0 ? L"(" : L" (";
        for (int column = 0; column < 4; ++column)
            text += misc::ToString(matrix(row, column), 5) + (column < 3 ? L", " : L")");
    }
    return text + L"]";
}

// The distance goes from the place that was asked for to the surface that was found, so it shows
// how far the search has moved the point.
void LogPick(const cadcam::qdTPoint3d<float>& picked, const SurfacePoint& found, const qdvToolMove* move)
{
    const qdvVertexData& data = found.data;
    const auto [x, y, z] = found.place;
    const auto [normalX, normalY, normalZ] = cadcam::Normalize(data.normal);
    LogLine() << "WorldSystem: [" << x << ", " << y << ", " << z << "], dist: " << Length(picked - found.place);
    LogLine() << "Normal: [" << normalX << ", " << normalY << ", " << normalZ << "]";
    // This line has a name so that either branch and the chunk id below can add to the same line.
    const LogLine line;
    if (move)
        line << "moveIdx: " << data.GetMove() << ", moveId: " << move->GetParameters().moveId
             << ", toolIdx: " << move->GetParameters().cutToolIndex;
    else
        line << "not cut";
    line << ", chunkId: " << data.chunkId;
}

/// How far from a picked point the surface may be.
float GetPickReach(const qdvWorkpiece& shown, float pixelSize)
{
    constexpr float kMargin = 1.1f;
    constexpr float kPixels = 2; // within a pixel, a steep surface has very different depths
    // With a precision of 0.2 and pixels of 0.05, the stock decides: max(0.1, 0.22) is 0.22.
    // Zoomed out to pixels of 0.5, the picture decides and the reach is 1.
    return std::max(kPixels * pixelSize, kMargin * shown.GetPrecision());
}

/// Pictures show the round body that a spinning stock sweeps. The stock itself reaches a place there only at some
/// angles, as mills may have cut it at others. So the place is turned in steps that are short enough to find it: one
/// nail distance, or more where the surface may be far away, as each look takes long there.
std::optional<SurfacePoint> FindPointOfSpinning(const qdvWorkpiece& stock, const Point& place, float reach)
{
    const Point axis = util::FromNewZ(stock.GetSpindleState().GetTurningAxis(), Point(0, 0, 1));
    const float radius = std::min(stock.GetMaxExtent(), Length(Cross(axis, place))); // places may be anywhere
    const float step = std::max(stock.GetPrecision(), reach / 2);
    // Rounding up keeps the arc between two looks within the step. A radius of 50 and a step of
    // 0.5 give 628 + 1 = 629 looks, 0.57 degrees apart. A place on the axis has radius 0 and still
    // gets one look.
    const int count = static_cast<int>(2 * std::numbers::pi_v<float> * radius / step) + 1;
    for (int i = 0; i < count; ++i)
    {
        const auto turn = MATH::Quaternion<float>::FromAxisAngle(360.0f * i / count, axis);
        std::optional<SurfacePoint> found = FindSurfacePoint(stock, turn.Rotate(place), reach);
        if (!found)
            continue;
        // The hit lies where the turned place was, so place and normal are turned back to the side
        // of the stock where the user has picked.
        found->place = turn.Conjugated().Rotate(found->place);
        found->data.normal = turn.Conjugated().Rotate(found->data.normal);
        // The first angle with a hit ends the search, so this point is not necessarily the nearest
        // one of the whole turn.
        return found;
    }
    return std::nullopt;
}

/// Looks for the surface that pictures show near a place. Finer parts may have what is too thin for the stock's own
/// nails.
std::optional<SurfacePoint> FindShownPoint(
    const qdvWorkpiece& stock, const FineParts& fineParts, const Point& place, float reach)
{
    if (IsShownSpinning(stock))
        return FindPointOfSpinning(stock, place, reach);
    std::optional<SurfacePoint> found = FindSurfacePoint(stock, place, reach);
    for (const FineParts::Part& part : fineParts.Get())
    {
        // Tested at the start of each round, so a hit in the stock itself wins over the finer
        // parts, and the first part with a hit wins over later ones.
        if (found)
            break;
        // The box has shrunk to the picked place, which asks whether the picture shows this part
        // right there.
        if (!fineParts.Shows(part, {place, place}))
            continue;
        found = FindSurfacePoint(*part.stock, place, reach);
        // The chunk is looked up in the stock itself, at the place found, and replaces what the
        // finer part says.
        if (found)
            found->data.chunkId = FindSurfaceData(stock, found->place, found->data.normal).chunkId;
    }
    return found;
}
} // namespace

// The check stands before the assignment, so a refused zoom mode leaves the earlier mode in place.
void qdvEngine::SetSelectionMode(VerifierUtil::SelectionMode mode)
{
    if ((mode == Mode::ZoomBoxCorner || mode == Mode::ZoomIn) && m_parameters.GetNoCutHistory())
        CurrentSimulation::RefuseWithoutCutHistory("SetSelectionMode");
    m_view.selectionMode = mode;
}

/// The point under a pixel of the last picture, and how near to it the surface must be.
std::optional<OpenGLOutput::ScreenPoint> qdvEngine::FindPointOnScreen(int x, int y) const
{
    std::optional<OpenGLOutput::ScreenPoint> found;
    // A result implies that there is a stock. Select and SelectSurfaceInfo rely on this when they
    // dereference the shown stock after a successful call. A hidden workpiece is passed as null.
    if (m_stock && m_view.lastView)
        found = OpenGLOutput::FindPoint(
            *m_view.lastView, x, y, m_parameters.m_workpieceVisible ? m_display.GetLast() : nullptr, m_view.section);
    if (!found)
        LogLine() << "GetPos returned false for (" << x << "/" << y << ")";
    return found;
}

/// Fills all outputs that aren't null. If the surface is too far away, it returns false and changes nothing.
bool qdvEngine::DescribeSurface(const Point& position, float reach, Point* point, Point* normal, float* moveId,
    float* deviation, int* partId, int* toolId, qdvVertexData& data)
{
    if (!m_stock)
        return false;
    m_chunks.PrepareIds();
    m_stock.CatchUp(); // all picks tell whether there is a chunk
    // Only callers that ask for the part pay for this step, which is why Select passes null in
    // most modes.
    if (partId)
        m_chunks.BringUpToDate();
    qdvWorkpiece& shown = *GetShownWorkpiece();
    const std::optional<SurfacePoint> found = FindShownPoint(shown, m_display.UpdateFineParts(), position, reach);
    if (!found)
        return false;
    // Written only after a hit, so that the caller's data keeps its defaults otherwise.
    // SelectSurfaceInfo3d reads them even then.
    data = found->data;

    const qdvToolMove* const move = m_simulation.GetList().FindMoveOfNail(data.GetMove());
    // Moves below the loaded count get no id of their own. With a count of 100, a nail cut by move
    // 40 reports moveId -1 but still its tool, while move 120 reports both.
    const bool isOwnMove = move && static_cast<std::uint32_t>(data.GetMove()) >= m_parameters.m_loadedStockMoveCount;
    Set(point, found->place);
    Set(normal, cadcam::Normalize(data.normal));
    Set(moveId, isOwnMove ? move->GetParameters().moveId : -1.0f);
    // Negative chunk ids are reported as part 0. Callers that must tell the two cases apart read
    // data.chunkId instead.
    Set(partId, std::max(0, data.chunkId));
    Set(toolId, move ? m_simulation.GetList().GetCustomToolId(move->GetParameters()) : -1);
    m_gougeExcess.PrepareForStock(shown);
    // The excess stored with the surface counts only once it has been measured for this stock.
    // Otherwise it is replaced before the deviation is measured and before callers see the data.
    if (!m_gougeExcess.HasMeasured(shown))
        data.gougeExcess = qdvVertexData::kNone;
    if (deviation)
        *deviation = m_gougeExcess.MeasurePoint(shown, found->place, data);
    LogPick(position, *found, move);
    return true;
}

// The matrix is only logged, and so are the values that deviation and moveId have on entry.
// Returns true only if a surface was found and ActOnPick has run.
bool qdvEngine::Select(
    int x, int y, Point& point, float& deviation, float& moveId, const cadcam::qdMatrix<float, 4, 4>& projection)
{
    constexpr std::uint16_t kDigits = 5;
    GetLogger() << L"qdvEngine::Select x=" << misc::ToString(x) << L" y = " << misc::ToString(y) << L" deviation = "
                << misc::ToString(deviation, kDigits) << L" moveId = " << misc::ToString(moveId, kDigits)
                << L" matrix = " << ToText(projection) << misc::qdEndOfLine();

    const auto screenPoint = FindPointOnScreen(x, y);
    // Comes before the test for a missing point, as a pick beside the stock must also be able to
    // switch the limit off.
    if (qdDebugSettings::GetSelectClipDisplay() > 0)
        return ToggleClipDisplay(screenPoint, point);
    if (!screenPoint)
        return false;
    constexpr std::array kModesWithPart{Mode::MeasurementPoint, Mode::PartPoint, Mode::KeepChunk, Mode::RemoveChunk};
    const bool needsPart = std::ranges::count(kModesWithPart, m_view.selectionMode) > 0;
    const float reach = GetPickReach(*m_stock.GetShown(), screenPoint->pixelSize);
    MeasuredPoint picked;
    if (!DescribeSurface(screenPoint->place, reach, &point, &picked.direction, &moveId, &deviation,
            needsPart ? &picked.part : nullptr, &picked.tool, picked.data))
        return false;
    picked.place = point;
    picked.moveId = moveId;
    picked.deviation = deviation;
    picked.isCollision = ShowsCollision(
        picked.data, m_simulation.GetList().FindMoveOfNail(picked.data.GetMove()), m_parameters.m_collisionColorMode);
    ActOnPick(picked);
    return true;
}

/// With the setting `SelectClipDisplay`, picking a point limits the picture to this number of cells around it. The next
/// pick shows everything again.
bool qdvEngine::ToggleClipDisplay(const std::optional<OpenGLOutput::ScreenPoint>& picked, Point& place)
{
    // Clearing comes first, as its result tells whether a limit was set. Only if there was none
    // does the pick set a new one.
    if (SetPickedSpace({}))
        LogLine() << "ClipDisplay Selection off";
    else if (picked)
    {
        LogLine() << "ClipDisplay Selection On:";
        place = picked->place;
        const int cells = qdDebugSettings::GetSelectClipDisplay();
        geom::TAlignedBox3<float> space{place, place};
        for (int axis = 0; axis < 3; ++axis)
        {
            const VerifierUtil::qdFieldCoordinateScaling& scaling = m_stock->GetScaling()[axis];
            const float margin = 0.001f * scaling.spacing;
            const float cell = std::floor((place[axis] - scaling.start) / scaling.spacing);
            // Limits lie on cell borders, 2 * cells - 1 cells apart. With start 0, spacing 0.5 and
            // a place at 1.3, the cell is 2. One cell gives 1 to 1.5, two cells give 0.5 to 2,
            // both widened by the margin of 0.0005, which keeps rounding from losing the border
            // itself.
            space.min[axis] = (cell - cells + 1) * scaling.spacing + scaling.start - margin;
            space.max[axis] = (cell + cells) * scaling.spacing + scaling.start + margin;
        }
        for (const auto& [end, corner] : {std::pair("Min", space.min), std::pair("Max", space.max)})
            for (int axis = 0; axis < 3; ++axis)
                LogLine() << "Display" << end << "XYZ"[axis] << "=" << corner[axis];
        SetPickedSpace(space);
    }
    m_display.ChangeLook();
    // False even when a place was picked, so callers hand on that no surface was described.
    return false;
}

void qdvEngine::ActOnPick(const MeasuredPoint& point)
{
    constexpr float kSamePlace = 0.1f; // as a share of the distance between nails
    const float sameReach = kSamePlace * m_parameters.m_stocks.GetNext().precision;
    switch (m_view.selectionMode)
    {
    case Mode::MeasurementPoint:
        return TogglePoint(m_view.measurements.points, point, sameReach);
    case Mode::PartPoint:
        return TogglePoint(m_view.partPoints, point, sameReach);
    case Mode::MeasurementDistance:
        return m_view.measurements.PickDistance(point, sameReach);
    case Mode::ZoomBoxCorner:
        return m_view.zoomBox.PickCorner(point.place);
    case Mode::ZoomIn:
        return ZoomToVisible();
    case Mode::KeepChunk:
    case Mode::RemoveChunk:
        // A surface without a chunk leaves the stock as it is. The same id serves both modes:
        // KeepChunk deletes the others, RemoveChunk this one.
        if (const std::int32_t id = point.data.chunkId; id != qdvVertexData::kNone)
            DeleteChunks([id] { return std::set{id}; },
                m_view.selectionMode == Mode::KeepChunk ? ChunkSelection::AllOthers : ChunkSelection::These);
        return;
    case Mode::PickOnly:
        return;
    }
}

bool qdvEngine::SelectSurfaceInfo(int x, int y, const cadcam::qdMatrix<float, 4, 4>&, Point* point, Point* normal,
    float* moveId, float* deviation, int* partId, int* toolId)
{
    GetLogger() << L"qdvEngine::SelectSurfaceInfo x=" << misc::ToString(x) << L" y = " << misc::ToString(y)
                << misc::qdEndOfLine();

    const auto screenPoint = FindPointOnScreen(x, y);
    // The picked place ends in a local variable here, so the host's outputs stay unchanged while
    // the limit is toggled.
    if (Point place; qdDebugSettings::GetSelectClipDisplay() > 0)
        return ToggleClipDisplay(screenPoint, place);
    qdvVertexData data;
    // The order matters: without a screen point, neither it nor the shown stock may be
    // dereferenced.
    return screenPoint && DescribeSurface(screenPoint->place, GetPickReach(*m_stock.GetShown(), screenPoint->pixelSize),
                              point, normal, moveId, deviation, partId, toolId, data);
}

// Takes the reach from the host instead of a pixel size. If nothing is found, the outputs up to
// toolId stay unchanged, but those from isCut on are still filled, from default data. Hosts must
// look at the result first.
bool qdvEngine::SelectSurfaceInfo3d(const Point& position, Point* point, Point* normal, float* moveId, float* deviation,
    int* partId, int* toolId, bool* isCut, bool* flagged, int* targetId, bool* hasDeviation, bool* hasChunk,
    float maxAllowedDistance)
{
    qdvVertexData data;
    const bool isFound =
        DescribeSurface(position, maxAllowedDistance, point, normal, moveId, deviation, partId, toolId, data);
    const qdvToolMove* const move = m_simulation.GetList().FindMoveOfNail(data.GetMove());
    Set(isCut, move != nullptr);
    Set(flagged, ShowsCollision(data, move, m_parameters.m_collisionColorMode));
    Set(targetId, static_cast<int>(data.GetDeviationTarget()));
    Set(hasDeviation, data.HasDeviation());
    Set(hasChunk, data.chunkId != qdvVertexData::kNone);
    return isFound;
}
} // namespace Verifier
