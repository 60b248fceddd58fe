#pragma once

#include "qdVerifierCore/src/triangulation/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/Surface.h"

#include <optional>
#include <span>

/// How the surface runs through cells where the corners alone don't tell it: those with thin walls or gaps, or with
/// more than one piece of surface.
namespace Verifier::Dual
{
constexpr float kSmooth = 0.9f; ///< the cosine between parts of one surface; ridges between passes turn less

/// The surface runs over a face of a cell along lines that each join two crossings and don't cross each other. Of all
/// such ways it's the one that follows the crossings' normals best. The face goes by its axis and its lowest corner; it
/// lies between the places n and n + 1 of the cells around the edge.
struct FaceLine
{
    std::array<CrossingCorner, 2> ends;
    std::array<Vector, 3> way; ///< with a bend where the planes at both ends meet
};
std::vector<FaceLine> FindFaceLines(const BlockCrossings& crossings, int normalAxis, const Place& face);

/// The crossings on all edges of a face, in the order of a way around it. Those of an edge are added from below, by
/// `addCrossings(axis, edge, add)`.
template <class AddCrossings>
std::vector<CrossingCorner> WalkAround(int normalAxis, const Place& face, const AddCrossings& addCrossings)
{
    struct Side
    {
        int axis;
        Place edge;
        int place; ///< of the face, in the way around the edge
        bool isUpwards;
    };
    const int next = (normalAxis + 1) % 3;
    const int last = (normalAxis + 2) % 3;
    std::vector<CrossingCorner> ring;
    for (const auto& [axis, edge, place, isUpwards] : {Side{next, face, 1, true}, {last, GetNext(face, next), 0, true},
             {next, GetNext(face, last), 3, false}, {last, face, 2, false}})
    {
        const std::size_t first = ring.size();
        addCrossings(axis, edge, [&, place = place](std::uint32_t crossing) { ring.push_back({crossing, place}); });
        if (!isUpwards)
            std::reverse(ring.begin() + first, ring.end());
    }
    return ring;
}

/// Crossings that are joined by lines on the cell's faces belong to one patch. It runs from its rim on the faces
/// straight to its vertex.
struct Patch
{
    struct Corner
    {
        CrossingCorner crossing;
        FaceLine line;  ///< along which the rim goes on to the next corner
        int normalAxis; ///< of the line's face
        Place face;
        bool isAlone = false; ///< on the face, where no other line runs
        std::uint32_t vertex = 0;
    };

    std::vector<CrossingCorner> GetCorners(std::uint32_t vertex = 0) const
    {
        std::vector<CrossingCorner> corners;
        for (const Corner& corner : rim)
            if (corner.vertex == vertex)
                corners.push_back(corner.crossing);
        return corners;
    }

    std::vector<Corner> rim;
    std::vector<Vector> vertices{};   ///< mostly one or two, each with its corners
    std::vector<SurfaceKind> kinds{}; ///< between each and the next
    std::optional<Vector> edge{};     ///< of a crest that may be too narrow for two vertices
};
std::vector<Patch> FindPatches(const BlockCrossings& crossings, const Place& cell);

/// The same for a cell whose faces may be divided.
class PatchFinder
{
public:
    /// Adds a face of a grid, and the crossings on its edges in the order of a way around it. They may come from
    /// elsewhere.
    void AddFace(const BlockCrossings& grid, int normalAxis, const Place& face, std::span<const Crossing> crossings,
        const std::vector<CrossingCorner>& ring);

    std::vector<Patch> Find();

private:
    std::vector<Patch::Corner> m_lines; ///< in any order and direction
};

Vector GetMiddle(std::span<const Patch::Corner> rim);

/// Where a patch has edges that don't meet in its cell, it gets a vertex on each; ridges between passes are none. The
/// walls are those that no nail meets. One of them may be the top of a crest, with an edge on each side. Vertices that
/// stray or fold the surface are only good enough for pictures.
void DividePatch(const BlockCrossings& crossings, const PlaneSum& walls, const Crossing* top,
    const geom::TAlignedBox3<float>& box, bool mayStray, Patch& patch);

/// Moves the vertices of a cell's patches so that none goes through another one, or itself.
void KeepApart(std::span<Patch> patches);
} // namespace Verifier::Dual
