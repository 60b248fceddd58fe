#include "qdVerifierCore/src/triangulation/fields/FieldLines.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using Point = FieldBorders::Point;
using Scaling = qdvHeightField2d::Scaling;

constexpr std::int32_t kFactor = 4; ///< how many finer cells lie along each edge of a cell
constexpr std::int32_t kMargin = 1; ///< how many finer nails around the cell are computed, as the cells beside it do

/// A finer nail on an edge of the field.
GridPoint GetFiner(const FieldEdge& edge, std::int32_t i)
{
    return edge.nail * kFactor + (edge.GetEnd() - edge.nail) * i;
}

/// Makes the surface of a cell in which more lies than one border on each edge can show, such as a narrow slot:
/// 1. Finer nails divide the cell. How high the material is there is computed from the moves.
/// 2. Where the next cell isn't divided, the finer nails on their common edge are moved into its surface.
/// 3. `FieldLines` makes the surface of the finer cells, as it does for those of the field.
///
/// In pictures, the finer nails on such an edge move together, so that the next cell can stay as it is. In meshes that
/// would press the finer cells beside it flat, and they would cut each other. There the nails stay apart, and seams
/// tell the next cell at which of them to divide its triangles.
class FinerCell
{
public:
    FinerCell(const FieldBorders& field, GridPoint cell, const FieldLines::Around& lines,
        const std::shared_ptr<SweptPlaces>& swept, int finerCount);

    void AddTriangles(const FieldTriangleHandler& handle);

private:
    /// An edge of the cell that at most one border crosses. Positions on it count in finer nails from its first end.
    struct KnownEdge
    {
        const FieldEdge& edge;
        const std::optional<FieldLines::Line>& line; ///< the border
        bool isFirstUpper;                           ///< whether its top belongs to the first end
        float near = kFactor / 2 - 1;                ///< where the surface of the first end reaches the border
        float far = kFactor / 2 - 1;                 ///< where that of the other end does; farther, if a wall leans
        std::int32_t last = 0;                       ///< the last nail before `near`
        std::int32_t lastInWall = 0;                 ///< the last nail before `far`

        GridPoint GetNail(std::int32_t i) const { return GetFiner(edge, i); }
        GridPoint GetUpper() const { return isFirstUpper ? edge.nail : edge.GetEnd(); }
        GridPoint GetLower() const { return isFirstUpper ? edge.GetEnd() : edge.nail; }
    };

    /// A corner of the next cell's surface on an edge, and where it lies, in finer nails from the first end.
    struct Stop
    {
        FieldCorner corner;
        float place;
    };
    using Outline = std::vector<Stop>;

    bool IsPicture() const { return m_field.GetKindFinder() != nullptr; }
    void ToField(FieldCorner& corner) const;
    std::pair<int, int> CountFilled(GridPoint nail) const;
    void SetNail(GridPoint nail, float height, const qdvVertexData& data);
    void FindRow(std::int32_t y, SweptPlaces& swept);
    void KeepEdge(const FieldEdge& edge, const std::optional<FieldLines::Line>& line, bool isLeft, bool isSide);
    void KeepInWall(const KnownEdge& known, std::int32_t i);
    void KeepInSurface(const KnownEdge& known, std::int32_t i);
    void KeepLines(const KnownEdge& known, bool isLeft, bool isSide);
    Outline FindOutline(const FieldEdge& edge, const std::optional<FieldLines::Line>& line) const;
    FieldLines::Line FindPart(
        const FieldEdge& edge, const FieldLines::Line& line, const Outline& outline, std::int32_t i) const;
    void DivideEdge(const FieldEdge& edge, const std::optional<FieldLines::Line>& line, bool isLeft, bool isSide);
    void DivideBase(const FieldEdge& edge, const std::optional<FieldLines::Line>& line, bool isLeft, bool isSide);
    void AddSeam(std::vector<FieldCorner> corners, bool isForward);

    const FieldBorders& m_field;
    Scaling m_x; ///< the axis of finer nails through the whole field
    Scaling m_y;
    GridPoint m_first; ///< the first finer nail that is looked at
    GridPoint m_last;
    qdvHeightField2d m_nails;
    GridPart<Dual::SurfaceKind> m_kinds;
    /// For finer nails on the edges of the cell, where they end in the surface of the field.
    GridPart<std::optional<FieldCorner>> m_ends;
    std::vector<FieldTriangle> m_seams; ///< triangles between whole sides beside the cell and their parts in it
    bool m_hasBase = false;             ///< whether the finer cells need a base; below whole cells the field has one
    std::optional<FieldBorders> m_borders;
    std::optional<FieldLines> m_lines;
};

Scaling MakeFiner(Scaling axis)
{
    axis.spacing /= static_cast<float>(kFactor);
    axis.aside *= static_cast<float>(kFactor);
    axis.count = (axis.count - 1) * kFactor + 1;
    return axis;
}

GridPoint GetNearest(GridPoint nail)
{
    return {(nail.x + kFactor / 2) / kFactor, (nail.y + kFactor / 2) / kFactor};
}

FinerCell::FinerCell(const FieldBorders& field, GridPoint cell, const FieldLines::Around& lines,
    const std::shared_ptr<SweptPlaces>& swept, int finerCount)
    : m_field(field),
      m_x(MakeFiner(field.GetAxisX())),
      m_y(MakeFiner(field.GetAxisY())),
      m_first{std::max(cell.x * kFactor - kMargin, 0), std::max(cell.y * kFactor - kMargin, 0)},
      m_last{std::min((cell.x + 1) * kFactor + kMargin, m_x.count - 1),
          std::min((cell.y + 1) * kFactor + kMargin, m_y.count - 1)},
      m_kinds(m_first, m_last),
      m_ends(cell * kFactor, (cell + GridPoint{1, 1}) * kFactor)
{
    std::array axes{m_x, m_y};
    axes[0].count = m_last.x - m_first.x + 1;
    axes[1].count = m_last.y - m_first.y + 1;
    m_nails.Initialize(axes[0], axes[1], field.GetBase({0, 0}).z, 0);
    m_nails.Raise(field.GetFullHeight());
    m_nails.SetInitialGeometry(field.GetInitialGeometry());
    m_borders.emplace(
        m_nails, m_first, m_x, m_y, field.GetLowestWall(), kMargin, m_kinds, field.GetKindFinder(), &field.GetWhole());
    const auto hasBorder = [this, ways = swept->GetWays()](const FieldEdge& edge)
    {
        return (edge.isAlongX ? edge.nail.y : edge.nail.x) % kFactor == 0 ||
               m_borders->IsBetween(edge.nail, edge.GetEnd()) ||
               m_borders->MayHideWall({edge.nail, edge.GetEnd()}, ways);
    };
    m_lines.emplace(*m_borders, hasBorder, swept, finerCount);
    constexpr auto kRow = static_cast<std::int32_t>(std::tuple_size_v<SweptPlaces::Places>); // see `FindRow`
    swept->Enter(geom::TAlignedBox3<float>::Between(
        m_borders->GetFoot(m_first - GridPoint{1, 0}), m_borders->GetFoot(m_last + GridPoint{kRow, 0})));
    for (std::int32_t y = m_first.y; y <= m_last.y; ++y)
        FindRow(y, *swept);
    const std::array<FieldEdge, 4> edges = FieldLines::GetEdges(cell);
    for (const FieldEdge& edge : edges)
    {
        m_ends[edge.nail * kFactor] = MakeTop(field, edge.nail);
        m_ends[edge.GetEnd() * kFactor] = MakeTop(field, edge.GetEnd());
        m_hasBase |= field.GetHeight(edge.nail) == 0 || field.GetHeight(edge.GetEnd()) == 0;
    }
    const auto isKnown = [&](int i) { return !lines[i] || !lines[i]->hasMore; };
    for (int i = 0; i < 4; ++i) // first, while the nails beside these edges are the same for the next cell
        for (std::int32_t part = 0; part < kFactor && !isKnown(i); ++part)
            m_lines->Find({GetFiner(edges[i], part), edges[i].isAlongX});
    for (int i = 0; i < 4; ++i)
    {
        const bool isSide = field.IsSide(cell, i);
        if (isKnown(i) && IsPicture())
            KeepEdge(edges[i], lines[i], i < 2, isSide);
        else if (isKnown(i))
            DivideEdge(edges[i], lines[i], i < 2, isSide);
        if (!IsPicture())
            DivideBase(edges[i], lines[i], i < 2, isSide);
    }
}

/// Counts the field's nails around a finer nail, or at the ends of its edge: those with material, and all.
std::pair<int, int> FinerCell::CountFilled(GridPoint nail) const
{
    const GridPoint low{nail.x / kFactor, nail.y / kFactor};
    const GridPoint high{(nail.x + kFactor - 1) / kFactor, (nail.y + kFactor - 1) / kFactor};
    std::pair<int, int> counts;
    for (GridPoint end = low; end.y <= high.y; ++end.y)
        for (end.x = low.x; end.x <= high.x; ++end.x)
        {
            counts.first += m_field.GetHeight(end) > 0;
            ++counts.second;
        }
    return counts;
}

/// Sets a finer nail. The next cells expect a base wherever the nails of the field have material, and nowhere else.
void FinerCell::SetNail(GridPoint nail, float height, const qdvVertexData& data)
{
    const auto [filledCount, count] = CountFilled(nail);
    if (filledCount == 0)
        height = 0;
    else if (filledCount == count)
        height = m_borders->Fill(height);
    m_nails.SetNail(m_borders->GetIndex(nail), height, data);
    m_kinds[nail] = m_field.GetKindFinder() ? m_field.GetKindFinder()(data, m_borders->GetTop(nail)) : Dual::kAnyKind;
}

/// Computes a row of finer nails from the moves. Where those aren't known, the nearest nail of the field tells the
/// height. Cells side by side compute from the same points, so that they get the same result to the last bit.
void FinerCell::FindRow(std::int32_t y, SweptPlaces& swept)
{
    const std::int32_t start = (m_first.x + 1) / kFactor * kFactor - 1;
    for (std::int32_t first = start; first <= m_last.x; first += kFactor)
    {
        const Point foot = m_borders->GetFoot({first, y});
        constexpr std::size_t kCount = std::tuple_size_v<SweptPlaces::Places>;
        static_assert(kCount >= kFactor);
        const SweptPlaces::Places& places = swept.GetRow(foot, foot + Point{m_x.spacing * (kCount - 1), 0, 0});
        for (std::int32_t x = std::max(first, 0); x < first + kFactor && x <= m_last.x; ++x)
        {
            const GridPoint nail{x, y};
            const GridPoint nearest = GetNearest(nail);
            SweptPlaces::Place place = places[x - first];
            if (swept.GetUncutTop() >= SweptPlaces::kUnknown)
                if (const auto [top, normal] = m_field.FindUncut(m_borders->GetFoot(nail)); top < place.height)
                    place = {top, normal};
            qdvVertexData data = m_field.GetData(nearest);
            float height = m_field.GetHeight(nearest);
            if (nearest * kFactor != nail && !m_field.WasFilled(m_borders->GetFoot(nail), nearest))
                std::tie(height, data) = std::pair(0.0f, qdvVertexData());
            else if (nearest * kFactor != nail && (!data.HasMove() || swept.Knows(data.moveWord)))
                std::tie(height, data.normal, data.moveWord) = std::tie(place.height, place.normal, place.moveWord);
            SetNail(nail, height, data);
        }
    }
}

/// Finds the corners of the next cell's surface on an edge: the nails and, if there is a border, its ends and bends.
FinerCell::Outline FinerCell::FindOutline(const FieldEdge& edge, const std::optional<FieldLines::Line>& line) const
{
    const Point start = m_field.GetBase(edge.nail);
    const Point length = m_field.GetBase(edge.GetEnd()) - start;
    Outline outline{{MakeTop(m_field, edge.nail), 0}};
    const auto add = [&](const FieldLines::Line::Place& place, GridPoint nail)
    {
        const float share = Dot(place.position - start, length) / Dot(length, length);
        outline.push_back({{place.position, nail, FieldCorner::Place::Between, place.normal},
            std::max(share * kFactor, outline.back().place)});
    };
    if (line)
    {
        const bool isFirstUpper = m_field.IsUpper(edge.nail, edge.GetEnd());
        const auto& [near, far] = isFirstUpper ? std::tie(line->top, line->foot) : std::tie(line->foot, line->top);
        add(near.bend, edge.nail);
        add(near, edge.nail);
        add(far, edge.GetEnd());
        add(far.bend, edge.GetEnd());
    }
    outline.push_back({MakeTop(m_field, edge.GetEnd()), kFactor});
    return outline;
}

/// For meshes: lets the finer nails on an edge end in the surface of the next cell, and divides that at each of them.
void FinerCell::DivideEdge(const FieldEdge& edge, const std::optional<FieldLines::Line>& line, bool isLeft, bool isSide)
{
    const Outline outline = FindOutline(edge, line);
    std::int32_t next = 1;
    for (std::size_t part = 0; part + 1 < outline.size(); ++part)
    {
        const auto& [from, first] = outline[part];
        const auto& [to, last] = outline[part + 1];
        const bool isThere = from.nail != to.nail || m_field.GetHeight(from.nail) > 0;
        std::vector<FieldCorner> corners{from};
        for (; next < kFactor && next <= last; ++next)
        {
            const GridPoint nail = GetFiner(edge, next);
            const float height = std::lerp(from.position.z, to.position.z, (next - first) / (last - first)) -
                                 m_field.GetBase(edge.nail).z;
            SetNail(nail, isThere ? m_borders->Fill(height) : 0, m_borders->GetData(nail));
            corners.push_back({m_borders->GetTop(nail), from.nail, FieldCorner::Place::Between});
        }
        corners.push_back(to);
        if (isThere && !isSide)
            AddSeam(std::move(corners), isLeft);
    }
    for (std::int32_t i = 0; i < kFactor; ++i)
        m_lines->Set({GetFiner(edge, i), edge.isAlongX}, line ? FindPart(edge, *line, outline, i) : FieldLines::Line());
}

/// Returns what lies of a line between a finer nail and the next one. A leaning wall may go on beyond them.
FieldLines::Line FinerCell::FindPart(
    const FieldEdge& edge, const FieldLines::Line& line, const Outline& outline, std::int32_t i) const
{
    using Place = FieldLines::Line::Place;
    const auto isHere = [i](const Stop& stop) // the last one may lie on the nail behind it
    { return std::min(static_cast<std::int32_t>(stop.place), kFactor - 1) == i; };
    const auto toPlace = [](const FieldCorner& corner) { return Place{corner.position, corner.normal}; };
    const auto findEnd = [&](const Stop& stop, const Stop& bend, GridPoint nail) -> FieldLines::Line::End
    {
        const Place end = toPlace(isHere(stop) ? stop.corner : MakeTop(*m_borders, nail));
        return {end, isHere(stop) && isHere(bend) ? toPlace(bend.corner) : end};
    };
    const auto& [nearBend, near, far, farBend] = std::tie(outline[1], outline[2], outline[3], outline[4]);
    FieldLines::Line part;
    if (isHere(near) || isHere(far) || (near.place < i && far.place > i))
    {
        part = line;
        part.top = findEnd(near, nearBend, GetFiner(edge, i));
        part.foot = findEnd(far, farBend, GetFiner(edge, i + 1));
    }
    else
        for (const Stop* const bend : {&nearBend, &farBend})
            if (isHere(*bend))
                part.top = part.foot = {toPlace(bend->corner), toPlace(bend->corner)};
    const bool isFirstUpper = m_borders->IsUpper(GetFiner(edge, i), GetFiner(edge, i + 1));
    if (!isFirstUpper)
        std::swap(part.top, part.foot);
    if (isFirstUpper != m_field.IsUpper(edge.nail, edge.GetEnd()))
        part.normal *= -1.0f;
    return part;
}

/// For meshes: divides the edge of the base where only one side of it has finer nails.
void FinerCell::DivideBase(const FieldEdge& edge, const std::optional<FieldLines::Line>& line, bool isLeft, bool isSide)
{
    const int count = (m_field.GetHeight(edge.nail) > 0) + (m_field.GetHeight(edge.GetEnd()) > 0);
    if (m_hasBase == isSide || count == 0 || (count == 1 && line->hasMore))
        return;
    const auto getEnd = [&](GridPoint nail) -> FieldCorner
    {
        if (m_field.GetHeight(nail) > 0)
            return MakeBase(m_field, nail, {0, 0, -1});
        return {line->foot.position, nail, FieldCorner::Place::Between};
    };
    std::vector<FieldCorner> corners{getEnd(edge.nail)};
    for (std::int32_t i = 1; i < kFactor; ++i)
        if (const GridPoint nail = GetFiner(edge, i); m_borders->GetHeight(nail) > 0)
            corners.push_back({m_borders->GetBase(nail), GetNearest(nail), FieldCorner::Place::Between});
    corners.push_back(getEnd(edge.GetEnd()));
    AddSeam(std::move(corners), isLeft != m_hasBase);
}

/// Tells the next cell that its side from the first corner to the last one is divided at those between them. The
/// surface of the finer cells runs along them forwards or backwards.
void FinerCell::AddSeam(std::vector<FieldCorner> corners, bool isForward)
{
    if (!isForward)
        std::ranges::reverse(corners);
    for (FieldCorner& corner : corners)
        corner.isOfSeam = true;
    for (; corners.size() > 2; corners.pop_back())
        m_seams.push_back({corners.front(), corners.back(), corners.end()[-2]});
}

/// For pictures: gives the finer nails on an edge the surface that the next cell has there: that of either end, up to
/// the border.
void FinerCell::KeepEdge(const FieldEdge& edge, const std::optional<FieldLines::Line>& line, bool isLeft, bool isSide)
{
    const Point start = m_field.GetBase(edge.nail);
    const Point length = m_field.GetBase(edge.GetEnd()) - start;
    const auto getPosition = [&](const FieldLines::Line::End& end)
    { return Dot(end.position - start, length) / Dot(length, length) * kFactor; };
    KnownEdge known{edge, line, m_field.IsUpper(edge.nail, edge.GetEnd())};
    if (line)
    {
        known.near = getPosition(known.isFirstUpper ? line->top : line->foot);
        const bool isHigh = line->top.position.z != line->foot.position.z;
        known.far = isHigh ? getPosition(known.isFirstUpper ? line->foot : line->top) : known.near;
    }
    known.last = std::min(static_cast<std::int32_t>(known.near), kFactor - 1);
    known.lastInWall = std::min(static_cast<std::int32_t>(known.far), kFactor - 1);
    for (std::int32_t i = 1; i < kFactor; ++i)
        if (i > known.last && i <= known.lastInWall)
            KeepInWall(known, i);
        else
            KeepInSurface(known, i);
    KeepLines(known, isLeft, isSide);
}

/// Moves the end of a finer nail that stands between the top and the foot of a leaning wall into that wall.
void FinerCell::KeepInWall(const KnownEdge& known, std::int32_t i)
{
    const GridPoint nail = known.GetNail(i);
    const Point& top = known.line->top.position;
    const Point fall = known.line->foot.position - top;
    const float share = std::clamp((m_borders->GetTop(nail).z - top.z) / fall.z, 0.0f, 1.0f);
    m_ends[nail] =
        FieldCorner{top + fall * share, known.GetUpper(), FieldCorner::Place::Between, m_borders->GetNormal(nail)};
}

/// Moves the end of a finer nail into the surface of that end of the edge which lies on the same side of the border.
/// The nail keeps its height unless it is clearly in another surface.
void FinerCell::KeepInSurface(const KnownEdge& known, std::int32_t i)
{
    const auto& [edge, line, isFirstUpper, nearEnd, farEnd, last, lastInWall] = known;
    const GridPoint nail = known.GetNail(i);
    const bool isBefore = i <= last;
    const GridPoint end = isBefore ? edge.nail : edge.GetEnd();
    m_ends[nail] = MakeTop(m_field, end);
    float height = line ? m_field.GetHeight(end)
                        : std::lerp(m_field.GetHeight(edge.nail), m_field.GetHeight(edge.GetEnd()), 1.0f * i / kFactor);
    qdvVertexData data = m_field.GetData(end);
    bool isOther = !line || (m_borders->GetHeight(nail) > 0) != (height > 0);
    if (line && std::abs(i - (isBefore ? nearEnd : farEnd)) < (isBefore ? i : kFactor - i)) // may just touch it
    {
        const auto& [own, other] =
            isBefore == isFirstUpper ? std::tie(line->top, line->foot) : std::tie(line->foot, line->top);
        m_ends[nail] = FieldCorner{own.bend.position, end, FieldCorner::Place::Between, own.bend.normal};
        const auto getDistance = [&](const FieldLines::Line::End& side)
        {
            return std::abs(m_borders->GetTop(nail).z - side.position.z) / m_x.spacing +
                   Length(m_borders->GetNormal(nail) - side.normal);
        };
        if (height > 0)
            height = m_borders->Fill(own.position.z - m_field.GetBase(end).z);
        data.normal = own.normal;
        const bool isOnLedge = // a ledge in the cell begins here
            line->IsWall() && std::abs(m_borders->GetTop(nail).z - own.position.z) > m_x.spacing;
        isOther |= isOnLedge || getDistance(other) < getDistance(own);
    }
    if (isOther)
        SetNail(nail, height, data);
}

/// Sets the lines between the finer nails on an edge. It divides a leaning wall, and sews it to the whole one beyond.
/// If that is divided, too, both cells have the same seam, back to back, which can't be seen.
void FinerCell::KeepLines(const KnownEdge& known, bool isLeft, bool isSide)
{
    const auto& [edge, line, isFirstUpper, nearEnd, farEnd, last, lastInWall] = known;
    const GridPoint way = edge.GetEnd() - edge.nail;
    FieldLines::Line rest = line.value_or(FieldLines::Line()); // what is left of the wall behind the last nail
    const auto& [near, far] = isFirstUpper ? std::tie(rest.top, rest.foot) : std::tie(rest.foot, rest.top);
    for (std::int32_t i = 0; i < kFactor; ++i)
    {
        const GridPoint nail = known.GetNail(i);
        FieldLines::Line own = line && i >= last && i <= lastInWall ? rest : FieldLines::Line();
        if (i >= last && i < lastInWall)
        {
            const FieldLines::Line::Place ledge{m_ends[nail + way]->position, m_ends[nail + way]->normal};
            const auto make = [&](const Point& position) -> FieldCorner
            {
                return {position, known.GetUpper(), FieldCorner::Place::Between, known.line->normal, false,
                    known.GetLower(), known.line->moveWord};
            };
            const auto& [from, to] = isLeft ? std::tie(near, far) : std::tie(far, near);
            if (!isSide) // else no other cell has the whole wall
                m_seams.push_back({make(from.position), make(to.position), make(ledge.position)});
            near = (isFirstUpper ? own.foot : own.top) = {ledge, ledge};
        }
        if (m_borders->IsUpper(nail, nail + way) != isFirstUpper)
        {
            std::swap(own.top, own.foot);
            own.normal *= -1.0f;
        }
        m_lines->Set({nail, edge.isAlongX}, own);
    }
}

/// Turns a corner of a finer cell into one of the field, with the nearest nail of the field that has its surface.
void FinerCell::ToField(FieldCorner& corner) const
{
    const GridPoint nail = corner.nail;
    const std::optional<FieldCorner>& end = m_ends[nail];
    corner.nail = end ? end->nail : GetNearest(nail);
    if (corner.foot)
        corner.foot = GetNearest(*corner.foot);
    const bool isBase = corner.place == FieldCorner::Place::Base;
    if (isBase && (end || (IsPicture() && CountFilled(nail) == std::pair(2, 2)))) // the edge of the base is straight
        corner.position = m_field.GetBase(corner.nail);
    else if (end && corner.place == FieldCorner::Place::Top)
    {
        if (corner.normal == Point())
            corner.normal = end->normal;
        std::tie(corner.position, corner.place) = std::tie(end->position, end->place);
    }
    else
    {
        if (IsPicture() && corner.normal == Point())
            corner.normal = m_borders->GetNormal(nail);
        corner.place = FieldCorner::Place::Between;
    }
    if (corner.isOnTop && !corner.moveWord && !end)
        corner.moveWord = m_borders->GetData(nail).moveWord;
}

void FinerCell::AddTriangles(const FieldTriangleHandler& handle)
{
    std::ranges::for_each(m_seams, handle);
    const auto [first, last] = m_ends.GetBounds();
    for (GridPoint cell = first; cell.y < last.y; ++cell.y)
        for (cell.x = first.x; cell.x < last.x; ++cell.x)
        {
            const FieldTriangleHandler handleFiner = [&](FieldTriangle triangle)
            {
                for (FieldCorner& corner : triangle)
                    ToField(corner);
                handle(triangle);
            };
            const std::array nails{cell, cell + GridPoint{0, 1}, cell + GridPoint{1, 1}, cell + GridPoint{1, 0}};
            const auto isFilled = [this](GridPoint nail) { return m_borders->GetHeight(nail) > 0; };
            const auto make = [this](GridPoint nail) { return MakeBase(*m_borders, nail, {0, 0, -1}); };
            if (m_hasBase && std::ranges::all_of(nails, isFilled))
                AddFan(std::array{make(nails[0]), make(nails[1]), make(nails[2]), make(nails[3])}, handleFiner);
            m_lines->AddCell(cell, m_lines->FindAround(cell), handleFiner);
        }
}
} // namespace

FieldLines::Around FieldLines::FindAround(GridPoint cell)
{
    Around lines;
    const std::array<FieldEdge, 4> edges = GetEdges(cell);
    for (int i = 0; i < 4; ++i)
        if (const Line* const line = m_hasBorder(edges[i]) ? &Find(edges[i]) : nullptr; line && line->IsThere())
            lines[i] = *line;
    return lines;
}

/// Whether more lies in a cell than the lines on its edges show. Several borders may cross one edge. A rim may be round
/// between two lines, as at the end of a slot. With four lines, two opposite nails that are higher may belong together.
bool FieldLines::HaveMore(GridPoint cell, const Around& lines) const
{
    constexpr float kLevel = 0.999f;
    constexpr float kLeastTurn = 0.15f; // 1 less the cosine of the angle
    const auto isKnown = [this](const auto& line) { return m_swept->Knows(line->moveWord); };
    const auto isRound = [&](const Line& a, const Line& b)
    {
        return !a.isFollowed && !b.isFollowed && Dot(a.normal, b.normal) < 1 - kLeastTurn &&
               std::min(a.top.normal.z, b.top.normal.z) > kLevel && a.moveWord == b.moveWord && isKnown(&a);
    };
    const Line* first = nullptr;
    int count = 0;
    bool turns = false;
    for (const auto& line : lines)
        if (line && line->hasMore)
            return true;
        else if (line && line->isBorder && ++count == 1)
            first = &*line;
        else if (line && line->isBorder)
            turns = isRound(*first, *line);
    return count == 4 ? m_borders.IsSaddle(cell) && std::ranges::all_of(lines, isKnown) : count == 2 && turns;
}

void FieldLines::AddCell(GridPoint cell, const Around& lines, const FieldTriangleHandler& handle, bool hasMore)
{
    if (IsDivided(cell, lines, hasMore))
        return FinerCell(m_borders, cell, lines, m_swept, m_finerCount - 1).AddTriangles(handle);
    const FieldCell shape(m_borders, cell, lines);
    shape.AddTriangles(handle);
    for (int edge = 0; edge < 4; ++edge)
        if (m_borders.IsSide(cell, edge))
            shape.AddSide(edge, handle);
}

const FieldLines::Line& FieldLines::Find(const FieldEdge& edge)
{
    const auto [line, isNew] = m_lines.try_emplace(edge);
    if (isNew)
        line->second = m_borders.Find(edge.nail, edge.GetEnd(), *m_swept);
    return line->second;
}
} // namespace Verifier
