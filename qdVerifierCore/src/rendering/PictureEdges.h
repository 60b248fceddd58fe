#pragma once

#include "qdVerifierCore/src/rendering/Picture.h"
#include "settings/qdDebugSettings.h"

#include <span>

namespace Verifier
{
/// Finds the lines that are drawn over a surface. All of a picture goes by the setting as it was when this was made.
class PictureEdges
{
public:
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

    static Side MakeSide(const PictureVertex& a, const PictureVertex& b);

    /// Whether a surface with these normals at one place has an edge there.
    bool IsSharp(const Point& a, const Point& b) const { return Dot(a, b) < m_cosine && a != Point() && b != Point(); }

    /// Appends the edges at which triangles meet sharply or in two colours, and returns the sides that have no partner:
    /// the border, in an order of its own.
    std::vector<Side> Add(std::vector<Side> sides, Edges& edges) const;

    /// The same where two borders meet.
    void AddBetween(std::span<const Side> border, std::span<const Side> other, Edges& edges) const;

    struct Stroke
    {
        Edge edge;
        float length; ///< 1 is that of the shortest line
        bool isWanted;
    };

    /// Surfaces that are rough all over have no edges, and no edge ends soon after it began: of the edges that are
    /// wanted, returns those in lines that are long enough or lead from one line to another.
    static Edges RemoveShort(std::span<const Stroke> strokes);

    friend bool operator==(const PictureEdges&, const PictureEdges&) = default;

private:
    bool HasEdge(const Side& a, const Side& b) const;

    float m_cosine = 1 - qdDebugSettings::GetEdgesThreshold(); ///< of the least turn
};
} // namespace Verifier
