#pragma once

#include "qdVerifierCore/src/triangulation/cells/CellPatches.h"
#include "qdVerifierCore/src/triangulation/cells/HiddenWalls.h"
#include "qdVerifierCore/src/triangulation/moves/ThinCuts.h"
#include "qdVerifierCore/src/triangulation/outline/CellOutlines.h"

#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace Verifier::Dual
{
/// Finds where the surface has its vertices in the cells of a block. All rules come together here that look farther
/// than to the planes of the crossings in the cell: what no nail meets, outlines of turned parts, borders between
/// kinds, and for exact meshes the surfaces that tools have left.
class CellVertices
{
public:
    /// All arguments must outlive this object.
    CellVertices(NailsInSight& nails, const BlockCrossings& crossings, SweptPlaces& swept, ThinCuts& cuts,
        CrossingKinds& kinds, const SurfaceTolerance& tolerance);

    /// Returns the vertex of a cell that has only this patch, or nothing if it needs several.
    std::optional<Vector> FindOnly(const Place& cell, std::span<const CrossingCorner> patch);

    /// Returns the patches of any cell, with all their vertices.
    std::vector<Patch> FindAll(const Place& cell);

private:
    bool NeedsTwo(std::span<const CrossingCorner> patch, const Vector& vertex, const PlaneSum& walls) const;
    std::optional<std::pair<Vector, SurfaceKind>> FindStrip(const Place& cell, std::span<const CrossingCorner> patch);
    void BendRim(Patch& patch);
    void FindVertices(const Place& cell, bool isAlone, Patch& patch);
    SurfaceKind FindKindBetween(const Patch& patch, const FaceLine& line, const std::optional<Crossing>& hidden) const;

    NailsInSight& m_nails;
    const BlockCrossings& m_crossings;
    SweptPlaces& m_swept;
    ThinCuts& m_cuts;
    CrossingKinds& m_kinds;
    const SurfaceTolerance& m_tolerance;
    HiddenWallFinder m_walls;
    Outline::CellOutlines m_outlines;
};
} // namespace Verifier::Dual
