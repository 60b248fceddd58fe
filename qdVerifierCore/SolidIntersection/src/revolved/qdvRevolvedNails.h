#pragma once

#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/src/nails/qdvNail.h"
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

    /// The number of the ring around the axis in which a nail along it stands. 0 for nails across the axis.
    std::size_t FindRing(std::int32_t i, std::int32_t j) const;

    /// To be called for each nail within `GetRows` and `GetColumns`, after it was cut. Collects what `LowerReach`
    /// needs.
    void NoticeMaterial(std::size_t ring, const qdvNail& nail);

    /// Tells `reach` how far the material still extends. To be called when the whole slice is cut.
    void LowerReach(qdvTurnedReach& reach) const;

    /// Only nails in these rows and columns can meet the solid.
    Range<std::int32_t> GetRows() const { return m_rows; }
    Range<std::int32_t> GetColumns(std::int32_t row) const;

    /// Columns of nails that pass through the hole in the middle of the solid.
    Range<std::int32_t> GetHollowColumns(std::int32_t row) const;

    /// A quick test whether material of the nail may lie in the solid. Most nails around a short move were cut before,
    /// and `Find` takes much longer.
    bool MayMeet(std::int32_t i, std::int32_t j, std::size_t ring, const qdvNail& nail) const;

    /// Heights are measured from the board's base. The normals point out of the solid, in the board's coordinates.
    struct Interval
    {
        float low;
        float high;
        cadcam::qdTPoint3d<float> lowNormal;
        cadcam::qdTPoint3d<float> highNormal;
    };

    /// Returns the intervals of the nail (i, j) that lie in the solid, sorted, without overlaps.
    void Find(std::int32_t i, std::int32_t j, std::vector<Interval>& intervals) const;

private:
    void FindAlongAxis(double u, double v, std::vector<Interval>& intervals) const;
    void FindAcrossAxis(std::int32_t line, double beside, std::vector<Interval>& intervals) const;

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
    std::vector<std::vector<qdvRevolvedRegion::Interval>> m_radii;
    std::vector<double> m_hollows; ///< for each line, the square of the smallest radius, less a margin
};
} // namespace Verifier::SI
