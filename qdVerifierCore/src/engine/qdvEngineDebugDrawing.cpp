/*
 * Adds shapes to the host's picture that show the inner state of the simulation, as far as the
 * debug settings ask for them. `DrawDebugShapes` collects them in a local group, which is built
 * anew for each picture, so nothing stays from an earlier state. The helpers before it only fill
 * the group that they get or work out texts, colours and shares for it. Drawing comes at the end:
 * first this group, then those that `VisitAll` reaches, then the shapes of the overlay.
 */
#include "foundation/ClassicStream.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/rendering/AddNailShapes.h"
#include "qdVerifierCore/src/rendering/GetColorOfFactor.h"
#include "qdVerifierCore/src/rendering/GetShownSpace.h"
#include "qdVerifierCore/src/rendering/OpenGLDebugDrawing.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <sstream>

/// Debug drawings that settings add to the host's picture.
namespace Verifier
{
namespace
{
using Group = qdvDebugDrawGroup;

std::wstring DescribePart(const VerifierUtil::qdvToolElementBehavior& behavior)
{
    std::wstring text;
    if (behavior.RemovesMaterial)
        text += L", cuts";
    if (behavior.IsCollisionChecked)
        text += L", checked";
    if (behavior.IsSafetyDistanceChecked)
        text += L", safety checked";
    // Each word brings its separator along, and the first one is cut off here: ", cuts, checked"
    // becomes "cuts, checked". An empty text must be returned before that, as `substr(2)` would
    // throw.
    return text.empty() ? text : text.substr(2);
}

std::wstring DescribeTool(std::uint64_t index, const VerifierUtil::qdvToolBehavior& behavior)
{
    std::wstring text = L"Tool " + std::to_wstring(index);
    if (!qdDebugSettings::GetDebugToolBehavior())
        return text;
    const std::pair<const wchar_t*, const VerifierUtil::qdvToolElementBehavior&> parts[] = {{L"flute", behavior.Flute},
        {L"shaft", behavior.Shaft}, {L"arbor", behavior.Arbor}, {L"holder", behavior.Holder}};
    // Parts that do nothing are left out. A tool whose flute only cuts gives "Tool 0, [flute:
    // cuts]".
    for (const auto& [name, ofPart] : parts)
        if (const std::wstring does = DescribePart(ofPart); !does.empty())
            text += L", [" + std::wstring(name) + L": " + does + L"]";
    return text;
}

/// Draws the normals of a mesh, with the length that they have or with the same length for all.
void AddNormals(Group& group, const cadcam::qdTMesh<float>& mesh)
{
    const auto length = static_cast<float>(qdDebugSettings::GetNormalizedNormalsCoefficient());
    const bool isNormalized = qdDebugSettings::GetNormalizedNormals();
    for (const auto& triangle : mesh.GetTriangles())
    {
        // The line starts at the centre of the triangle, the mean of its corners. Triangles with a
        // zero normal get none, as it has no direction.
        const auto& [a, b, c] = triangle.vertexIndices;
        const Group::Place middle = (mesh.GetPoints()[a] + mesh.GetPoints()[b] + mesh.GetPoints()[c]) / 3;
        if (triangle.normal != Group::Place())
            group.AddLine(
                middle, middle + (isNormalized ? Normalized(triangle.normal) * length : triangle.normal), Group::kRed);
    }
}

/// The share of material in the height of a part of the stock, from 0 to 1.
float GetMaterialShare(const qdvWorkpiece& stock, const geom::TAlignedBox3<float>& part)
{
    const qdvBoard& board = *stock.GetBoards().back();
    const auto& [x, y, z] = stock.GetScaling();
    // Only the x and y range of the part matters: the nails in it are measured over their whole
    // height.
    const auto columns = SI::FindLines(x, {part.min.x, part.max.x});
    const auto rows = SI::FindLines(y, {part.min.y, part.max.y});
    qdvBoard::Room room;
    double length = 0;
    int count = 0;
    for (std::int32_t j = rows.first; j <= rows.last; ++j)
        for (std::int32_t i = columns.first; i <= columns.last; ++i, ++count)
        {
            // The points of a nail come in pairs, where material begins and where it ends. Heights
            // of 0, 10, 20 and 25 give 10 + 5 = 15, which is a share of 0.3 in a stock of height
            // 50. A last point without a partner is ignored.
            const qdvBoard::Points nail = board.ReadNail(board.GetIndex(i, j), room);
            for (std::size_t exit = 1; exit < nail.size(); exit += 2)
                length += nail[exit].height - nail[exit - 1].height;
        }
    // If no nail lies in the part, the count is 0, and the division by at least 1 gives a share of
    // 0.
    return static_cast<float>(length / std::max(count, 1) / stock.GetSize().z);
}

/// From blue at 0 over cyan, green and yellow to red at 1.
Group::Color GetColorOfShare(float share)
{
    // Each colour part is full up to 0.25 away from its middle and fades to nothing at 0.5. A
    // share of 0.25 gives red 0, green 1 and blue 1, which is cyan; 0.75 gives red 1, green 1 and
    // blue 0, which is yellow.
    const auto getPart = [share](float middle) { return std::clamp(2 - 4 * std::abs(share - middle), 0.f, 1.f); };
    return {getPart(1), getPart(0.5f), getPart(0), 1};
}

/// Draws the boxes of the picture's pieces, with their position in the grid of pieces.
void AddSubVolumes(Group& group, const qdvWorkpiece& stock, const StockPicture& picture)
{
    const bool showsShares = qdDebugSettings::GetShowSubVolumesMaterialValue();
    const bool isColored = showsShares || qdDebugSettings::GetShowSubVolumesMaterial();
    const geom::TAlignedBox3<float> space = GetShownSpace();
    const StockPicture::Piece* first = nullptr;
    for (const StockPicture::Piece& piece : picture.pieces)
    {
        // The first piece of each part of the picture is the origin and the unit for the grid
        // positions below. This relies on pieces of the same part following one another.
        if (!first || piece.part != first->part)
            first = &piece;
        // Only this copy is cut to the stock. The grid position needs the uncut boxes, as their
        // sizes are the steps of the grid.
        geom::TAlignedBox3<float> box = piece.box;
        box.Intersect(stock.GetStockBox());
        if (!box.IsValid() || !box.Overlaps(space))
            continue;
        // Reads all nails in the box, so it is only done if a setting needs the share.
        const float share = isColored ? GetMaterialShare(stock, box) : 0;
        const Group::Color color = isColored ? GetColorOfShare(share) : Group::kYellow;
        std::wstring text;
        if (showsShares)
            text = misc::ToString(share, 0).ToWString() + L" ";
        if (qdDebugSettings::GetShowSubVolumesIndices())
        {
            // If the first box starts at x = 0 and is 10 wide, a piece that starts at x = 30 has
            // position 3. Rounding to the nearest number absorbs small errors of the coordinates,
            // where cutting off could give 2.
            const auto way = piece.box.min - first->box.min;
            const auto size = first->box.GetSize();
            text += std::to_wstring(std::lround(way.x / size.x)) + L", " +
                    std::to_wstring(std::lround(way.y / size.y)) + L", 0"; // pieces extend from the bottom to the top
        }
        group.AddBox({Group::Place(box.min), Group::Place(box.max)}, color);
        group.AddText(Group::Place(box.GetCenter()), text, color);
    }
}

Group::Color FindColor(std::int32_t factor)
{
    // Turns bytes from 0 to 255 into numbers from 0 to 1. The alpha of the table isn't used: the
    // colour is opaque.
    const auto& [red, green, blue, alpha] = GetColorOfFactor(factor);
    return {red / 255.f, green / 255.f, blue / 255.f, 1};
}

/// Draws the boxes of refined parts, with the position of their first block in the stock.
void AddFineParts(Group& group, const FineParts& parts)
{
    constexpr float kLineWidth = 3;
    for (const FineParts::Part& part : parts.Get())
    {
        const Group::Color color = FindColor(part.factor);
        const auto [x, y, z] = parts.GetBlocks().FindBlocks(part.box).first;
        group.AddBox({Group::Place(part.box.min), Group::Place(part.box.max)}, color, kLineWidth);
        auto label = misc::ClassicStream<std::wostringstream>();
        label << L"(" << x << L", " << y << L", " << z << L")";
        group.AddText(Group::Place(part.box.GetCenter()), label.str(), color);
    }
}

/// Draws the boxes of delayed cuts. All slices of the stock have the same ones.
void AddDelayedCuts(Group& group, const qdvWorkpiece& stock)
{
    // A stock without common structures gives null below and gets no boxes.
    constexpr Group::Color kMagenta{1, 0, 1, 0.5f};
    if (qdvCommonIntersectionStructures* structures = FindCommonStructures(stock))
        for (const geom::TAlignedBox3<float>& box :
            structures->GetStructures({structures->GetDivisionCount(), 0}).delayedCuts.GetBoxes())
            group.AddBox(box, kMagenta);
}

/// Draws the boxes where the host wants finer grids, except a box without limits.
void AddRefineLayout(Group& group, const StockRefine::Boxes& boxes)
{
    constexpr Group::Color kGrey{0.5f, 0.5f, 0.5f, 1};
    constexpr float kFar = 1e30f;
    for (const auto& [minimum, maximum, factor, tag] : boxes)
    {
        // A box is skipped if its factor is 1 or if even one of its corners is too far away to
        // draw.
        const Group::Place corner(minimum[0], minimum[1], minimum[2]);
        const Group::Place oppositeCorner(maximum[0], maximum[1], maximum[2]);
        if (factor == 1 || Length(corner) >= kFar || Length(oppositeCorner) >= kFar)
            continue;
        // Factors below 1 get a grey outline without faces, factors above 1 their own colour and
        // faces.
        Group::Color color = factor < 1 ? kGrey : FindColor(factor);
        group.AddBox({corner, oppositeCorner}, color);
        // Changed only after the outline was added, so that the outline stays opaque and just the
        // faces let the stock show through.
        color.alpha = 0.5f;
        if (factor > 1)
            group.AddFaces({corner, oppositeCorner}, color);
    }
}
} // namespace

void qdvEngine::DrawDebugShapes()
{
    // Leaves before the end of the function, so this setting hides the shapes of the overlay too.
    if (qdDebugSettings::GetHideDebugDraw())
        return;
    Group present; // shapes that depend on the present state
    // Starts at the base of the active tools, so earlier tools in the list get no label. The
    // number in a label still counts from the start of the whole list.
    if (qdDebugSettings::GetDebugTool())
        for (std::uint64_t i = m_simulation.GetPlayer().GetActiveToolBase();
             i < m_simulation.GetList().GetToolList().GetCount(); ++i)
            present.AddText(m_simulation.GetPlayer().GetActiveToolPos(i).position,
                DescribeTool(i, m_simulation.GetList().GetAdditionalToolData().GetToolBehaviors().GetLast(
                                    static_cast<std::int32_t>(i))),
                Group::kRed);
    m_chunks.AddDebugShapes(present);
    if (qdDebugSettings::GetShowMeshNormals())
        for (const VerifierUtil::TargetData& target : m_gougeExcess.GetTargets())
            AddNormals(present, *target.mesh);
    // The boxes come from the updated picture and must be used with the shown workpiece, which may
    // be just the part that the host has zoomed to.
    if (m_stock && qdDebugSettings::GetShowSubVolumes())
        AddSubVolumes(present, *GetShownWorkpiece(), m_display.Update());
    if (m_stock && qdDebugSettings::GetShowCurrentStockBoundingBox())
        present.AddBox(m_stock.Get()->GetMaterialBox(), Group::kYellow);
    if (m_stock && qdDebugSettings::GetDebugRefine())
    {
        // In other modes the surface itself has these colours.
        if (m_view.visualizer.drawMode != VerifierUtil::WDM_SOLID)
            AddFineParts(present, m_display.GetFineParts());
        AddDelayedCuts(present, *m_stock);
    }
    // Needs no stock, as the boxes come from the schedule of the refinement.
    if (qdDebugSettings::GetShowRefineLayout())
        AddRefineLayout(present, m_refinement.GetSchedule().GetCurrentBoxes());
    // Null without a stock, and also if the shown one isn't of the extended kind, which both
    // functions below need.
    if (auto* const shown = m_stock ? GetShownWorkpiece()->FindExtended() : nullptr)
    {
        AddNailShapes(present, *shown);
        AddTurnedShapes(present, *shown, m_parameters.GetRefineFactorParallelNails());
    }
    if (m_stock && qdDebugSettings::GetShowCuttingResults())
        m_followers.cuttingResults.AddLastMove(present, *m_stock);
    present.Visit(OpenGLOutput::DrawShapes);
    Group::VisitAll(OpenGLOutput::DrawShapes);
    DrawShapesOfOverlay();
}
} // namespace Verifier
