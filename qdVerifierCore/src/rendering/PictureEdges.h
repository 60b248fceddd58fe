#pragma once

#include "qdVerifierCore/src/rendering/Picture.h"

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
    Edge edge;                    ///< the same whichever triangle it belongs to
    std::array<Point, 2> normals; ///< that are shown at its ends; of length 0 when sharp edges aren't wanted
    qdvColorData color;           ///< the same for all triangles when edges between colours aren't wanted
};

Side MakeSide(const PictureVertex& a, const PictureVertex& b);

/// Whether a surface with these normals at one place has an edge there.
bool IsSharp(const Point& a, const Point& b);

/// Appends the edges at which triangles meet sharply or in two colours, and returns the sides that have no partner: the
/// border, in an order of its own.
std::vector<Side> AddEdges(std::vector<Side> sides, Edges& edges);

/// The same where two borders meet.
void AddEdgesBetween(std::span<const Side> border, std::span<const Side> other, Edges& edges);

/// Surfaces that are rough all over have no edges: lines go that are shorter, unless they reach the border,
/// beyond which they may go on.
void RemoveShort(Edges& edges, std::span<const Side> border, float shortest);
} // namespace Verifier::PictureEdges
