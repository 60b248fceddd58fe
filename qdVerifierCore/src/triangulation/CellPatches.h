#pragma once

#include "qdVerifierCore/src/triangulation/BlockCrossings.h"

/// How the surface runs through cells where the corners alone don't tell it: those with thin walls or gaps, or with
/// more than one piece of surface.
namespace Verifier::Dual
{
/// A crossing as a cell or a face sees it.
struct CrossingCorner
{
    std::uint32_t crossing;
    int place; ///< of the cell, or of the face, in the way around the crossing's edge
};

/// The surface runs over a face of a cell along lines that each join two crossings and don't cross each other. Of all
/// such ways it's the one that follows the crossings' normals best. The face goes by its axis and its lowest corner; it
/// lies between the places n and n + 1 of the cells around the edge.
using FaceLine = std::array<CrossingCorner, 2>;
std::vector<FaceLine> FindFaceLines(const BlockCrossings& crossings, int normalAxis, const Place& face);

/// Crossings that are joined by lines on the cell's faces belong to one patch.
std::vector<std::vector<CrossingCorner>> FindPatches(const BlockCrossings& crossings, const Place& cell);
} // namespace Verifier::Dual
