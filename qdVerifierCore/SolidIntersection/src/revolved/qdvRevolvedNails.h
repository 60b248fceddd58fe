#pragma once

#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>
#include <vector>

namespace Verifier::SI
{
class qdvTurnedReach;

/// Finds which intervals of a board's nails lie in the solid that results when a region turns about the X, Y or Z axis
/// of the stock.
///
/// A nail along the axis keeps its distance from it, so the region at this radius tells the intervals. A nail across
/// the axis passes the rings that the region forms at its place on the axis. Seen along the axis, with a ring between
/// the radii r and R, and a nail at the distance b from the axis:
///
///              nail
///               |        height
///           . - | - .     sqrt(R*R - b*b)
///         .   . | .   .   sqrt(r*r - b*b)
///        :   :  |  :   :
///         .   . | .   .  -sqrt(r*r - b*b)
///           . - | - .    -sqrt(R*R - b*b)
///
/// Region and board must outlive this object. Threads may share it.
class qdvRevolvedNails
{
public:
    /// Throws if `axis` is none of the three.
    qdvRevolvedNails(
        const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, const qdvListSurface& board);

    /// Leaves out lines or rings of nails where the solid meets no material. `reach` knows where material is left.
    void Restrict(qdvTurnedReach& reach, const qdvFieldInterleaving& slice);

    /// Only nails in these rows and columns can meet the solid.
    Range<std::int32_t> GetRows() const { return m_rows; }
    Range<std::int32_t> GetColumns(std::int32_t row) const;

    /// Columns of nails that pass through the hole in the middle of the solid.
    Range<std::int32_t> GetHollowColumns(std::int32_t row) const;

    using Normal = cadcam::qdTPoint3d<float>;

    /// An interval of a nail that lies in the solid. The normals point out of the solid, in the board's coordinates.
    struct Interval
    {
        std::int32_t column;
        float low; ///< from the board's base
        float high;
        Normal lowNormal;
        Normal highNormal;
    };

    /// Neighbouring nails of a row, with their intervals by column and height. Use the same object for many rows.
    struct Row
    {
        std::int32_t number = 0;
        Range<std::int32_t> columns{0, -1};
        std::vector<Interval> intervals{};

        // Only for nails along the turning axis: their distances from it, and the numbers of the rings in which they
        // stand.
        std::vector<double> radii{};
        std::vector<std::int32_t> rings{};
        std::vector<qdvRevolvedRegion::Interval> lengths{};
    };

    enum class Sought
    {
        All,  ///< of all nails, also where there is no material
        Met,  ///< only intervals with material
        Cuts, ///< the same, and only the normals of surfaces that a cut may leave
    };
    void Find(Row& row, Sought sought) const;

    /// To be called for all nails within `GetRows` and `GetColumns`, after they were cut. Collects what `LowerReach`
    /// needs.
    void NoticeMaterial(const Row& row);

    /// Tells `reach` how far the material still extends. To be called when the whole slice is cut.
    void LowerReach(qdvTurnedReach& reach) const;

private:
    /// Where a line across the axis enters or leaves the region.
    struct RadialEnd
    {
        double radius;
        qdvRevolvedRegion::Point normal;
    };
    struct Ring
    {
        RadialEnd low;
        RadialEnd high;
    };
    class Finder;

    const qdvRevolvedRegion& m_region;
    const qdvListSurface& m_board;
    /// Direction of the turning axis on the board: 0 along the first grid axis, 1 along the second, 2 along the nails.
    std::uint32_t m_axisPlace;

    // Only for nails along the turning axis: the smallest and the largest distance at which they can meet the solid;
    // and, for rings of one nail distance around the axis, where the solid lies and where material is left.
    double m_innermost = 0;
    double m_outermost = 0;
    std::vector<Range<double>> m_rings;
    std::vector<Range<double>> m_noticed;

    Range<std::int32_t> m_rows;
    Range<std::int32_t> m_lines;       ///< grid lines across the turning axis that meet the solid
    Range<std::int32_t> m_linesToScan; ///< the same without lines at both ends where the solid meets no material

    /// For each of these lines, the region's radii there: all nails of the line share them.
    std::vector<std::vector<Ring>> m_radii;
    std::vector<double> m_hollows; ///< for each line, the square of the smallest radius, less a margin
};
} // namespace Verifier::SI
