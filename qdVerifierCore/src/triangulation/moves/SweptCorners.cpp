/*
 * Finds what tools have left between upright nails, where the nails alone would miss an edge or a
 * wall. For a cell, the four sides between its nails are searched for a hidden surface. If one
 * makes an edge that a single vertex can't show, each nail gets its own vertex from the planes
 * around it. Single places and walls are answered by the same finder, which is made anew for each
 * call. What is worth keeping lies in the `SweptPlaces` passed in: queries add regions to it, so
 * threads must not use the same one at once.
 */
#include "qdVerifierCore/src/triangulation/moves/SweptCorners.h"

#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/moves/SweptSection.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Dual
{
namespace
{
// In nail distances.
constexpr float kExact = 0.02f;
constexpr float kNear = 0.05f;
constexpr float kLeastGap = 0.1f;
constexpr float kReach = 0.3f; ///< of what rounds a wall between nails

constexpr float kEdge = 0.8f; ///< the cosine; where passes meet in a corner, ridges turn more than elsewhere

class CornerFinder
{
public:
    // Heights of swept places count from m_base, while crossings have absolute ones. Thus it is
    // subtracted on the way into a section and added again to results.
    CornerFinder(const qdvExtFieldWorkpiece& stock, SweptPlaces& swept)
        : m_swept(swept), m_base(stock.GetSurfaces().back().GetBase()), m_spacing(stock.GetPrecision())
    {
    }

    /// What lies between two nails whose surfaces don't just meet there.
    std::optional<Crossing> FindBetween(const Crossing& a, const Crossing& b) const
    {
        // Both numbers tell how far the plane of `a` is above that of `b`, once at each nail. If
        // the signs differ, the planes cross between the nails and nothing needs to be hidden
        // there. Floors at heights 0 and 1 give -1 twice, so something must join them.
        const float atA = a.position.z - b.GetHeight(a.position);
        const float atB = a.GetHeight(b.position) - b.position.z;
        if (atA * atB <= 0 || std::min(std::abs(atA), std::abs(atB)) <= kLeastGap * m_spacing)
            return std::nullopt;
        const Vector foot = GetFoot(a.position);
        const Vector way = GetFoot(b.position) - foot;
        const SweptSection section = MakeSection(foot, way, GetUncut(a, b));
        // The factor turns a difference in height into a distance from the plane. On a slope with
        // a normal Z of 0.5, 0.04 nail distances in height are 0.02 off the plane.
        const auto isRight = [&](const SweptPlaces::Place& place, const Crossing& end)
        { return std::abs(place.height + m_base - end.position.z) * end.normal.z <= kExact * m_spacing; };
        // If the moves don't explain the surfaces at both nails, something else has shaped them,
        // and what the section shows in between can't be relied on.
        const bool isKnown = section.IsKnown() && isRight(section.GetStart(), a) && isRight(section.GetEnd(), b);
        const auto hidden = isKnown ? section.FindHidden() : std::nullopt;
        return hidden ? std::optional(Crossing{
                            foot + way * hidden->share + Vector{0, 0, hidden->place.height}, hidden->place.normal})
                      : std::nullopt;
    }

    std::optional<Crossing> FindWall(const Crossing& upper, const Crossing& lower) const
    {
        if (!MayHaveWall(upper.position, lower.position))
            return std::nullopt;
        const Vector foot = GetFoot(upper.position);
        const Vector way = GetFoot(lower.position) - foot;
        // Unlike in FindBetween, ends that differ from the nails are not refused: the places of
        // the nails are handed to the section for correction.
        SweptSection section = MakeSection(foot, way, GetUncut(upper, lower));
        const auto getPlace = [&](const Crossing& end) -> SweptPlaces::Place {
            return {end.position.z - m_base, end.normal, nullptr, end.data->moveWord};
        };
        if (!section.IsKnown() || !section.Correct(getPlace(upper), getPlace(lower)))
            return std::nullopt;
        const auto breaks = section.FindBreaks(upper.normal, lower.normal);
        // The highest break must be a wall, and the first and last break must not stand apart,
        // since then there is something else between the nails.
        if (!breaks || !breaks->highest.isWall || breaks->first.to < breaks->last.to)
            return std::nullopt;
        const Vector inside = section.FindInside(breaks->highest);
        if (inside == Vector()) // no known move has cut it
            return std::nullopt;
        // `way` is level, so the crossing keeps the height of the upper nail.
        return Crossing{upper.position + way * breaks->highest.to, inside};
    }

    Crossing FindPlace(const Vector& place) const
    {
        // Lowering only ever takes away, so the places start at the uncut top, which remains if no
        // move comes here. Both ends of the line are the same point, so the first place is enough.
        SweptPlaces::Places places;
        places.fill(GetUncut());
        m_swept.GetNear(GetFoot(place)).Lower(GetFoot(place), GetFoot(place), places);
        return {{place.x, place.y, m_base + places.front().height}, places.front().normal};
    }

private:
    /// Whether the side of a tool may have stood between two places. Of passes that tips have left beside each other,
    /// which are many, none has.
    bool MayHaveWall(const Vector& upper, const Vector& lower) const
    {
        const float margin = kReach * m_spacing;
        for (const ToolWays::Group& group : m_swept.GetWays()->GetGroups())
            for (const ToolWays::Cutter& cutter : group.cutters)
            {
                const bool isStepped = cutter.solids.size() > 1; // then it has several sides
                // Height above the tip at which the side begins. A tool with several solids may
                // have one lower down, so zero leaves none out.
                const float side = isStepped ? 0 : cutter.part.profile->GetHeightOfLargestRadius();
                auto box = geom::TAlignedBox3<float>::Between(upper, lower).Grown({cutter.radius, cutter.radius, 0});
                // Depth has no limit, as a tool whose tip was far below still cuts with its side.
                // Upwards, a pass counts only if its side begins no higher than the upper nail,
                // give or take the margin.
                box.min.z = -ToolWays::Box::kFar;
                box.max.z = upper.z - side + margin;
                for (const ToolWays::Piece& way : group.FindPieces(box))
                    if (way.FindGap(lower).length < cutter.radius + margin &&
                        (isStepped || way.FindGap(upper).length > cutter.radius - margin))
                        return true;
            }
        return false;
    }

    Vector GetFoot(const Vector& place) const { return {place.x, place.y, m_base}; }
    SweptPlaces::Place GetUncut() const { return {m_swept.GetUncutTop() - m_base, {0, 0, 1}}; }

    /// The uncut surface at the first of two nails. Unless the stock had a flat top, only an uncut nail tells it.
    SweptPlaces::Place GetUncut(const Crossing& a, const Crossing& b) const
    {
        if (m_swept.GetUncutTop() < SweptPlaces::kUnknown || a.data->HasMove() == b.data->HasMove())
            return GetUncut();
        // The plane of the nail without a move is continued to the first nail, where the section
        // starts.
        const Crossing& uncut = a.data->HasMove() ? b : a;
        return {uncut.GetHeight(a.position) - m_base, uncut.normal};
    }

    SweptSection MakeSection(const Vector& foot, const Vector& way, const SweptPlaces::Place& uncut) const
    {
        return {m_swept.GetNear(foot), foot, way, uncut, {kExact, kNear * m_spacing}};
    }

    SweptPlaces& m_swept;
    float m_base;
    float m_spacing;
};
} // namespace

std::optional<SweptCorners> FindSweptCorners(
    const BlockCrossings& crossings, const Place& cell, std::span<const CrossingCorner> nails, SweptPlaces& swept)
{
    constexpr float kOwnWeight = 5; // those beside it may not meet there
    if (!swept.HasMoves())
        return std::nullopt;
    std::array<Crossing, 4> ends;
    // The places must be 0 to 3, all given, and go round the cell: below, i and i + 1 count as
    // neighbours, and i and i + 2 as opposite.
    for (const auto& [crossing, place] : nails)
        ends[place] = crossings[crossing];
    // Here kExact is compared with a normal, not a distance: surfaces that are upright or face
    // down are left to others.
    if (std::ranges::any_of(ends, [](const Crossing& end) { return !end.isExit || end.normal.z <= kExact; }))
        return std::nullopt;
    const CornerFinder finder(crossings.GetStock(), swept);
    std::array<std::optional<Crossing>, 4> between;
    PlaneSum all;
    for (std::size_t i = 0; i < ends.size(); ++i)
    {
        all.Add(ends[i].position, ends[i].normal);
        between[i] = finder.FindBetween(ends[i], ends[(i + 1) % 4]);
        if (between[i])
            all.Add(between[i]->position, between[i]->normal);
    }
    // A hidden surface makes an edge if it turns by more than about 37 degrees from that of some
    // nail. Without hidden surfaces there is no edge either, so such cells end here.
    const auto isOfEdge = [&](const std::optional<Crossing>& plane)
    { return plane && std::ranges::any_of(ends, [&](auto& end) { return Dot(end.normal, plane->normal) < kEdge; }); };
    if (std::ranges::none_of(between, isOfEdge))
        return std::nullopt;
    const geom::TAlignedBox3<float> box = crossings.GetInnerBox(cell, cell + Place{1, 1, 1});
    const Vector vertex = all.FindMeetingPoint(box);
    const float gap = kExact * crossings.GetStock().GetPrecision();
    // One vertex will do if it lies on the planes of all four nails, within 0.02 nail distances.
    if (std::ranges::all_of(ends, [&](auto& end) { return std::abs(Dot(vertex - end.position, end.normal)) <= gap; }))
        return std::nullopt;
    SweptCorners corners;
    for (std::size_t i = 0; i < ends.size(); ++i)
    {
        const std::size_t next = (i + 1) % ends.size();
        const std::size_t last = (i + 3) % ends.size();
        PlaneSum planes;
        planes.Add(ends[i].position, ends[i].normal * kOwnWeight);
        // Where nothing is hidden on a side, the surface of the next nail takes its place. Nail 0
        // meets what is between 0 and 1, and what is between 3 and 0.
        for (const Crossing& plane : {between[i].value_or(ends[next]), between[last].value_or(ends[last])})
            planes.Add(plane.position, plane.normal);
        corners.vertices[i] = planes.FindMeetingPoint(box);
    }
    // The swept height in the middle of the cell decides how to divide it. If vertices 0 and 2 are
    // at height 2, 1 and 3 at 0, and the surface at 1.8, the errors are 0.2 and 1.8, so the line
    // runs from 0 to 2. Equal errors also choose 0.
    const float height = finder.FindPlace((ends[0].position + ends[2].position) / 2).position.z;
    const auto getError = [&](int i)
    { return std::abs((corners.vertices[i].z + corners.vertices[i + 2].z) / 2 - height); };
    corners.first = getError(0) <= getError(1) ? 0 : 1;
    return corners;
}

Crossing FindSweptPlace(const qdvExtFieldWorkpiece& stock, const Vector& place, SweptPlaces& swept)
{
    return CornerFinder(stock, swept).FindPlace(place);
}

std::optional<Crossing> FindSweptWall(
    const qdvExtFieldWorkpiece& stock, const Crossing& upper, const Crossing& lower, SweptPlaces& swept)
{
    return CornerFinder(stock, swept).FindWall(upper, lower);
}
} // namespace Verifier::Dual
