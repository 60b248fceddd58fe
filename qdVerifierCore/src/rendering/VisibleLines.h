#pragma once

#include "qdVerifierCore/src/rendering/Screen.h"
#include "qdVerifierCore/src/rendering/StockPicture.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Verifier
{
/// Decides which lines along the edges of a surface are seen, from the depths of the finished picture. If each pixel
/// were decided alone, dots of a hidden line would shine through where it lies less than a pixel behind a crest. So a
/// line is decided as a whole:
/// 1. `AddParts` cuts strokes into parts of about two pixels, and counts which of the 9 pixels around show each.
/// 2. `Join` joins strokes to lines.
/// 3. `Decide` divides a line into hidden and seen stretches that fit these counts best, and are as few as possible.
/// 4. `AddStretches` makes the stretches that are drawn.
class VisibleLines
{
public:
    struct Stretch
    {
        const PictureEdges::Stroke* stroke;
        float begin; ///< share of the stroke
        float end;   ///< smaller than `begin` if the line runs against the stroke
        bool isSure; ///< if not, it is drawn only at pixels where nothing lies before it
        float strength = 1;
    };

    /// Returns the stretches that are seen, line by line; they are valid until the next call. If the stock is solid,
    /// lines are always hidden where both faces beside them look away from the eye, and hollow ones where either does.
    const std::vector<Stretch>& Find(const StockPicture& picture, const Screen& screen, bool isSolid);

private:
    static constexpr std::size_t kStates = 3; // hidden, seen, or drawn in place of the crest that hides it
    static constexpr std::size_t kHidden = 0;
    static constexpr std::size_t kOnCrest = 2;

    struct Part // of a stroke, hardly longer than two pixels
    {
        Stretch stretch;
        std::uint32_t pixel;
        float length;       // in pixels
        float weight;       // how much its count tells
        std::uint8_t count; // how many of the 9 pixels around its middle show nothing that lies before it
        bool isFree;        // whether some of them show it, and none what lies well before it
        std::array<std::uint8_t, kStates> last{}; // for each state, the best one of the part before
        bool isSeen = false;
        bool isOnCrest = false;
        float apart = 1e9f; // pixels to where the line appears or disappears
    };
    struct Line
    {
        std::size_t end;                       // of its parts in `m_ways`
        std::array<std::uint32_t, 2> vertices; // at which it begins and ends
    };
    using Way = std::span<Part* const>; // the parts of a line

    void Join(const Screen& screen);
    void CloseGaps(std::span<const PictureEdges::Point> positions, const Screen& screen);
    void Follow(std::uint32_t start);
    void AddParts(const PictureEdges::Stroke& stroke, const Screen& screen, bool isSolid);
    void MeasureEnds(Way way, const Line& line) const;
    void AddStretches();
    void Decide(Way way, const Line& line, const Screen& screen) const;

    std::vector<const PictureEdges::Stroke*> m_strokes;
    std::vector<std::array<std::uint32_t, 2>> m_ends; // the vertices at which each stroke ends
    std::vector<std::array<std::uint32_t, 2>>
        m_vertices;                        // how many strokes end there, and their numbers, joined by xor
    std::vector<bool> m_areDone;           // strokes that belong to a line already
    std::vector<Part> m_parts;             // stroke by stroke
    std::vector<std::size_t> m_firstParts; // of each stroke
    std::vector<Part*> m_ways;             // the same parts, line by line
    std::vector<Line> m_lines;
    std::vector<bool> m_areSeen;   // vertices to which seen lines lead
    std::vector<bool> m_haveLines; // pixels that surely show a line, and those beside a line before its background
    std::vector<Stretch> m_stretches;
};
} // namespace Verifier
