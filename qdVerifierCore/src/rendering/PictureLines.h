#pragma once

#include "qdVerifierCore/src/rendering/PictureEdges.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace Verifier
{
/// Decides which strokes (see `PictureEdges`) are drawn, and how strongly. A *line* is a chain of strokes. It ends at a
/// *place* where it stops, or where other lines meet it.
/// 1. The constructor tidies up: it closes short gaps, and drops slivers and double lines.
/// 2. `Follow` collects the strokes of a line, joins its ends to others nearby, and weighs it: by length and sharpness,
///    and by whether it leads from one line to another.
/// 3. Heavy lines are drawn. Some are only drawn together with the lines that they meet (`Kind`, `FindGroups`).
///
/// All lengths are shares of the shortest line that is drawn alone.
class PictureLines
{
public:
    /// All strokes in the box `sight` must be given.
    PictureLines(PictureEdges::Strokes strokes, float leastSharpness, const geom::TAlignedBox3<float>& sight);

    struct Choice
    {
        PictureEdges::Strokes strokes;
        /// Whether no line goes on beyond the sight, so that it could still become important enough.
        bool isSure = true;
    };

    /// Returns those of `count` strokes from `first` on that are drawn. The others only tell how lines go on.
    Choice Choose(std::size_t first, std::size_t count);

private:
    using Point = PictureEdges::Point;
    using Ends = std::array<std::uint32_t, 2>; // places

    enum class Kind : std::uint8_t
    {
        Unknown,
        Light,
        Link,  // too light alone, but leads from one line to another: drawn if both are
        Open,  // too light so far, but goes on where this object knows no strokes
        Short, // heavy, but drawn only if it is long enough together with all lines that meet it
        Long
    };
    struct Place
    {
        std::uint32_t count = 0;   // of strokes that end there
        std::uint32_t strokes = 0; // their numbers, joined by xor: where two end, each tells the other one
        float sharpness = 0;       // of the sharpest one
        float sum = 0;             // of their sharpness
        Point ways{};              // sum of the directions in which they lead away
        bool isGap = false;        // whether another loose end, or a line straight ahead, lies close by
        bool isSide = false;       // whether another line ends beside this place of a line that goes on
        Kind line = Kind::Unknown; // the kind of the heaviest line that ends there
        std::uint32_t next = 0;    // first the last stroke that was added, later the next sharp place in the same slab
    };
    struct Turn // a stroke at a place where another one leads the same way, or where two others end
    {
        std::uint32_t stroke;
        std::uint32_t end;
        std::uint32_t last; // the one before it there
    };
    struct Line
    {
        std::vector<std::uint32_t> strokes; // from one end to the other
        Ends ends;                          // the same twice for a loop, which leads nowhere unless others end there
        float length = 0;
        float weight = 0;
    };
    struct Group // of lines that meet
    {
        float share = 0;
        bool isInSight = true;
    };

    void FillPlaces();
    void CloseGaps();
    void FlattenSlivers();
    void JoinTwins();
    void ReachSides();
    void Follow(std::uint32_t start);
    Line FindLine(std::uint32_t start) const;
    void ReachOthers(Line& line);
    template <class Condition> // of a place and the way there
    std::optional<std::uint32_t> FindNearest(const Point& point, float reach, const Condition& isWanted);
    Kind Weigh(const Line& line) const;
    void FinishEnds(Line& line);
    void FindGroups();

    bool IsSecond(std::uint32_t end, std::uint32_t stroke) const { return m_ends[stroke][1] == end; }
    bool IsMet(std::uint32_t end) const { return m_places[end].count > 1 || m_places[end].isGap; }
    bool IsInSight(std::uint32_t place) const { return m_sight.Contains(m_positions[place]); }
    const PictureEdges::Stroke& GetMiddle(const Line& line) const
    {
        return m_strokes[line.strokes[line.strokes.size() / 2]];
    }
    float GetShare(std::uint32_t stroke) const;

    PictureEdges::Strokes m_strokes;
    float m_leastSharpness;
    geom::TAlignedBox3<float> m_sight;
    std::vector<Ends> m_ends;       // of strokes
    std::vector<Kind> m_lines;      // to which strokes belong
    std::vector<Point> m_positions; // of places
    std::vector<Place> m_places;
    std::vector<Turn> m_turns;
    std::vector<std::uint32_t> m_slabs; // the first place in each slab across X, for `FindNearest`
    std::vector<Line> m_links;
    std::vector<Group> m_groups; // of places; filled when a line needs it, as most are long
};
} // namespace Verifier
