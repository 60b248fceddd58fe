#include "qdVerifierCore/src/triangulation/cells/CellVertices.h"

#include "qdVerifierCore/src/triangulation/cells/CellEdges.h"
#include "qdVerifierCore/src/triangulation/cells/FindVertex.h"
#include "qdVerifierCore/src/triangulation/cells/HiddenWalls.h"
#include "qdVerifierCore/src/triangulation/cells/PutOnRim.h"
#include "qdVerifierCore/src/triangulation/cells/PutOnSweep.h"
#include "qdVerifierCore/src/triangulation/moves/SweptRoundings.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier::Dual
{
CellVertices::CellVertices(NailsInSight& nails, const BlockCrossings& crossings, SweptPlaces& swept, ThinCuts& cuts,
    CrossingKinds& kinds, const SurfaceTolerance& tolerance)
    : m_nails(nails),
      m_crossings(crossings),
      m_swept(swept),
      m_cuts(cuts),
      m_kinds(kinds),
      m_tolerance(tolerance),
      m_walls(nails, crossings, &swept),
      m_outlines(nails, crossings, swept, kinds)
{
}

std::optional<Vector> CellVertices::FindOnly(const Place& cell, std::span<const CrossingCorner> patch)
{
    const Place opposite = cell + Place{1, 1, 1};
    const geom::TAlignedBox3<float> box = m_crossings.GetBox(cell, opposite);
    if (const std::optional<Outline::OutlineCorners> corners = m_outlines.Find(patch, box))
        return corners->places.size() == 1 ? std::optional(corners->places.front()) : std::nullopt;
    const PlaneSum walls = m_walls.Find(cell, patch, true).planes;
    const Vector meeting = FindVertex(m_crossings, cell, m_crossings.GetCrossings(), patch, walls, box, &m_swept);
    if (NeedsTwo(patch, meeting, walls) || FindStrip(cell, patch))
        return std::nullopt;
    const Vector vertex = PutOnRim(m_nails, m_crossings, cell, patch, patch, meeting);
    if (const std::optional<Vector> rounded = FindOnRoundings(m_crossings, m_swept, vertex, patch, box))
        return rounded;
    if (walls.GetCount() == 0 && !m_kinds.AreSame(patch))
        for (const auto& [axis, borders] : m_kinds.FindBorders(cell, opposite))
            if (const std::optional<Vector> border = borders->FindBorder(
                    m_crossings.GetFirstPoint() + cell, box, AreAlongAxis(kCrossedEdges[m_crossings.GetCorners(cell)])))
                return border;
    return PutOnSweep(m_crossings, m_tolerance.findSweep, cell, patch, walls, box, vertex);
}

/// Whether one vertex can't show a patch. None is on both edges of a narrow crest, on both levels of a step, or on all
/// sides of a thin rod.
bool CellVertices::NeedsTwo(std::span<const CrossingCorner> patch, const Vector& vertex, const PlaneSum& walls) const
{
    constexpr float kParallel = 0.99f;
    constexpr float kFarthest = 0.097f; // in nail distances; steps of a fifth have two edges
    constexpr float kOnStep = 0.02f;    // the same where the wall of a step is known
    const qdvExtFieldWorkpiece& stock = m_crossings.GetStock();
    const auto isParallel = [&](const CrossingCorner& corner)
    { return Dot(m_crossings[corner].normal, m_crossings[patch.front()].normal) > kParallel; };
    const bool isOnStep = walls.GetCount() > 0 && std::ranges::all_of(patch, isParallel);
    const float farthest = (isOnStep ? kOnStep : kFarthest) * stock.GetPrecision();
    const auto isMissed = [&](const CrossingCorner& corner)
    { return std::abs(Dot(m_crossings[corner].normal, vertex - m_crossings[corner].position)) > farthest; };
    return stock.HasLevelNails() && std::ranges::any_of(patch, isMissed);
}

/// Returns the border of a strip of floor that the tool of a wall has left, and the strip's kind. If it is narrower
/// than a cell or two, pictures need both that border and the foot of the wall.
std::optional<std::pair<Vector, SurfaceKind>> CellVertices::FindStrip(
    const Place& cell, std::span<const CrossingCorner> patch)
{
    constexpr float kSteep = 0.1f; // the normal along the nails of the floor
    if (!m_crossings.HasSharpNails())
        return std::nullopt;
    const Place opposite = cell + Place{1, 1, 1};
    for (const auto& [axis, borders] : m_kinds.FindBorders(cell, opposite))
    {
        const auto isOfWall = [&, axis = axis](const CrossingCorner& corner)
        { return std::abs(m_crossings[corner].normal[axis]) < kSteep; };
        const auto wall = std::ranges::find_if(patch, isOfWall);
        if (wall == patch.end())
            continue;
        const SurfaceKind kind = m_kinds[*wall];
        const auto isBefore = [&, foot = m_crossings[*wall]](const CrossingCorner& corner)
        { return m_kinds[corner] != kind && Dot(foot.normal, m_crossings[corner].position - foot.position) > 0; };
        if (std::ranges::any_of(patch, isBefore))
            if (const auto border = borders->FindBorderOfStrip(
                    m_crossings.GetFirstPoint() + cell, m_crossings.GetBox(cell, opposite), kind))
                return std::pair(*border, kind);
    }
    return std::nullopt;
}

std::vector<Patch> CellVertices::FindAll(const Place& cell)
{
    std::vector<Patch> patches = FindPatches(m_crossings, cell);
    bool isOnOutline = false;
    for (Patch& patch : patches)
    {
        if (m_tolerance.keepsApart)
            BendRim(patch);
        auto found = m_cuts.Find(cell, patch.GetCorners());
        patch.isOfLine = found.has_value();
        if (!found)
            found = m_outlines.Find(patch.GetCorners(), m_crossings.GetBox(cell, cell + Place{1, 1, 1}));
        if (!found)
        {
            FindVertices(cell, patches.size() == 1, patch);
            continue;
        }
        isOnOutline = true;
        patch.vertices = std::move(found->places);
        for (std::size_t i = 0; i < patch.rim.size(); ++i)
            patch.rim[i].vertex = found->ofEnds[i];
        for (std::size_t i = 0; i < patch.vertices.size(); ++i)
            patch.kinds.push_back(m_kinds.Find(found->faces[i], patch.vertices[i]));
    }
    if (!isOnOutline)
        KeepApart(patches);
    return patches;
}

/// Corrects how the rim of a patch crosses faces where no other line does: a wall that no nail meets may end the
/// surface before its planes meet. Both cells at the face find the same.
void CellVertices::BendRim(Patch& patch)
{
    for (Patch::Corner& corner : patch.rim)
    {
        if (!corner.isAlone)
            continue;
        Place size{1, 1, 1};
        size[corner.normalAxis] = 0;
        std::array ends = corner.line.ends;
        std::ranges::sort(ends, {}, &CrossingCorner::crossing);
        const auto [walls, end] = m_walls.Find(corner.face, ends, true, size);
        const geom::TAlignedBox3<float> box = m_crossings.GetInnerBox(corner.face, corner.face + size);
        corner.line.way[1] = FindVertex(m_crossings, corner.face, m_crossings.GetCrossings(), ends, walls, box);
    }
}

/// Finds one or two vertices of a patch, and what shows between them.
void CellVertices::FindVertices(const Place& cell, bool isAlone, Patch& patch)
{
    const std::vector<CrossingCorner> all = patch.GetCorners();
    const geom::TAlignedBox3<float> box = m_crossings.GetInnerBox(cell, cell + Place{1, 1, 1});
    const auto [walls, end] = m_walls.Find(cell, all, isAlone);
    patch.vertices = {FindVertex(m_crossings, cell, m_crossings.GetCrossings(), all, walls, box, &m_swept)};
    if (NeedsTwo(all, patch.vertices.front(), walls))
        DividePatch(m_crossings, walls, end && end->isExit ? &*end : nullptr, box, !m_tolerance.keepsApart, patch);
    if (patch.vertices.size() > 1)
    {
        for (std::size_t i = 0; i < patch.rim.size(); ++i)
            if (Patch::Corner& corner = patch.rim[i]; corner.vertex != patch.rim[(i + 1) % patch.rim.size()].vertex)
                corner.kind = FindKindBetween(patch, corner.line, end);
    }
    else if (const auto strip = FindStrip(cell, all))
    {
        patch.vertices.push_back(strip->first);
        patch.kinds = {strip->second};
        for (Patch::Corner& corner : patch.rim)
            corner.vertex = m_kinds[corner.crossing] != strip->second;
    }
    for (std::uint32_t i = 0; i < patch.vertices.size(); ++i)
    {
        const std::vector<CrossingCorner> own = patch.GetCorners(i);
        const Vector onRim = PutOnRim(m_nails, m_crossings, cell, own, all, patch.vertices[i]);
        const Vector vertex = PutOnSweep(m_crossings, m_tolerance.findSweep, cell, own, walls, box, onRim);
        patch.vertices[i] = FindOnRoundings(m_crossings, m_swept, vertex, own, box).value_or(vertex);
    }
}

/// Returns the kind of the surface between both vertices of a patch, which no nail may meet, where a line of its rim
/// passes. A cut takes what lies before its surfaces, so it leaves nothing behind their planes: between two levels the
/// lower one's has made the wall. Another wall that the levels lie behind is one in which the step ends.
SurfaceKind CellVertices::FindKindBetween(
    const Patch& patch, const FaceLine& line, const std::optional<Crossing>& hidden) const
{
    if (hidden && hidden->data)
        return m_kinds.Find(*hidden, hidden->normal);
    constexpr float kAlike = 0.9f; // the cosine between two levels
    constexpr float kBehind = -4;  // counts so much more
    const bool areLevels = Dot(m_crossings[line.ends[0]].normal, m_crossings[line.ends[1]].normal) > kAlike;
    const auto getDistance = [&](const Patch::Corner& corner)
    {
        const Crossing& crossing = m_crossings[corner.crossing];
        const auto getHeight = [&](const Vector& place) { return Dot(crossing.normal, place - crossing.position); };
        if (areLevels && getHeight(line.way[0]) + getHeight(line.way[2]) < 0)
            return std::numeric_limits<float>::max();
        const auto [least, most] = std::minmax({getHeight(patch.vertices.front()), getHeight(patch.vertices.back())});
        return std::max(kBehind * least, most);
    };
    return m_kinds[std::ranges::min_element(patch.rim, {}, getDistance)->crossing];
}
} // namespace Verifier::Dual
