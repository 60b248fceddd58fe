/*
 * Turns the nails of a stock into coloured points, lines and boxes in a debug group, as the debug
 * settings ask. For a stock at rest, boxes of nail groups, cross sections and defects come first,
 * each under its own setting. Then a painter is made for each shown surface; it clips the nails in
 * the frame of that board and turns places back into the stock's frame just before it adds them.
 * For a turning stock, the lines come from a rotational field instead, and all lie in one
 * half-plane beside the axis.
 */
#include "qdVerifierCore/src/rendering/AddNailShapes.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/rendering/GetShownSpace.h"
#include "qdVerifierCore/src/stockmesh/StockSections.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/turning/TraceProfile.h"
#include "qdVerifierCore/src/turning/qdvRotationalField.h"
#include "qdVerifierCore/src/workpiece/NailDefects.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier
{
namespace
{
using AlignedBox = geom::TAlignedBox3<float>;
using Group = qdvDebugDrawGroup;
using Place = Group::Place;

constexpr float kPointSize = 4;

// Counts the ends that have a move. One interval has two ends, so a third such end must belong to
// another interval on the same nail: 2 ends with a move give false, 3 give true. Ends without a
// move don't count, however many there are.
bool IsUndercut(const qdvNail& nail)
{
    constexpr std::ptrdiff_t kEndsOfOneInterval = 2;
    return std::ranges::count_if(nail, [](const qdvSurfaceElement& end) { return end.data.HasMove(); }) >
           kEndsOfOneInterval;
}

Group::Color GetColor(std::uint32_t direction, bool isUncut)
{
    const float bright = isUncut ? 0.5f : 1.0f;
    return {direction == 0 ? bright : 0, direction == 1 ? bright : 0, direction == 2 ? bright : 0, 1};
}

/// Ends without a chunk are grey; the chunks take turns with a few colours.
Group::Color GetColorOfChunk(std::int32_t id)
{
    constexpr Group::Color kNoChunk{0.3f, 0.3f, 0.3f, 1};
    constexpr Group::Color kColors[] = {
        Group::kRed, Group::kGreen, Group::kBlue, Group::kYellow, Group::kOrange, {0, 1, 1, 1}, {1, 0, 1, 1}};
    // Ids start at 1, so 1 is red, 7 is the last colour and 8 is red again. Ids of 0 or less are
    // caught first, as they would give a negative index.
    return id < 1 ? kNoChunk : kColors[(id - 1) % std::size(kColors)];
}

/// Adds the shapes of one nail after the other.
class NailPainter
{
public:
    // The space is converted once into the frame of the board, so that nails can be compared with
    // it without converting each of them. The group and the board are kept by reference and must
    // outlive the painter.
    NailPainter(Group& group, const qdvListSurface& board, const AlignedBox& space, float normalLength)
        : m_group(group), m_board(board), m_space(board.ToBoard(space)), m_normalLength(normalLength)
    {
    }

    // Sets the place of the nail, which ToPlace then uses for all shapes of this nail. Nails
    // beside the shown space are left out before they are read; those exactly on its border are
    // kept.
    void Add(std::int32_t i, std::int32_t j)
    {
        m_x = m_board.GetFirstAxis().GetCoordinate(i);
        m_y = m_board.GetSecondAxis().GetCoordinate(j);
        if (m_x < m_space.min.x || m_x > m_space.max.x || m_y < m_space.min.y || m_y > m_space.max.y)
            return;
        const qdvNail& nail = m_board.GetNail(i, j);
        const Group::Color color = GetColor(m_board.GetDirection(), nail.IsView());
        if (m_showsSegments)
            AddMaterial(nail, color);
        // Comes after the segments and covers the same stretches, so an undercut nail gets red
        // lines in addition to those in its own colour.
        if (m_showsUndercuts && IsUndercut(nail))
            AddMaterial(nail, Group::kRed);
        for (const qdvSurfaceElement& end : nail)
            if (end.height >= m_space.min.z && end.height <= m_space.max.z)
                AddEnd(end, color);
    }

private:
    // Heights on a nail are counted from the base of the board, so the base is added before the
    // axes are turned back to those of the stock. Depends on m_x and m_y, which Add must have set.
    Place ToPlace(float height) const
    {
        return util::FromNewZ(m_board.GetDirection(), Place{m_x, m_y, height + m_board.GetBase()});
    }

    void AddMaterial(const qdvNail& nail, const Group::Color& color)
    {
        constexpr float kWidth = 2;
        // Ends lie in pairs, the lower and the upper one of each interval. Adding 1 on the left
        // keeps an empty nail out, where size() - 1 would wrap around, and ignores a last end
        // without a partner.
        for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
        {
            const float low = std::max(nail[entry].height, m_space.min.z);
            const float high = std::min(nail[entry + 1].height, m_space.max.z);
            // With a space from 4 to 8, an interval from 2 to 10 is drawn from 4 to 8. One from 1
            // to 3 gives low 4 and high 3, lies outside and is skipped.
            if (low <= high)
                m_group.AddLine(ToPlace(low), ToPlace(high), color, kWidth);
        }
    }

    void AddEnd(const qdvSurfaceElement& end, const Group::Color& color)
    {
        const Place place = ToPlace(end.height);
        if (m_showsPoints)
            m_group.AddPoint(place, kPointSize, m_showsChunks ? GetColorOfChunk(end.data.chunkId) : color);
        // A zero normal has no direction and can't be normalized. The normal is only turned,
        // without the base, as it is a direction and not a place.
        if (m_showsNormals && end.data.normal != Place())
            m_group.AddLine(place,
                place + util::FromNewZ(m_board.GetDirection(), Normalized(end.data.normal)) * m_normalLength, color);
    }

    Group& m_group;
    const qdvListSurface& m_board;
    AlignedBox m_space; ///< in the frame of the board
    float m_normalLength;
    float m_x = 0;
    float m_y = 0;
    // The settings are read once for each painter, so all nails of one board are drawn alike even
    // if a setting changes meanwhile.
    bool m_showsSegments = qdDebugSettings::GetShowSegments();
    bool m_showsUndercuts = qdDebugSettings::GetShowUndercuts();
    bool m_showsPoints = qdDebugSettings::GetShowPoints();
    bool m_showsNormals = qdDebugSettings::GetShowNormals();
    bool m_showsChunks = qdDebugSettings::GetShowPointsColorsByChunkId() != 0;
};

/// Adds the bounds of the material of each group of nails.
void AddNailGroups(Group& group, qdvListSurface& board)
{
    qdvDexelNailGroups& nailGroups = board.GetNailGroups();
    const qdvNailGroupLayout& layout = nailGroups.GetLayout();
    for (std::int32_t b = 0; b < layout.GetGroupCountY(); ++b)
        for (std::int32_t a = 0; a < layout.GetGroupCountX(); ++a)
        {
            const qdvNailRect nails = layout.GetNailsOfGroup(a, b);
            const Place low{board.GetFirstAxis().GetLine(nails.x0), board.GetSecondAxis().GetLine(nails.y0), 0};
            const Place high{board.GetFirstAxis().GetLine(nails.x1 - 1), board.GetSecondAxis().GetLine(nails.y1 - 1),
                board.GetLength()};
            const AlignedBox material = nailGroups.GetGroupMaterialBox(AlignedBox{low, high});
            // A group without material has no valid box, and nothing to draw.
            if (!material.IsValid())
                continue;
            const AlignedBox box = board.ToStock(material);
            group.AddBox(box, GetColor(board.GetDirection(), false));
        }
}

// Goes down the tree of outlines, so that those nested in others are drawn too. The last point
// isn't joined to the first one here, and an outline of fewer than two points adds nothing.
void AddOutlines(Group& group, const StockSections::Region& region)
{
    for (const VerifierUtil::qdPolyLine3dTreeNode& outline : region)
    {
        const auto& points = outline.polyLine.GetPoints();
        for (std::size_t i = 1; i < points.size(); ++i)
            group.AddLine(points[i - 1], points[i], Group::kYellow);
        AddOutlines(group, outline.children);
    }
}

/// Adds outlines in the planes across each axis for which both boards are shown whose nails lie in such planes.
void AddCrossSections(Group& group, qdvExtFieldWorkpiece& stock, const AlignedBox& space)
{
    const bool isShown[] = {
        qdDebugSettings::GetShowXNails(), qdDebugSettings::GetShowYNails(), qdDebugSettings::GetShowZNails()};
    // Made once for all three axes, before it is known whether any of them is shown.
    const auto mesh = qdvTriangulator::Create(stock)->CreateMesh();
    for (int axis = 0; axis < 3; ++axis)
    {
        // The planes across an axis hold the nails along the other two: axis 2 needs the X and Y
        // nails to be shown, axis 0 those along Y and Z.
        if (!isShown[(axis + 1) % 3] || !isShown[(axis + 2) % 3])
            continue;
        const qdvWorkpiece::Scaling& scaling = stock.GetScaling()[axis];
        std::vector<float> levels;
        // The space limits only which planes are cut. Within a plane, outlines are drawn whole,
        // even where they leave the space.
        for (std::int32_t i = 0; i < scaling.count; ++i)
            if (const float level = scaling.GetCoordinate(i); level >= space.min[axis] && level <= space.max[axis])
                levels.push_back(level);
        Place direction;
        direction[axis] = 1;
        for (const StockSections::Region& region : StockSections::FindSections(*mesh, direction, levels))
            AddOutlines(group, region);
    }
}

void AddDefects(Group& group, const qdvExtFieldWorkpiece& stock, const AlignedBox& space)
{
    constexpr float kDefectSize = 10;
    std::size_t count = 0;
    for (const Place& place : FindNailDefects(stock))
    {
        if (!space.Contains(place))
            continue;
        group.AddPoint(place, kDefectSize, Group::kYellow);
        ++count;
    }
    if (count > 0)
        LogLine() << "Number of defects drawn: " << count;
}

/// Draws the material on each nail as a line, with a dark green point at both ends.
template <class ToPlace>
void AddTurnedNails(Group& group, const std::vector<double>& nails,
    const std::vector<qdvRotationalField::Intervals>& material, const Group::Color& color, const ToPlace& toPlace)
{
    constexpr Group::Color kDarkGreen{0, 0.4f, 0, 1};
    // Both lists run in parallel: material[i] holds the intervals of nails[i], so it must have at
    // least as many entries.
    for (std::size_t i = 0; i < nails.size(); ++i)
        for (const auto& [low, high] : material[i])
        {
            group.AddLine(toPlace(nails[i], low.place), toPlace(nails[i], high.place), color);
            group.AddPoint(toPlace(nails[i], low.place), kPointSize, kDarkGreen);
            group.AddPoint(toPlace(nails[i], high.place), kPointSize, kDarkGreen);
        }
}
} // namespace

void AddNailShapes(qdvDebugDrawGroup& group, qdvExtFieldWorkpiece& stock)
{
    // Limits sections, defects and nails, but not the boxes of nail groups.
    const AlignedBox space = GetShownSpace();
    const bool isShown[] = {
        qdDebugSettings::GetShowXNails(), qdDebugSettings::GetShowYNails(), qdDebugSettings::GetShowZNails()};
    if (qdDebugSettings::GetShowNailGroups())
        for (qdvListSurface& board : stock.GetSurfaces())
            if (isShown[board.GetDirection()])
                AddNailGroups(group, board);
    if (qdDebugSettings::GetShowCrossSections())
        AddCrossSections(group, stock, space);
    if (qdDebugSettings::GetShowDefects())
        AddDefects(group, stock, space);
    // Without one of these, the loops below would visit each nail and add nothing. The setting for
    // chunks isn't asked, as it only changes the colour of points.
    if (!qdDebugSettings::GetShowSegments() && !qdDebugSettings::GetShowUndercuts() &&
        !qdDebugSettings::GetShowPoints() && !qdDebugSettings::GetShowNormals())
        return;

    // A setting of 0 or less draws each nail, 2 draws nails 0, 3, 6 and so on along both axes. In
    // 64 bits, neither the 1 nor the steps in the loops overflow when the setting is very large.
    const std::int64_t step = std::max<std::int64_t>(0, qdDebugSettings::GetDumpNailSkipStep()) + 1;
    // The coefficient is in nail distances, so normals keep their proportion to the grid when it
    // gets finer.
    const auto normalLength =
        stock.GetMinNailDistance() * static_cast<float>(qdDebugSettings::GetNormalizedNormalsCoefficient());
    for (const qdvListSurface& board : stock.GetSurfaces())
    {
        if (!isShown[board.GetDirection()])
            continue;
        NailPainter painter(group, board, space, normalLength);
        for (std::int64_t j = 0; j < board.GetSecondAxis().count; j += step)
            for (std::int64_t i = 0; i < board.GetFirstAxis().count; i += step)
                painter.Add(static_cast<std::int32_t>(i), static_cast<std::int32_t>(j));
    }
}

void AddTurnedShapes(Group& group, const qdvExtFieldWorkpiece& stock, int refineFactor)
{
    const bool showsNails = qdDebugSettings::GetRotationalDebugView();
    const bool showsProfile = qdDebugSettings::GetRotationalConversionView();
    // Checked before the field is created, so that nothing is computed when neither view is wanted
    // or the stock doesn't turn.
    if ((!showsNails && !showsProfile) || !stock.HasLevelNails() || !stock.GetSpindleState().IsOn())
        return;
    const VerifierUtil::TurningRotaryAxis axis = stock.GetSpindleState().GetTurningAxis();
    const qdvRotationalField field = CreateRotationalField(stock, axis, refineFactor);
    // The axis becomes the new Z and the radius the new X, while Y stays 0, which puts all shapes
    // into one half-plane.
    const auto toPlace = [direction = static_cast<std::uint32_t>(axis)](double along, double radius) {
        return util::FromNewZ(direction, Place{static_cast<float>(radius), 0, static_cast<float>(along)});
    };
    if (showsNails)
    {
        AddTurnedNails(group, field.places, field.radialNails, Group::kRed, toPlace);
        // Axial nails lie at a fixed radius and reach along the axis, so the arguments arrive the
        // other way round and are swapped.
        AddTurnedNails(group, field.radii, field.axialNails, Group::kBlue,
            [&](double radius, double along) { return toPlace(along, radius); });
    }
    if (!showsProfile)
        return;
    for (const auto& outline : TraceProfile(field))
        for (std::size_t i = 1; i < outline.GetPoints().size(); ++i)
        {
            const auto& from = outline.GetPoints()[i - 1];
            const auto& to = outline.GetPoints()[i];
            group.AddLine(toPlace(from.x, from.y), toPlace(to.x, to.y), Group::kYellow);
        }
}
} // namespace Verifier
