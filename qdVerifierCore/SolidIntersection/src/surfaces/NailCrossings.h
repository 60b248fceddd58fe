#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierCore/src/nails/qdvNailCallbackCaller.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace Verifier::SI
{
/// Finds what lies within closed surfaces along the nails of a grid.
///
/// All triangles of a surface come one after the other, and leave a mark on every nail that they cross. A nail that
/// runs through an edge or a corner crosses only one of the triangles there, to the last bit: so it enters as often as
/// it leaves, and where surfaces lie within each other or overlap, counting tells what is inside any of them.
///
/// Nails stand beside their lines, as the axes tell. So a surface which only touches the stock misses those on its
/// faces, and one that ends flush with it doesn't.
class NailCrossings
{
public:
    using Vector = cadcam::qdTPoint3d<double>;
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    /// Names from here on are of walls that a surface leaves on its way. Others are of its own triangles.
    static constexpr std::uint32_t kWall = 0x80000000;

    struct End
    {
        float height;
        std::uint32_t triangle; ///< by the name that it was added with
    };
    struct Interval
    {
        End low;
        End high;
    };

    /// A place where a nail passes through a triangle.
    struct Crossing
    {
        End end;
        std::int32_t change; ///< of how many surfaces the nail is in, going up
        std::int32_t next;   ///< further up on the same nail
        float play;          ///< how far up or down it may really be
    };

    /// A point as the grid sees it: with its lines at 0, 1, 2 ... Of the nails at work, the first ones there or behind
    /// are its column and row.
    struct GridPoint
    {
        Vector place;
        std::int32_t column;
        std::int32_t row;
    };

    /// For the nails of a slice within the box. An interval that goes on above the box may end anywhere there. Where
    /// surfaces on both sides of a gap may be off by as much as it is wide, there is none, and no interval is shorter
    /// than that error: films would stay beside it. One from the surface to a wall may be, for it goes on in the step
    /// before or after. Where the tops of all nails of the grid are known, what lies above them doesn't count either.
    /// Points are in the frame of the stock, all else in that of the nails.
    NailCrossings(const Scaling& columns, const Scaling& rows, const qdvFieldInterleaving& slice,
        const geom::TAlignedBox3<float>& box, double error = 0, const float* tops = nullptr,
        const NailDirection& direction = {2, 0});

    std::vector<GridPoint> Place(const std::vector<Vector>& points, const Vector& way) const; ///< after they went it

    /// The corners run counter-clockwise seen from outside. Points that triangles share must be equal to the last bit.
    void AddTriangle(const GridPoint& a, const GridPoint& b, const GridPoint& c, std::uint32_t name)
    {
        if ((a.row == b.row && a.row == c.row) || (a.column == b.column && a.column == c.column)) // between nails
            return;
        const double lowest = std::min({a.place.z, b.place.z, c.place.z});
        if (lowest <= m_top && (!m_tops || IsBelowTops(a, b, c, lowest)))
            AddRows(a, b, c, name);
    }

    /// Calls `use` with the column, the row and the intervals of every nail that has any, and forgets all triangles.
    template <class Use>
    void TakeNails(const Use& use)
    {
        ForCrossedNails(
            [&](std::int32_t column, std::int32_t row, std::uint32_t nail)
            {
                FindIntervals(nail);
                if (!m_intervals.empty())
                    use(column, row, m_intervals);
            });
    }

    /// The same for surfaces that may have holes. Nails that don't leave them as often as they enter them go to
    /// `useOpen`, with all their crossings from the bottom.
    template <class Use, class UseOpen>
    void TakeNails(const Use& use, const UseOpen& useOpen)
    {
        ForCrossedNails(
            [&](std::int32_t column, std::int32_t row, std::uint32_t nail)
            {
                const std::int32_t lowest = m_firstCrossings[nail];
                if (!FindIntervals(nail))
                    useOpen(column, row, ListCrossings(lowest));
                else if (!m_intervals.empty())
                    use(column, row, m_intervals);
            });
    }

private:
    static constexpr std::int32_t kNone = -1;

    /// The lines at work on one axis of the grid.
    struct Lines
    {
        Lines(const Scaling& axis, const qdvFieldInterleaving& slice, float from, float to);

        double GetPlace(double coordinate) const { return (coordinate - start) * inverseSpacing; }
        std::int32_t Find(double place) const;    ///< the first one there or behind
        double GetPlace(std::int32_t line) const; ///< where it counts as standing

        double start;
        double inverseSpacing;
        double last; ///< of the grid
        double aside;
        std::int32_t first;
        std::int32_t step;
        std::int32_t count;
    };

    /// An edge that rises over the rows.
    struct Slope
    {
        Slope(const Vector& low, const Vector& high);

        Vector GetPoint(double row) const; ///< never beside the edge, also after rounding

        Vector low;
        Vector way; ///< from row to row
        double firstColumn;
        double lastColumn;
    };

    bool IsBelowTops(const GridPoint& a, const GridPoint& b, const GridPoint& c, double lowest) const;
    void AddRows(const GridPoint& a, const GridPoint& b, const GridPoint& c, std::uint32_t name);
    /// What is the same all over a triangle.
    struct Face
    {
        std::uint32_t name;
        double play;
        double lowest;
        double highest;
        bool isClockwise; ///< as far as its sorted corners go
    };

    double GetPlay(const Vector& a, const Vector& b, const Vector& c) const;
    void AddRows(const Slope& longEdge, const Slope& shortEdge, std::int32_t first, std::int32_t end, const Face& face);
    void AddCrossing(std::uint32_t nail, const End& end, std::int32_t change, float play);
    bool FindIntervals(std::uint32_t nail); ///< returns whether the nail leaves the surfaces as often as it enters them
    std::vector<Crossing> ListCrossings(std::int32_t lowest) const;

    template <class Use>
    void ForCrossedNails(const Use& use)
    {
        std::uint32_t nail = 0; // in their order in memory
        for (std::int32_t row = 0; row < m_rows.count; ++row)
            for (std::int32_t column = 0; column < m_columns.count; ++column, ++nail)
                if (m_firstCrossings[nail] != kNone)
                    use(m_columns.first + column, m_rows.first + row * m_rows.step, nail);
        m_crossings.clear();
    }

    NailDirection m_direction;
    Lines m_columns;
    Lines m_rows;
    float m_top;                ///< what lies above it doesn't count
    double m_error;             ///< of the surfaces
    const float* m_tops;        ///< of the first nail
    std::ptrdiff_t m_topsOfRow; ///< how far the next row of them is

    std::vector<std::int32_t> m_firstCrossings; ///< of every nail, from the bottom
    std::vector<Crossing> m_crossings;
    std::vector<Interval> m_intervals; ///< of the nail at work
};
} // namespace Verifier::SI
