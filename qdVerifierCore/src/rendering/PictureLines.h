#pragma once

#include "qdVerifierCore/src/rendering/PictureEdges.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace Verifier
{
/// Joins strokes (see `PictureEdges`) to lines, which end where they stop or meet others, and decides which lines are
/// drawn, and how strongly. Short gaps in a line are closed first.
class PictureLines
{
public:
    PictureLines(PictureEdges::Strokes strokes, float leastSharpness, const geom::TAlignedBox3<float>& sight);

    /// Returns those of `count` strokes from `first` on that are drawn.
    PictureEdges::Choice Choose(std::size_t first, std::size_t count);

private:
    using Point = PictureEdges::Point;
    using Ends = std::array<std::uint32_t, 2>; // places

    enum class Kind : std::uint8_t
    {
        Unknown,
        Light,
        Link,  // too light, but leads from one to another: drawn where both are
        Open,  // too light so far, but goes on beyond the sight
        Short, // drawn where it is long with all that meet
        Long
    };
    struct Place
    {
        std::uint32_t count = 0;   // of strokes that end there
        std::uint32_t strokes = 0; // all in one by xor, so that each of two tells the other one
        float sharpness = 0;       // of the sharpest one
        float sum = 0;             // of their sharpness
        Point ways{};              // the sum of those that lead away from there
        bool isGap = false;        // another loose end lies next to this one, or anything straight ahead
        bool isSide = false;       // another line ends beside this one, which goes on
        Kind line = Kind::Unknown; // the heaviest that ends there
        std::uint32_t next = 0;    // the last of the strokes, and then another sharp place in the same slab
    };
    struct Turn // of a stroke at one of its ends, where another one leads the same way, or two end already
    {
        std::uint32_t stroke;
        std::uint32_t end;
        std::uint32_t last; // the one before it there
    };
    struct Line
    {
        std::vector<std::uint32_t> strokes; // from one end to the other
        Ends ends;                          // the same for a loop, which leads nowhere unless another line ends there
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
    std::vector<std::uint32_t> m_slabs; // a place in each, across X; not before somebody asks
    std::vector<Line> m_links;
    std::vector<Group> m_groups; // of places; not before somebody asks, as most lines are long
};
} // namespace Verifier
