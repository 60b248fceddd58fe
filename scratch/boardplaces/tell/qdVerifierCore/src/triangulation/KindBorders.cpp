/*
 * Takes the nail ends of one board around a block as a local height field, gives each such end a
 * kind, and finds where kinds meet. The constructor does all the filling and then joins faces; the
 * other methods just read the result. They work in field coordinates, where heights grow towards
 * the side that the surface looks to, so positions and normals pass through `ToField` on the way
 * in and `ToStock` on the way out. `FindKind` corrects the kind of a crossing, and `FindBorder`
 * places a point on a border within a cell.
 */
#include "qdVerifierCore/src/triangulation/KindBorders.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/SweptPlaces.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"

namespace Verifier::Dual
{
KindBorders::KindBorders(const qdvExtFieldWorkpiece& stock, const qdvListSurface& board, const Place& firstPoint,
    const Crossing& place, const KindFinder& findKind, const ToolWays* ways)
    : m_board(board),
      m_side(place.normal[board.GetDirection()] > 0 ? 1.0f : -1.0f),
      m_isAlone(!stock.HasLevelNails()),
      m_ways(board.GetDirection() == 2 && m_side > 0 ? ways : nullptr),
      m_kinds(GetNail(firstPoint) - GridPoint{1, 1} * kReach,
          GetNail(firstPoint) + GridPoint{1, 1} * (PlaceSet::kSide - 1 + kReach))
{
    const auto [first, last] = m_kinds.GetBounds();
    const auto count = static_cast<std::int32_t>(m_kinds.GetRowLength());
    const float spacing = m_board.GetFirstAxis().spacing;
    // For a board with base 0 and length 30 the field starts at -30 if heights grow along the
    // nails, else at -60. Ends then lie 30 to 60 above it.
    m_field.Initialize({count, spacing}, {count, m_board.GetSecondAxis().spacing},
        m_side * (m_board.GetBase() + m_board.GetLength() / 2) - 1.5f * m_board.GetLength(), 0); // with room below
    // Needed before the loop, which asks it for the index of each nail, although the field has no
    // heights yet.
    m_borders.emplace(m_field, first, m_board.GetFirstAxis(), m_board.GetSecondAxis(),
        FieldBorders::kLowestWall * spacing, WallPassage::kSight, m_kinds, nullptr);
    const float height = m_board.ToBoard(place.position).z;
    for (GridPoint nail = first; nail.y <= last.y; ++nail.y)
        for (nail.x = first.x; nail.x <= last.x; ++nail.x)
            if (const auto* const end = qdvBoard::FindEnd(m_board.FindNail(nail.x, nail.y), height, m_side < 0))
            {
                const Vector top = m_board.ToStock(nail.x, nail.y, end->height);
                qdvVertexData data = end->data;
                data.normal = util::FromNewZ(m_board.GetDirection(), data.normal);
                if (&stock.GetSteepestBoard(data.normal) != &m_board) // others meet it better
                    data = FindSurfaceData(stock, top, data.normal);
                m_kinds[nail] = findKind(data, top);
                // `findKind` wanted the normal in stock axes, and the data may now be another
                // board's. The field needs the normal this board measured, with z turned to its
                // side.
                data.normal = end->data.normal;
                data.normal.z *= m_side;
                m_field.SetNail(m_borders->GetIndex(nail), ToField(top).z - m_field.GetBase(), data);
            }
    // Comes last, as joining needs the kinds and heights of all nails.
    JoinFaces(*m_borders, m_kinds, true, m_ways);
}

/// Boards may disagree about a film. So a place in a smooth face shows what the nail on its side of a border does.
SurfaceKind KindBorders::FindKind(SurfaceKind own, const Crossing& place) const
{
    constexpr float kNear = 0.2f; // nail distances from the face
    const float spacing = m_board.GetFirstAxis().spacing;
    // Looks almost half a nail distance to both sides. With lines at whole numbers, 3.2 gives 2.71
    // and 3.69, so nails 3 and 4, while 3.005 gives 3 twice. A lone board has no reach and finds
    // one nail.
    const float reach = m_isAlone ? 0 : 0.49f * spacing;
    const Vector inField = ToField(place.position);
    const Vector normal = ToField(place.normal);
    if (!MeetsBest(normal) || (place.data && (!place.data->HasMove() || place.data->flags & SharpNails::kOverNotch)))
        return own; // others meet it better, or it is uncut
    const auto findNail = [&](float aside)
    {
        return GridPoint{SI::FindNearestLine(m_borders->GetAxisX(), inField.x + aside),
            SI::FindNearestLine(m_borders->GetAxisY(), inField.y + aside)};
    };
    GridPoint nail = findNail(-reach);
    if (const GridPoint next = findNail(reach); m_kinds[nail] == kHidden) // beyond a rim
        nail = next;
    else if (m_kinds[next] != kHidden && m_kinds[next] != m_kinds[nail])
    {
        if (m_borders->HasCrease(nail, next))
            return own; // it knows best in which surface it is
        SweptPlaces swept(m_ways, m_board.GetNailTolerance());
        const Vector border = m_borders->Find(nail, next, swept).top.position;
        // Positive if the place lies past the border, seen from `nail` towards `next`.
        if (Dot(inField - border, m_borders->GetBase(next) - m_borders->GetBase(nail)) > 0)
            nail = next;
    }
    const Vector face = m_borders->GetNormal(nail);
    // The nail's kind counts if both share a face bit, the normals differ by less than about 37
    // degrees, and the place is within a fifth of a nail distance of the plane through the nail's
    // top.
    const bool isInFace = (m_kinds[nail] & own & kOfFace) && Dot(face, normal) > kSmooth &&
                          std::abs(Dot(face, inField - m_borders->GetTop(nail))) < kNear * spacing;
    return isInFace ? m_kinds[nail] : own;
}

std::string KindBorders::Tell(SurfaceKind own, const Crossing& place) const
{
    const float spacing = m_board.GetFirstAxis().spacing;
    const Vector inField = ToField(place.position);
    const Vector normal = ToField(place.normal);
    std::string t = MeetsBest(normal) ? " best " : " no ";
    // The nearest nail without any shift, so near a border it may be another than `FindKind`
    // settles on.
    const GridPoint nail{SI::FindNearestLine(m_borders->GetAxisX(), inField.x), SI::FindNearestLine(m_borders->GetAxisY(), inField.y)};
    for (int y = -4; y <= 4; ++y) { t += "\n        "; for (int x = -4; x <= 4; ++x) { const GridPoint n = nail + GridPoint{x, y};
        char b[60]; if (m_kinds[n] == kHidden) sprintf(b, "     .      "); else sprintf(b, " %3u %+6.2f ", unsigned(m_kinds[n] & 1023), Dot(m_borders->GetNormal(nail), m_borders->GetTop(n) - m_borders->GetTop(nail)) / spacing); t += b; } }
    const Vector face = m_borders->GetNormal(nail);
    t += " cos " + std::to_string(Dot(face, normal)) + " off " + std::to_string(Dot(face, inField - m_borders->GetTop(nail)) / spacing);
    return t;
}

std::optional<Vector> KindBorders::FindBorder(
    const Place& place, const geom::TAlignedBox3<float>& box, bool isAlongAxis) const
{
    constexpr float kMargin = 0.01f; // nail distances, for borders that lie in a side of the cell
    // Half the diagonal of a unit cube is about 0.866, so a plane farther from the middle misses
    // the cell.
    constexpr float kWithin = 0.87f; // nail distances from its middle, no face passes the cell beyond
    constexpr std::array<GridPoint, 4> kNails{{{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
    SweptPlaces swept(m_ways, m_board.GetNailTolerance());
    Vector face;
    PlaneSum border;
    geom::TAlignedBox3<float> way; // of the border between the nails
    for (std::size_t i = 0; i < kNails.size(); ++i)
    {
        const GridPoint nail = GetNail(place) + kNails[i];
        const GridPoint next = GetNail(place) + kNails[(i + 1) % kNails.size()];
        const Vector normal = m_borders->GetData(nail).normal;
        if (Dot(normal, m_borders->GetData(next).normal) < kSmooth ||
            std::abs(Dot(normal, m_borders->GetTop(nail) - ToField(box.GetCenter()))) >
                kWithin * m_board.GetFirstAxis().spacing)
            return std::nullopt;
        // Added before the kinds are compared, so that all four normals count. `MeetsBest`
        // compares components with each other, so the sum needs no scaling.
        face += normal;
        if (m_kinds[nail] == m_kinds[next])
            continue;
        const FieldBorders::Line line = m_borders->Find(nail, next, swept);
        if (line.isFollowed && !isAlongAxis && !m_borders->IsOneFace(nail, next))
            return std::nullopt;
        const Vector position = ToStock(line.top.position);
        // Two planes for each crossed side, one along the border and one along the surface. Where
        // they all meet best is the point returned.
        border.Add(position, ToStock(line.normal));
        border.Add(position, ToStock(line.top.normal));
        way.Extend(position);
    }
    if (!MeetsBest(face) || !way.Overlaps(box.Grown(kMargin * m_board.GetFirstAxis().spacing)))
        return std::nullopt; // others tell it better, or it passes another cell
    return border.FindMeetingPoint(box);
}
} // namespace Verifier::Dual
