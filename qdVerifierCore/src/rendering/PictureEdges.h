#pragma once

#include "qdVerifierCore/src/rendering/Picture.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace Verifier
{
/// Finds the lines that are drawn over a surface. All of a picture goes by the setting as it was when this was made.
class PictureEdges
{
public:
    using Point = cadcam::qdTPoint3d<float>;
    using Edge = std::array<Point, 2>;

    struct Stroke
    {
        Edge edge;
        float length;    ///< when lines are chosen, by that of the shortest one that is drawn alone
        float sharpness; ///< at a right angle about 1
        bool isHollow = false;
        std::array<Point, 2> faces{};         ///< normals of those that meet there, twice as long
        std::array<qdvColorData, 2> colors{}; ///< to its left and right, where nothing else differs
        std::array<float, 2> strength{1, 1};  ///< at its ends: lines fade out where they end in a smooth face

        qdvColorData GetColor(const qdvColorData& ofLines, int end) const
        {
            return {ofLines.red, ofLines.green, ofLines.blue, static_cast<std::uint8_t>(ofLines.alpha * strength[end])};
        }
    };
    using Strokes = std::vector<Stroke>;

    struct Choice
    {
        Strokes strokes;
        bool isSure = true; ///< no line that is too light so far goes on beyond the sight
    };

    /// Of a triangle.
    struct Side
    {
        Edge edge;                    ///< the same whichever triangle it belongs to
        std::array<Point, 2> normals; ///< that are shown at its ends; of length 0 when sharp edges aren't wanted
        qdvColorData color;           ///< the same for all triangles when edges between colours aren't wanted
        bool isReversed = false;      ///< whether the triangle lies to the right of the edge
    };

    static Side MakeSide(const PictureVertex& a, const PictureVertex& b);

    /// Whether a surface with these normals at one place has an edge there, or one that only goes on from elsewhere.
    bool IsSharp(const Point& a, const Point& b) const
    {
        return 1 - Dot(a, b) > kFaint * GetLeastSharpness() && a != Point() && b != Point();
    }

    /// Appends the edges at which triangles meet sharply or in two colours, and returns the sides that have no partner:
    /// the border, in an order of its own.
    std::vector<Side> Add(std::vector<Side> sides, Strokes& strokes) const;

    /// The same where two borders meet.
    void AddBetween(std::span<const Side> border, std::span<const Side> other, Strokes& strokes) const;

    /// Of what is an edge.
    float GetLeastSharpness() const { return std::max(1 - m_cosine, 0.0f); }

    /// Surfaces that are rough all over have no edges, and no edge ends soon after it began. Lines are drawn that weigh
    /// at least 1, the longer and sharper the more. Those that lead from one to another weigh more the sharper these
    /// are. Short blunt ridges in smooth faces have none, as in reliefs, unless they run out from a corner of the part.
    /// Returns theirs among some of the strokes, of which the others tell how they go on, as far as they are in sight.
    Choice Choose(Strokes strokes, std::size_t first, std::size_t count, const geom::TAlignedBox3<float>& sight) const;

    friend bool operator==(const PictureEdges&, const PictureEdges&) = default;

private:
    static constexpr float kFaint = 0.7f; ///< of the least sharpness: lines go on there

    Stroke MakeStroke(const Side& a, const Side& b) const;

    float m_cosine = 1 - qdDebugSettings::GetEdgesThreshold(); ///< of the least turn
};
} // namespace Verifier
