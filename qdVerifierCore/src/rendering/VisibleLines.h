#pragma once

#include "qdVerifierCore/src/rendering/StockPicture.h"
#include "qdverifiermath/qdMatrix.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Verifier
{
/// From where a picture is seen, and how deep the window, or a part of it, shows the surface at each pixel.
struct Sight
{
    using Point = cadcam::qdTPoint3d<float>;

    Point FindWay(const Point& place) const { return eye - place * nearness; }

    Point eye;                               ///< times its nearness, which is almost 0 without perspective
    float nearness;                          ///< a factor that keeps vectors to the eye short
    float pixel;                             ///< diagonal of a pixel, as a share of the distance to the eye
    cadcam::qdMatrix<double, 4, 4> toPixels; ///< applied to rows
    int width;
    int height;
    std::vector<float> depths{}; ///< row by row from the bottom; negative ones where something else is seen
    int left = 0;                ///< of the part in the window
    int bottom = 0;
};

/// Decides which lines on a surface are seen, from the depths of the finished picture. Pixel by pixel, dots of a hidden
/// line would shine through where it lies less than a pixel behind a crest. So each line is decided as a whole:
/// 1. `AddParts` cuts strokes into parts of about a pixel, and compares each with the depths around it.
/// 2. `Join` joins strokes to lines.
/// 3. `Decide` finds out where a line changes between hidden and seen, as seldom as possible.
/// 4. `AddStretches` joins its parts to the stretches that are drawn.
///
/// The object keeps its memory for the next picture.
class VisibleLines
{
public:
    struct Stretch
    {
        const PictureEdges::Stroke* stroke;
        float begin; ///< from 0 to 1
        float end;   ///< less than the beginning if the line goes the other way than the stroke
        bool isSure; ///< if not, the depths decide, so that the line sinks behind what hides it
        float strength = 1;
    };

    /// Returns the stretches that are seen, along each line; they hold until the next call. If the stock is solid,
    /// lines are hidden where both faces look away from the eye, and hollow ones where either does, however thin the
    /// stock is there.
    const std::vector<Stretch>& Find(const StockPicture& picture, const Sight& sight, bool isSolid);

private:
    static constexpr std::size_t kStates = 3; // hidden, seen, or standing for a crest
    static constexpr std::size_t kHidden = 0;
    static constexpr std::size_t kOnCrest = 2;

    struct Part // of a stroke, hardly longer than a pixel
    {
        Stretch stretch;
        std::uint32_t pixel;
        float length;       // in pixels
        float weight;       // 0 where something lies before the surface, and little where little is seen of its faces
        std::uint8_t count; // of the pixels around that show the line
        std::array<std::uint8_t, kStates> last{}; // for each state, the best one of the part before
        bool isSeen = false;
        bool isOnCrest = false; // drawn in place of the crest that hides it
        float apart = 1e9f;     // pixels to where the line appears or disappears
    };
    struct Line
    {
        std::size_t end; // of its parts
        std::array<std::uint32_t, 2> places;
    };
    using Way = std::span<Part* const>;

    void Join(const Sight& sight);
    void CloseGaps(std::span<const PictureEdges::Point> positions, const Sight& sight);
    void Follow(std::uint32_t start);
    void AddParts(const PictureEdges::Stroke& stroke, const Sight& sight, bool isSolid);
    void MeasureEnds(Way way, const Line& line) const;
    void AddStretches();
    void Decide(Way way, const Line& line, const Sight& sight) const;

    std::vector<const PictureEdges::Stroke*> m_strokes;
    std::vector<std::array<std::uint32_t, 2>> m_ends;   // places
    std::vector<std::array<std::uint32_t, 2>> m_places; // how many strokes end there, and their numbers, joined by xor
    std::vector<bool> m_areDone;                        // strokes
    std::vector<Part> m_parts;                          // stroke by stroke
    std::vector<std::size_t> m_firstParts;              // of each stroke
    std::vector<Part*> m_ways;                          // line by line
    std::vector<Line> m_lines;
    std::vector<bool> m_areSeen;   // places to which seen lines lead
    std::vector<bool> m_haveLines; // pixels that surely show a line, and those beside rims
    std::vector<Stretch> m_stretches;
};
} // namespace Verifier
