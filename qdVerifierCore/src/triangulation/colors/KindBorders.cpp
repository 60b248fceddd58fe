/*
 * Looks at the stock along the nails of one board and keeps, for a part of its grid, a height
 * field and the kind that each nail shows. The constructor fills both and tidies the kinds; the
 * queries after that only read them. `FindKind` gives a crossing the kind on its side of a border,
 * while `FindBorder` and `FindBorderOfStrip` collect planes along a border and return where they
 * meet near a cell. They compute in the axes of the field, where the surface looks up, and turn
 * results back with `ToStock`.
 */
#include "qdVerifierCore/src/triangulation/colors/KindBorders.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include <numeric>

namespace Verifier::Dual
{
// Checks whether a circle parts the two sorts of nails in a square around `nail`. The limits of
// the gap come in the order of the sorts, not of size: radii 3 to 5 for sort 0 and 6 to 9 for sort
// 1 give {5, 6}, swapped sorts {6, 5}.
std::optional<std::array<float, 2>> FindCircle(
    GridPoint nail, const std::function<std::optional<SortedNail>(GridPoint)>& find)
{
    constexpr std::int32_t kNear = WallPassage::kSight;
    constexpr float kFar = std::numeric_limits<float>::max();
    std::array<float, 2> least{kFar, kFar};
    std::array<float, 2> most{0, 0};
    for (GridPoint at = nail - GridPoint{kNear, kNear}; at.y <= nail.y + kNear; ++at.y)
        for (at.x = nail.x - kNear; at.x <= nail.x + kNear; ++at.x)
            if (const std::optional<SortedNail> found = find(at))
            {
                const auto& [radius, sort] = *found;
                least[sort] = std::min(least[sort], radius);
                most[sort] = std::max(most[sort], radius);
            }
    // A sort that was not found still has its starting values 0 and `kFar`, so these tests also
    // refuse a square with a single sort.
    if (most[0] < least[1] && most[0] > 0 && least[1] < kFar)
        return std::array{most[0], least[1]};
    if (most[1] < least[0] && most[1] > 0 && least[0] < kFar)
        return std::array{least[0], most[1]};
    return std::nullopt;
}

KindBorders::KindBorders(NailsInSight& nails, int axis, bool looksUp, const Place& firstPoint, const Place& lastPoint,
    const KindFinder& findKind, const ToolWays* ways)
    : m_board(nails.GetStock().GetSurfaces()[nails.GetStock().HasLevelNails() ? axis : 0]),
      m_side(looksUp ? 1.0f : -1.0f),
      m_isAlone(!nails.GetStock().HasLevelNails()),
      m_isAcrossSpindle(axis == static_cast<int>(nails.GetStock().GetSpindleState().GetTurningAxis())),
      m_ways(axis == 2 && looksUp ? ways : nullptr),
      m_kinds(GetNail(firstPoint) - GridPoint{1, 1} * kReach, GetNail(lastPoint) + GridPoint{1, 1} * kReach)
{
    const qdvExtFieldWorkpiece& stock = nails.GetStock();
    constexpr float kClearly = 0.8f; // how much better another board must meet a face to be asked for its kind
    const auto [first, last] = m_kinds.GetBounds();
    const auto count = static_cast<std::int32_t>(m_kinds.GetRowLength());
    const float spacing = m_board.GetFirstAxis().spacing;
    // With base 0 and length 100, a nail end at 30 gets height 130 over a ground at -100 if the
    // side looks up, and 170 over -200 if it looks down. Both fit below the 200 given to `Raise`.
    m_field.Initialize({count, spacing}, {count, m_board.GetSecondAxis().spacing},
        m_side * (m_board.GetBase() + m_board.GetLength() / 2) - 1.5f * m_board.GetLength(), 0); // with room below
    m_field.Raise(2 * m_board.GetLength()); // whatever the part, faces may rise as far as nails can end
    m_borders.emplace(m_field, first, m_board.GetFirstAxis(), m_board.GetSecondAxis(),
        FieldBorders::kLowestWall * spacing, WallPassage::kSight, m_kinds, nullptr);
    const auto getHeight = [&, along = BlockCrossings::GetAxes(stock)[axis]](std::int32_t point)
    { return along.GetCoordinate(point) - m_board.GetBase(); };
    const float lowest = getHeight(firstPoint[axis] - kReach);
    const float highest = getHeight(lastPoint[axis] + kReach);
    const float height = std::midpoint(lowest, highest);
    for (GridPoint nail = first; nail.y <= last.y; ++nail.y)
        for (nail.x = first.x; nail.x <= last.x; ++nail.x)
        {
            const qdvNail& ends = nails.Find(m_board, nail, lowest, highest);
            const qdvSurfaceElement* end = nullptr; // the one nearest to the middle
            // Ends alternate between bottom and top of the material, so a side that looks up
            // starts at index 1 and takes the tops. In a layer from 0 to 10, a top at 6 beats one
            // at 2.
            for (std::size_t i = m_side > 0; i < ends.size(); i += 2)
                if (ends[i].height > lowest && ends[i].height < highest &&
                    (!end || std::abs(ends[i].height - height) < std::abs(end->height - height)))
                    end = &ends[i];
            // A nail that is full at the middle but has no end here goes on below as if it reached
            // the edge of the layer, without asking `findKind`; an empty one is left out.
            if (!end && !qdvBoard::FindMaterial(ends, height))
                continue;
            const Vector top = m_board.ToStock(nail.x, nail.y, end ? end->height : m_side > 0 ? highest : lowest);
            qdvVertexData data;
            if (end)
            {
                data = end->data;
                data.normal = util::FromNewZ(m_board.GetDirection(), data.normal);
                const float steepest = std::abs(data.normal[stock.GetSteepestBoard(data.normal).GetDirection()]);
                // If the normal has 0.5 along these nails and 0.86 along the steepest board, 0.5
                // is less than 0.8 * 0.86 = 0.69, so the stock is asked instead.
                if (std::abs(end->data.normal.z) < kClearly * steepest)
                    data = nails.FindData(top, data.normal);
                m_kinds[nail] = findKind(data, top);
                // `findKind` needed the normal in the axes of the stock, but the field stores the
                // nail's own, mirrored if the side looks down.
                data.normal = end->data.normal;
                data.normal.z *= m_side;
            }
            m_field.SetNail(m_borders->GetIndex(nail), ToField(top).z - m_field.GetBase(), data);
        }
    // This must wait until the grid is full, since neighbours decide the kind of a nail.
    JoinFaces(*m_borders, m_kinds, true);
}

/// Boards may disagree about which tool has cut a face last, if that took only a thin film. So a crossing in a smooth
/// face shows the kind of the nail on the same side of the border, instead of its own.
SurfaceKind KindBorders::FindKind(SurfaceKind own, const Crossing& crossing, bool isTurned) const
{
    constexpr float kNear = 0.2f;      // nail distances from the face
    constexpr float kOnTurned = 0.99f; // the cosine to the face: where a small rounding begins, it soon turns more
    const float spacing = m_board.GetFirstAxis().spacing;
    // In nail distances, a crossing at (3, 5.3) is looked up at (2.51, 4.81) and (3.49, 5.79),
    // which gives the nails (3, 5) and (3, 6) on both sides of it. A reach of 0 gives the nearest
    // nail twice.
    const float reach = m_isAlone ? 0 : 0.49f * spacing;
    const Vector inField = ToField(crossing.position);
    const Vector normal = ToField(crossing.normal);
    if (!MeetsBest(normal) ||
        (crossing.data && (!crossing.data->HasMove() || crossing.data->flags & SharpNails::kOnOutline)))
        return own; // another board meets the surface better, or it is uncut
    const auto findNail = [&](float aside)
    {
        return GridPoint{SI::FindNearestLine(m_borders->GetAxisX(), inField.x + aside),
            SI::FindNearestLine(m_borders->GetAxisY(), inField.y + aside)};
    };
    const auto isBeyondRim = [&](GridPoint at, GridPoint other) // which surely ends in the same surface as the crossing
    {
        return m_kinds[at] == kHidden ||
               (crossing.data && m_borders->GetData(other).moveWord == crossing.data->moveWord &&
                   m_borders->IsBeyondRim(at, inField, normal));
    };
    GridPoint nail = findNail(-reach);
    // A nail beyond the rim can't tell the kind of this face, so the other one speaks for it. The
    // border is needed only if both can tell and they differ.
    if (const GridPoint next = findNail(reach); isBeyondRim(nail, next))
        nail = next;
    else if (m_kinds[next] != m_kinds[nail] && !isBeyondRim(next, nail))
    {
        if (m_borders->HasCrease(nail, next))
            return own; // only the crossing itself knows on which side of the crease it lies
        SweptPlaces swept(m_ways, m_board.GetNailTolerance());
        const Vector border = m_borders->Find(nail, next, swept).top.position;
        // With nails at 5 and 6 and the border at 5.6, a crossing at 5.7 belongs to `next`, one at
        // 5.5 to `nail`.
        if (Dot(inField - border, m_borders->GetBase(next) - m_borders->GetBase(nail)) > 0)
            nail = next;
    }
    const Vector face = m_borders->GetNormal(nail);
    // Both kinds need the bit `kOfFace`, so a crossing that shows anything else, like a collision,
    // keeps its own.
    const bool isInFace = (m_kinds[nail] & own & kOfFace) && Dot(face, normal) > (isTurned ? kOnTurned : kSmooth) &&
                          std::abs(Dot(face, inField - m_borders->GetTop(nail))) < kNear * spacing;
    return isInFace ? m_kinds[nail] : own;
}

std::optional<float> KindBorders::FindRadius(GridPoint nail, GridPoint next) const
{
    const auto find = [&](GridPoint at) -> std::optional<SortedNail>
    {
        if (m_kinds[at] != m_kinds[nail] && m_kinds[at] != m_kinds[next])
            return std::nullopt;
        return SortedNail(std::hypot(m_borders->GetBase(at).x, m_borders->GetBase(at).y), m_kinds[at] == m_kinds[next]);
    };
    // Starting at the smaller nail keeps the square the same whichever way round the edge is
    // given. The sorts may swap, but {5, 6} and {6, 5} have the same middle, 5.5.
    const auto circle = m_isAcrossSpindle ? FindCircle(std::min(nail, next), find) : std::nullopt;
    return circle ? std::optional((circle->front() + circle->back()) / 2) : std::nullopt;
}

// Goes around the four nails of the cell. Each edge on which kinds differ adds two planes, one
// along the border and one that touches the face, so that their meeting point lies on both.
std::optional<Vector> KindBorders::FindBorder(
    const Place& cell, const geom::TAlignedBox3<float>& box, bool isAlongAxis) const
{
    constexpr float kMargin = 0.01f; // nail distances, for borders that lie in a side of the cell
    constexpr float kWithin = 0.87f; // nail distances: faces that are farther from the cell's middle don't pass it
    constexpr std::array<GridPoint, 4> kNails{{{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
    SweptPlaces swept(m_ways, m_board.GetNailTolerance());
    Vector face;
    PlaneSum border;
    geom::TAlignedBox3<float> course; // a box around the border between the nails
    for (std::size_t i = 0; i < kNails.size(); ++i)
    {
        const GridPoint nail = GetNail(cell) + kNails[i];
        const GridPoint next = GetNail(cell) + kNails[(i + 1) % kNails.size()];
        const Vector normal = m_borders->GetData(nail).normal;
        // Half the diagonal of a cube with sides of one nail distance is 0.866, so a plane farther
        // from its middle can't cut it.
        if (Dot(normal, m_borders->GetData(next).normal) < kSmooth ||
            std::abs(Dot(normal, m_borders->GetTop(nail) - ToField(box.GetCenter()))) >
                kWithin * m_board.GetFirstAxis().spacing)
            return std::nullopt;
        face += normal;
        if (m_kinds[nail] == m_kinds[next])
            continue;
        const FieldBorders::Line line = m_borders->Find(nail, next, swept);
        if (line.isFollowed && !isAlongAxis && !m_borders->IsOneFace(nail, next))
            return std::nullopt;
        const Vector position = ToStock(line.top.position);
        const Vector outwards = Normalized(Vector{line.top.position.x, line.top.position.y, 0});
        // On a round border the plane touches the circle instead of following the local line. It
        // stands upright in the field, so the height of the point given for it doesn't matter.
        if (const std::optional<float> radius = FindRadius(nail, next))
            border.Add(ToStock(outwards * *radius), ToStock(outwards));
        else
            border.Add(position, ToStock(line.normal));
        border.Add(position, ToStock(line.top.normal));
        course.Extend(position);
    }
    if (!MeetsBest(face) || !course.Overlaps(box.Grown(kMargin * m_board.GetFirstAxis().spacing)))
        return std::nullopt; // another board meets the face better, or the border passes another cell
    return border.FindMeetingPoint(box);
}

// Uses edges between two floor nails near the height of the cell, of which exactly one shows
// `ofWall`. There is an answer only for axis 2 seen from above, since `m_ways` is null for other
// sides.
std::optional<Vector> KindBorders::FindBorderOfStrip(
    const Place& cell, const geom::TAlignedBox3<float>& box, SurfaceKind ofWall) const
{
    constexpr float kLevel = 0.95f; // floors have normals with a larger Z, flanks of threads don't
    if (!m_ways)
        return std::nullopt;
    SweptPlaces swept(m_ways, m_board.GetNailTolerance());
    const float height = ToField(box.GetCenter()).z;
    const auto isInFloor = [&](GridPoint nail)
    {
        return (m_kinds[nail] & kOfFace) && m_borders->GetNormal(nail).z > kLevel &&
               std::abs(m_borders->GetTop(nail).z - height) < m_board.GetFirstAxis().spacing;
    };
    PlaneSum border;
    // The nails around the cell are asked only if its own four edges have no border.
    for (std::int32_t reach = 0; reach <= 1 && border.GetCount() == 0; ++reach)
        for (GridPoint step{-reach, -reach}; step.y <= 1 + reach; ++step.y)
            for (step.x = -reach; step.x <= 1 + reach; ++step.x)
                for (const GridPoint way : {GridPoint{1, 0}, GridPoint{0, 1}})
                {
                    const GridPoint nail = GetNail(cell) + step;
                    const GridPoint next = nail + way;
                    // The edge must end inside the square, too: with a reach of 0, one along X
                    // starts at 0 and ends at 1; with a reach of 1, it ends at 2 at most.
                    if (way.x * step.x + way.y * step.y > reach ||
                        (m_kinds[nail] == ofWall) == (m_kinds[next] == ofWall) || !isInFloor(nail) || !isInFloor(next))
                        continue;
                    const FieldBorders::Line line = m_borders->Find(nail, next, swept);
                    border.Add(ToStock(line.top.position), ToStock(line.normal));
                    border.Add(ToStock(line.top.position), ToStock(line.top.normal));
                }
    return border.GetCount() > 0 ? std::optional(border.FindMeetingPoint(box)) : std::nullopt;
}
} // namespace Verifier::Dual
