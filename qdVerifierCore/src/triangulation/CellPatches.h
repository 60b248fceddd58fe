#pragma once

#include "qdVerifierCore/src/triangulation/BlockCrossings.h"

#include <span>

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

/// From one end of a line to the other one, with a bend where the planes at both ends meet.
using Way = std::array<Vector, 3>;

/// Of all lines on a face. None goes through another one.
std::vector<Way> FindWays(
    const BlockCrossings& crossings, int normalAxis, const Place& face, std::span<const FaceLine> lines);

/// Crossings that are joined by lines on the cell's faces belong to one patch. It runs from its rim on the faces
/// straight to its vertex.
struct Patch
{
    std::vector<CrossingCorner> corners;
    std::vector<Way> rim;

    void Append(const Patch& other);
};
std::vector<Patch> FindPatches(const BlockCrossings& crossings, const Place& cell);

/// Moves the vertices of a cell's patches so that none goes through another one.
void KeepApart(std::span<const Patch> patches, std::span<Vector> vertices);
} // namespace Verifier::Dual
