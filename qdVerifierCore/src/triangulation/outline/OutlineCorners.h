#pragma once

#include "qdVerifierCore/src/triangulation/outline/End.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <vector>

namespace Verifier::Dual::Outline
{
/// The corners that the outline of a turned surface has in a cell of the grid, in the order of the outline. The outline
/// is the section of the stock with the half-plane beside its axis:
///
///     y: distance from the axis
///     |    ____
///     |   |    \____      A shaft with a chamfer: its outline has a face for each line here,
///     |   |         |     and a corner wherever two of them meet.
///     +------------------ x: along the axis
struct OutlineCorners
{
    std::vector<OfStock> places;
    std::vector<qdvVertexData> faces;  ///< what has left the face behind each corner
    std::vector<std::uint32_t> ofEnds; ///< for each nail end in the cell, the number of the corner beside it

    /// Adds the corner in which two faces meet, as near to it as the box allows. The second face has its normal and its
    /// data in `next`.
    void AddCorner(const End& corner, const End& next, const geom::TAlignedBox3<float>& box);

    /// Adds a nail end. It lies on the face before the corner number `behind`.
    void AddEnd(const Vector& place, std::size_t behind);
};

constexpr double kParallel = 0.05; ///< the sine between faces that meet in no clear corner

/// How far the outline turns from one normal to another: the sine of the angle between them.
inline double GetTurn(const Vector& from, const Vector& to)
{
    return from.x * to.y - from.y * to.x;
}

/// Where two faces meet in the half-plane. Where they are nearly parallel, it is the middle between their ends.
Vector Meet(const End& one, const End& other);
} // namespace Verifier::Dual::Outline
