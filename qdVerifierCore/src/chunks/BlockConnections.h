#pragma once

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"

#include <vector>

namespace Verifier
{
/// Tells which material in a block of the grid hangs together, for stocks with nails in three directions.
///
/// Material is one piece along the edges of the grid until the surface crosses them, and on both ends of the lines
/// along which the surface runs over the faces between them. So chunks are what the surface shows as separate, also
/// where it encloses walls or gaps thinner than the distance of the nails. What meets only at an edge or a corner stays
/// apart.
class BlockConnections
{
public:
    static constexpr std::uint32_t kNothing = ~0u;

    BlockConnections(
        const qdvExtFieldWorkpiece& stock, const Dual::Place& firstPoint, const Dual::Place& size = Dual::kWholeBlock);

    /// A number that all material of a piece has in common, for material between two positions on the nail at a place.
    /// `kNothing` where the other nails know of no material.
    std::uint32_t Find(int axis, Dual::Place nail, float low, float high);

    /// Whether such a piece is more than a tip or a film between the grid points.
    bool HoldsPoint(std::uint32_t piece) const { return piece < m_runCount; }

    /// The pieces in the first two or the last two layers of grid points, which the next block knows as well.
    std::vector<std::uint32_t> FindBorder(int axis, bool isUpper);

private:
    static Dual::PlaceSet FindRuns(const Dual::BlockCrossings& crossings);
    void NumberCrossings();
    void JoinRows(int axis);
    void JoinOverFaces(const Dual::Place& cell);

    std::uint32_t GetRun(const Dual::Place& point) const
    {
        return m_runs.GetNumber(point) - (m_runs.Contains(point) ? 0 : 1);
    }

    /// The number of the material at a position on an edge.
    std::uint32_t FindOnEdge(int axis, const Dual::Place& edge, float position) const;
    std::uint32_t FindBeside(int axis, const Dual::Place& point) const;

    std::array<VerifierUtil::qdFieldCoordinateScaling, 3> m_axes;
    Dual::Place m_first;
    Dual::BlockCrossings m_crossings;
    Dual::PlaceSet m_runs; ///< where material begins in a row of grid points along x
    std::uint32_t m_runCount;
    std::vector<std::uint32_t> m_ofCrossings; ///< the run that ends there, or a number for material between two of them
    qdvDsu m_sets;
};
} // namespace Verifier
