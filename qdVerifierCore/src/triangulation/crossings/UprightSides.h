#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/crossings/UprightNails.h"

#include <limits>
#include <optional>

namespace Verifier::Dual
{
/// Finds where the surface passes between two upright nails of which only one is in material at some height. Either the
/// surfaces in which the nails end meet there, or there is a wall. Two nails don't tell the place of a wall, but how it
/// runs past the nails around does.
class UprightSides
{
public:
    /// For a block of the grid. In pictures, the moves may know more than the nails.
    UprightSides(UprightNails& nails, const Place& firstPoint, const Place& size, SweptPlaces* ofPicture)
        : m_nails(nails),
          m_swept(ofPicture),
          m_first(firstPoint),
          m_size(size),
          m_known(2 * PlaceSet::kSide * PlaceSet::kSide)
    {
    }

    /// Finds the crossing of an edge along x (0) or y (1), at a height above the base.
    Crossing Find(int axis, const Place& edge, float height, bool isExit);

    /// A thin sheet of material, or a slit in material. It leans so much that a nail and the next one along x (0) or y
    /// (1) meet it at different heights.
    struct Sheet
    {
        int axis;
        Place nail;
        std::span<const qdvSurfaceElement, 2> sides;
        std::span<const qdvSurfaceElement, 2> nextSides;
        bool isSlit;
    };
    std::vector<Sheet> FindSheets();

    /// Finds where both sides of a sheet cross the edge between its nails, at a height above the base, if they do.
    std::optional<std::array<Crossing, 2>> FindSides(const Sheet& sheet, float height) const;

private:
    using Nail = GridPoint;

    /// Heights within which nothing changes.
    struct Level
    {
        float low;
        float high;
    };

    /// Between a nail in material and its neighbour without any.
    struct Gap
    {
        int axis;
        Nail filled;
        Nail way; ///< to the other one
        Nail empty;
        float length; ///< along the axis
        float height; ///< at which the surface is looked for
    };

    /// Where the surface passes through a gap: from 0 at the nail in material to 1 at the other one.
    struct Passage
    {
        float place;
        Vector normal;
        const qdvVertexData* data;
    };

    /// The plane in which a nail ends: how far from that nail it passes the height, and how much it falls on the way
    /// through the gap.
    struct Slope
    {
        float place = std::numeric_limits<float>::infinity();
        float fall = 0;
        const qdvSurfaceElement* end = nullptr;
    };

    /// The wall that was found last on an edge.
    struct Known
    {
        Level level;
        Passage wall{};
    };

    void AddSheets(int axis, const Place& place, const UprightNails::Points& nail, const UprightNails::Points& next,
        std::vector<Sheet>& sheets) const;
    Passage FindPassage(const Gap& gap, Known& known);
    Slope FindSlope(const Gap& gap, Nail nail, bool isAbove);
    static std::optional<Passage> FindMeeting(const Gap& gap, const Slope& a, const Slope& b, bool isAbove);
    const Passage& GetWall(const Gap& gap, Known& known);
    bool IsFilled(Nail nail, float height);
    const qdvSurfaceElement* FindEnd(Nail nail, float height, bool isAbove);
    bool IsInside(Nail nail) const { return m_nails.Contains(nail.x, nail.y); }
    Vector GetPosition(Nail nail) const
    {
        return {m_nails.GetCoordinate(0, nail.x), m_nails.GetCoordinate(1, nail.y), 0};
    }
    Passage FindWall(const Gap& gap);
    std::optional<Passage> FindSwept(const Gap& gap, bool isStraight);

    UprightNails& m_nails;
    SweptPlaces* m_swept;
    Place m_first;
    Place m_size;
    Level m_level{};            ///< in which no nail that was asked changes
    std::vector<Known> m_known; ///< in the order of axis, y and x of the edge
};
} // namespace Verifier::Dual
