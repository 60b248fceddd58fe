#pragma once

#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"

#include <optional>
#include <span>

/// How the surface runs through cells where their corners alone don't tell it: cells with thin walls or gaps, or with
/// more than one piece of surface.
namespace Verifier::Dual
{
/// A line in which the surface crosses a face of a cell. It joins two crossings on the edges of the face.
///
/// A face with more than two crossings could be joined in several ways without lines that cross each other.
/// `FindFaceLines` takes the one that fits the normals of the crossings best. A face is named by the axis across it and
/// its lowest corner. Around an edge, it lies between the cells number n and n + 1.
struct FaceLine
{
    std::array<CrossingCorner, 2> ends;
    std::array<Vector, 3> way; ///< from end to end, with a bend where the planes of both ends meet
};
std::vector<FaceLine> FindFaceLines(const BlockCrossings& crossings, int normalAxis, const Place& face);

/// Returns the crossings on all four edges of a face, in the order of a way around it. `addCrossings(axis, edge, add)`
/// adds those of one edge, from the lowest up.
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

/// One piece of the surface in a cell. All crossings that lines on the faces of the cell join belong to it. From this
/// rim the surface runs straight to the vertex of the patch.
struct Patch
{
    struct Corner
    {
        CrossingCorner crossing;
        FaceLine line;  ///< along which the rim goes on to the next corner
        int normalAxis; ///< of the line's face
        Place face;
        bool isAlone = false; ///< whether no other line crosses the face
        std::uint32_t vertex = 0;
        std::optional<SurfaceKind> kind{}; ///< what shows on the way to the next corner's vertex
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
    std::vector<Vector> vertices{};   ///< mostly one or two; each corner of the rim belongs to one of them
    std::vector<SurfaceKind> kinds{}; ///< what shows between each vertex and the next, unless the rim tells it
    std::optional<Vector> edge{};     ///< where the edge of a crest runs that may be too narrow for two vertices
    bool isOfLine = false;            ///< whether an engraved line passes, which nails don't know well
};
std::vector<Patch> FindPatches(const BlockCrossings& crossings, const Place& cell);

/// Finds the patches of a cell that may have faces of a finer grid.
class PatchFinder
{
public:
    /// Adds a face, or a part of one, with the crossings on its edges in the order of a way around it.
    void AddFace(const BlockCrossings& grid, int normalAxis, const Place& face, std::span<const Crossing> crossings,
        const std::vector<CrossingCorner>& ring);

    std::vector<Patch> Find();

private:
    std::vector<Patch::Corner> m_lines; ///< in any order and direction
};

Vector GetMiddle(std::span<const Patch::Corner> rim);

/// Gives a patch a vertex on each of its edges, where these don't meet in the cell. Ridges between passes don't count
/// as edges.
/// - `walls` are walls that no nail meets, from `HiddenWallFinder`.
/// - `top` is the top of a narrow crest, which has an edge on each side, or null.
/// - `mayStray` allows vertices that stray a little or fold the surface. That is good enough for pictures only.
void DividePatch(const BlockCrossings& crossings, const PlaneSum& walls, const Crossing* top,
    const geom::TAlignedBox3<float>& box, bool mayStray, Patch& patch);

/// Moves the vertices of a cell's patches so that none goes through another one, or itself.
void KeepApart(std::span<Patch> patches);
} // namespace Verifier::Dual
