#pragma once

#include "qdVerifierCore/src/rendering/Picture.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace Verifier
{
/// Finds the lines that are drawn over a surface, where it has edges or two colours meet:
/// 1. `Add` compares triangles that share a side, and `AddBetween` those at the border between two pieces of a picture.
///    Each side with an edge becomes a stroke.
/// 2. `DropCrowded` leaves out those that would blacken a slope of fine steps.
/// 3. `PictureLines` decides which of the others are drawn.
///
/// The settings are read when this object is made, so that they are the same for the whole picture.
class PictureEdges
{
public:
    using Point = cadcam::qdTPoint3d<float>;
    using Edge = std::array<Point, 2>;

    /// A side between two triangles at which the surface has an edge, or two colours meet.
    struct Stroke
    {
        Edge edge;
        float length;    ///< in `PictureLines`, as a share of the shortest line that is drawn alone
        float sharpness; ///< at a right angle about 1
        bool isHollow = false;
        std::array<Point, 2> faces{};         ///< the normals of both faces, twice as long
        std::array<qdvColorData, 2> colors{}; ///< to its left and right, where nothing else differs
        std::array<float, 2> strength{1, 1};  ///< from 0 to 1; lines fade out where they end in a smooth face

        qdvColorData GetColor(const qdvColorData& ofLines, int end) const
        {
            return {ofLines.red, ofLines.green, ofLines.blue, static_cast<std::uint8_t>(ofLines.alpha * strength[end])};
        }

        friend bool operator==(const Stroke&, const Stroke&) = default;
    };
    using Strokes = std::vector<Stroke>;

    /// A side of a triangle.
    struct Side
    {
        Edge edge;                    ///< from end to end, in the same direction for both triangles
        std::array<Point, 2> normals; ///< that are shown at its ends
        qdvColorData color;           ///< the same for all triangles when edges between colours aren't wanted
        bool isReversed = false;      ///< whether the triangle lies to the right of the edge
    };

    static Side MakeSide(const PictureVertex& a, const PictureVertex& b);

    /// Whether a surface with these normals at one place has an edge there. A blunt one counts, too, as a line may go
    /// on there.
    bool IsSharp(const Point& a, const Point& b) const
    {
        return 1 - Dot(a, b) > kFaint * GetLeastSharpness() && a != Point() && b != Point();
    }

    /// Appends a stroke for each side at which triangles meet sharply or in two colours. Returns the sides that only
    /// one triangle has, which are the border of the piece, in an order of its own.
    std::vector<Side> Add(std::vector<Side> sides, Strokes& strokes) const;

    /// Appends the strokes where the borders of two pieces meet.
    void AddBetween(std::span<const Side> border, std::span<const Side> other, Strokes& strokes) const;

    /// How sharp the surface must turn to have an edge.
    float GetLeastSharpness() const { return std::max(1 - m_cosine, 0.0f); }

    friend bool operator==(const PictureEdges&, const PictureEdges&) = default;

private:
    static constexpr float kFaint = 0.7f; ///< a share of the least sharpness; with that much, lines still go on

    Stroke MakeStroke(const Side& a, const Side& b) const;

    float m_cosine = 1 - qdDebugSettings::GetEdgesThreshold(); ///< the cosine of the least angle of an edge
};
} // namespace Verifier
