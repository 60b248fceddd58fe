#pragma once

#include "qdVerifierCore/src/rendering/Picture.h"
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

#include <span>

/// The lines that are drawn over a surface.
namespace Verifier::PictureEdges
{
using Point = cadcam::qdTPoint3d<float>;
using Edge = std::array<Point, 2>;
using Edges = std::vector<Edge>;

/// Of a triangle.
struct Side
{
    Edge edge;    ///< the same whichever triangle it belongs to
    Point normal; ///< of length 0 when sharp edges aren't wanted
    qdvColorData color;
};

std::vector<Side> GetSides(std::span<const qdvTriangulator::Triangle> triangles, const SurfaceKinds& kinds,
    const VerifierUtil::RenderOptions& options);

/// Appends the edges at which triangles meet sharply or in two colours, and returns the sides that have no partner.
std::vector<Side> AddEdges(std::vector<Side> sides, Edges& edges);

/// Appends the edges between colours that meet within triangles.
void AddColorEdges(const Picture& picture, Edges& edges);
} // namespace Verifier::PictureEdges
