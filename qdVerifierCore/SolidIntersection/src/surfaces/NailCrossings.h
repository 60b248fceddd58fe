#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierCore/src/nails/qdvNailCallbackCaller.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace Verifier::SI
{
/// Finds which intervals of the nails of a grid lie inside closed surfaces.
///
/// The triangles of the surfaces are added one after the other. Each is scan-converted, as when pixels are filled, and
/// leaves a crossing on every nail that passes through it. From the bottom to the top of a nail, each crossing then
/// enters or leaves a surface, and the nail is inside while it has entered more often than left (the nonzero winding
/// rule). So surfaces may overlap or lie within each other.
///
/// A nail through an edge or a corner crosses exactly one of the triangles that meet there, also after rounding. Nails
/// stand a little beside their grid lines (`aside` of the axes). So a surface that only touches the stock's side misses
/// the nails there, and one that ends flush with it covers them.
class NailCrossings
{
public:
    using Vector = cadcam::qdTPoint3d<double>;
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    /// Triangles with names from here on belong to walls that the rim of a moving surface sweeps. Smaller names are the
    /// surface's own triangles.
    static constexpr std::uint32_t kWall = 0x80000000;

    struct End
    {
        float height;
        std::uint32_t triangle; ///< the name that was given to `AddTriangle`
    };
    struct Interval
    {
        End low;
        End high;
    };

    /// A point where a nail passes through a triangle.
    struct Crossing
    {
        End end;
        std::int32_t change; ///< 1 if the nail enters a surface here (from below), -1 if it leaves one
        std::int32_t next;   ///< index of the next crossing further up on the same nail
        float play;          ///< how far above or below this height the true crossing may be
    };

    /// A point in grid coordinates: the grid lines are at x, y = 0, 1, 2 ... `column` and `row` are the first of the
    /// nails that are looked at, at or behind the point.
    struct GridPoint
    {
        Vector place;
        std::int32_t column;
        std::int32_t row;
    };

    /// Looks at the nails of a slice that stand within the box. Intervals that go on above the box end somewhere above
    /// it.
    ///
    /// `error` is how far the surfaces may be from the true ones. Gaps between intervals that are no wider than this
    /// may explain are closed, or cuts would leave thin films there; intervals shorter than it are dropped. Only those
    /// between the surface and a wall are kept, as they go on in the step before or after.
    ///
    /// `tops` are the heights of all nails of the grid, if known: triangles above them are skipped.
    ///
    /// Points are given in the stock's coordinates, the box and the tops in those of the nails.
    NailCrossings(const Scaling& columns, const Scaling& rows, const qdvFieldInterleaving& slice,
        const geom::TAlignedBox3<float>& box, double error = 0, const float* tops = nullptr,
        const NailDirection& direction = {2, 0});

    /// Converts points to grid coordinates, after moving them by `way`.
    std::vector<GridPoint> Place(const std::vector<Vector>& points, const Vector& way) const;

    /// The corners run counter-clockwise seen from outside. Points that triangles share must be equal to the last bit.
    void AddTriangle(const GridPoint& a, const GridPoint& b, const GridPoint& c, std::uint32_t name)
    {
        // No nail passes through it.
        if ((a.row == b.row && a.row == c.row) || (a.column == b.column && a.column == c.column))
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

    /// Those lines on one axis of the grid that are looked at.
    struct Lines
    {
        Lines(const Scaling& axis, const qdvFieldInterleaving& slice, float from, float to);

        double GetPlace(double coordinate) const { return (coordinate - start) * inverseSpacing; }
        std::int32_t Find(double place) const;    ///< the first line at or behind a place
        double GetPlace(std::int32_t line) const; ///< where its nails stand

        double start;
        double inverseSpacing;
        double last; ///< position of the grid's last line
        double aside;
        std::int32_t first;
        std::int32_t step;
        std::int32_t count;
    };

    /// An edge of a triangle, from its end on the lower row to that on the higher one.
    struct Slope
    {
        Slope(const Vector& low, const Vector& high);

        /// Where it crosses a row; rounding never moves this point beyond the edge's ends.
        Vector GetPoint(double row) const;

        Vector low;
        Vector way; ///< what a point on the edge moves by from one row to the next
        double firstColumn;
        double lastColumn;
    };

    bool IsBelowTops(const GridPoint& a, const GridPoint& b, const GridPoint& c, double lowest) const;
    void AddRows(const GridPoint& a, const GridPoint& b, const GridPoint& c, std::uint32_t name);
    /// What all crossings of a triangle share.
    struct Face
    {
        std::uint32_t name;
        double play;
        double lowest;
        double highest;
        bool isClockwise; ///< whether its corners, sorted by rows, run clockwise
    };

    double GetPlay(const Vector& a, const Vector& b, const Vector& c) const;
    void AddRows(const Slope& longEdge, const Slope& shortEdge, std::int32_t first, std::int32_t end, const Face& face);
    void AddCrossing(std::uint32_t nail, const End& end, std::int32_t change, float play);
    bool FindIntervals(std::uint32_t nail); ///< returns whether the nail leaves the surfaces as often as it enters them
    std::vector<Crossing> ListCrossings(std::int32_t lowest) const;

    template <class Use>
    void ForCrossedNails(const Use& use)
    {
        std::uint32_t nail = 0; // nails come in the order in which they are stored
        for (std::int32_t row = 0; row < m_rows.count; ++row)
            for (std::int32_t column = 0; column < m_columns.count; ++column, ++nail)
                if (m_firstCrossings[nail] != kNone)
                    use(m_columns.first + column, m_rows.first + row * m_rows.step, nail);
        m_crossings.clear();
    }

    NailDirection m_direction;
    Lines m_columns;
    Lines m_rows;
    float m_top;                ///< material ends below this height
    double m_error;             ///< how far the surfaces may be from the true ones
    const float* m_tops;        ///< height of the first nail that is looked at, or null
    std::ptrdiff_t m_topsOfRow; ///< distance from one row to the next in `m_tops`

    std::vector<std::int32_t> m_firstCrossings; ///< for every nail, the index of its lowest crossing
    std::vector<Crossing> m_crossings;
    std::vector<Interval> m_intervals; ///< those of the present nail
};
} // namespace Verifier::SI
