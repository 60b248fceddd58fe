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

/// Where the nails of a board lie in the solid that a region passes when it turns about X, Y or Z of the stock. Region
/// and board must outlive it. Threads may share it.
class qdvRevolvedNails
{
public:
    /// Throws for any other axis.
    qdvRevolvedNails(
        const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, const qdvListSurface& board);

    /// Leaves out where the solid lies beyond all material.
    void Restrict(qdvTurnedReach& reach, const qdvFieldInterleaving& slice);

    /// To be called for all nails of the rows and columns, as the cut leaves them.
    void NoticeMaterial(std::int32_t i, std::int32_t j);

    /// To be called when the solid has been cut from the slice.
    void LowerReach(qdvTurnedReach& reach) const;

    /// No other nails can meet the solid.
    Range<std::int32_t> GetRows() const { return m_rows; }
    Range<std::int32_t> GetColumns(std::int32_t row) const;

    /// Columns between those that lie in the hollow of the solid.
    Range<std::int32_t> GetHollowColumns(std::int32_t row) const;

    /// Whether material of the nail may lie in the solid: most nails around a short move are already cut there, and
    /// finding out where the solid is takes much longer.
    bool MayMeet(std::int32_t i, std::int32_t j, const qdvNail& nail) const;

    /// Heights count from the board's base. The normals are those of the solid, in the board's frame.
    struct Interval
    {
        float low;
        float high;
        cadcam::qdTPoint3d<float> lowNormal;
        cadcam::qdTPoint3d<float> highNormal;
    };

    /// Of the nail (i, j), ascending and apart.
    void Find(std::int32_t i, std::int32_t j, std::vector<Interval>& intervals) const;

private:
    std::size_t FindRing(std::int32_t i, std::int32_t j) const;
    void FindAlongAxis(double u, double v, std::vector<Interval>& intervals) const;
    void FindAcrossAxis(std::int32_t line, double beside, std::vector<Interval>& intervals) const;

    const qdvRevolvedRegion& m_region;
    const qdvListSurface& m_board;
    std::uint32_t m_axisPlace; ///< of the turning axis in the board's frame: 0 first, 1 second, 2 along the nails

    // Of nails along it: between which distances they can meet the solid, and in each ring around it, where the solid
    // is, and where material is left.
    double m_innermost = 0;
    double m_outermost = 0;
    std::vector<Range<double>> m_rings;
    std::vector<Range<double>> m_noticed;

    Range<std::int32_t> m_rows;
    Range<std::int32_t> m_lines;       ///< of the grid axis that runs along the turning axis
    Range<std::int32_t> m_linesToScan; ///< without those at either end that can't meet material

    /// The radii on each of those lines, since all its nails share them.
    std::vector<std::vector<qdvRevolvedRegion::Interval>> m_radii;
    std::vector<double> m_hollows; ///< the square of the smallest radius on each of them, less the margin
};
} // namespace Verifier::SI
