/*
 * Finds which intervals of a stock's nails belong to one piece of material and unites their
 * numbers in a disjoint-set structure. The intervals of all boards are first numbered one after
 * the other. Then each board is walked row by row, and its nails are compared with their
 * neighbours at the grid lines before them and with the nails of the two other directions that
 * cross them. Those crossing nails decide whether neighbours hang together, by reaching across the
 * gap. Without boards in both other directions, overlapping heights alone decide.
 */
#include "qdVerifierCore/src/chunks/JoinTouchingMaterial.h"

#include "qdVerifierCore/src/chunks/ForEachRow.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using Interval = qdvMaterialBoard::Interval;
using Scaling = qdvMaterialBoard::Scaling;

/// A board, and the number of its first interval.
struct NumberedBoard
{
    const qdvMaterialBoard& board;
    std::uint32_t firstNumber;

    std::uint32_t GetNumber(const Interval& interval) const
    {
        // The interval must be an element of this board's own storage, not a copy: its number is
        // its distance from the first one there.
        return firstNumber + static_cast<std::uint32_t>(&interval - board.intervals.data());
    }
};

struct Lines
{
    std::int32_t first;
    std::int32_t last;

    bool IsEmpty() const { return first > last; }
};

/// The grid lines that surely lie inside of the interval.
Lines FindLinesInside(const Scaling& axis, float low, float high, float tolerance)
{
    // Clamping to one line outside of the grid on either side keeps the casts in range and the
    // result on real lines: for an interval that starts below the grid the first line is 0, for
    // one that ends above it the last is count - 1.
    const auto toLine = [&axis](double position)
    { return std::clamp((position - axis.start) / axis.spacing, -1.0, static_cast<double>(axis.count)); };
    return {static_cast<std::int32_t>(std::floor(toLine(static_cast<double>(low) + tolerance))) + 1,
        static_cast<std::int32_t>(std::ceil(toLine(static_cast<double>(high) - tolerance))) - 1};
}

/// The nails of another board that cross those of a row or a column, one at every grid line along them.
class CrossingNails
{
public:
    /// Those that run along the first axis of the board, at a line of the second one.
    static CrossingNails AlongFirstAxis(const NumberedBoard& crossing, std::int32_t j) { return {crossing, j, true}; }
    static CrossingNails AlongSecondAxis(const NumberedBoard& crossing, std::int32_t i) { return {crossing, i, false}; }

    const Scaling& GetLines() const
    {
        // The line fixed at construction is one index of the crossing nails, so the other index
        // runs over these lines, which are compared with the heights of the row's own nails.
        return m_hasLineFirst ? m_crossing.board.secondAxis : m_crossing.board.firstAxis;
    }

    /// The interval that holds everything between two positions; null when there is none.
    const Interval* Find(std::int32_t line, float from, float to) const
    {
        const float tolerance = m_crossing.board.tolerance;
        const auto nail =
            m_hasLineFirst ? m_crossing.board.GetIntervals(m_line, line) : m_crossing.board.GetIntervals(line, m_line);
        // One single interval has to span the whole way: two that leave a gap between `from` and
        // `to` don't count.
        const auto found = std::ranges::find_if(nail, [&](const Interval& interval)
            { return interval.low <= from + tolerance && interval.high >= to - tolerance; });
        return found == nail.end() ? nullptr : &*found;
    }

    std::uint32_t GetNumber(const Interval& interval) const { return m_crossing.GetNumber(interval); }

private:
    CrossingNails(const NumberedBoard& crossing, std::int32_t line, bool hasLineFirst)
        : m_crossing(crossing), m_line(line), m_hasLineFirst(hasLineFirst)
    {
    }

    const NumberedBoard& m_crossing;
    std::int32_t m_line;
    bool m_hasLineFirst;
};

/// Joins the material of one board with itself and with that of the boards across it.
class BoardJoiner
{
public:
    /// Stocks with nails of one direction have no boards across it.
    BoardJoiner(const NumberedBoard& own, const NumberedBoard* alongFirstAxis, const NumberedBoard* alongSecondAxis,
        qdvDsu& pieces)
        : m_own(own), m_alongFirstAxis(alongFirstAxis), m_alongSecondAxis(alongSecondAxis), m_pieces(pieces)
    {
    }

    void JoinRow(std::int32_t j) const
    {
        const qdvMaterialBoard& board = m_own.board;
        for (std::int32_t i = board.nails.x0; i < board.nails.x1; ++i)
        {
            const auto nail = board.GetIntervals(i, j);
            if (nail.empty())
                continue;
            const float x = board.firstAxis.GetCoordinate(i);
            const float y = board.secondAxis.GetCoordinate(j);
            // Without crossing nails for both ways nothing tells what fills the gap, so a shared
            // range of heights is enough.
            if (!m_alongFirstAxis || !m_alongSecondAxis)
            {
                if (i > 0)
                    JoinOverlaps(board.GetIntervals(i - 1, j), nail);
                if (j > 0)
                    JoinOverlaps(board.GetIntervals(i, j - 1), nail);
                continue;
            }
            const auto alongFirst = CrossingNails::AlongFirstAxis(*m_alongFirstAxis, j);
            const auto alongSecond = CrossingNails::AlongSecondAxis(*m_alongSecondAxis, i);
            if (i > 0)
                JoinNeighbours(board.GetIntervals(i - 1, j), board.firstAxis.GetCoordinate(i - 1), nail, x, alongFirst);
            if (j > 0)
                JoinNeighbours(
                    board.GetIntervals(i, j - 1), board.secondAxis.GetCoordinate(j - 1), nail, y, alongSecond);
            JoinWithCrossing(nail, x, alongFirst);
            JoinWithCrossing(nail, y, alongSecond);
        }
    }

private:
    /// Calls `join` for every two intervals that lie beside each other, with the heights of their overlap.
    template <class Join>
    void ForEachOverlap(std::span<const Interval> a, std::span<const Interval> b, const Join& join) const
    {
        // Walks both lists at once, so they must be sorted by height and free of overlaps. The
        // interval that ends first is left behind, as nothing further can meet it: for a = 0-4,
        // 6-9 and b = 3-7, `join` gets 3-4 and then 6-7.
        for (auto p = a.begin(), q = b.begin(); p != a.end() && q != b.end();)
        {
            const float low = std::max(p->low, q->low);
            const float high = std::min(p->high, q->high);
            if (high - low > m_own.board.tolerance)
                join(*p, *q, low, high);
            if (p->high < q->high)
                ++p;
            else
                ++q;
        }
    }

    void Unite(const Interval& p, const Interval& q) const { m_pieces.Unite(m_own.GetNumber(p), m_own.GetNumber(q)); }

    void JoinOverlaps(std::span<const Interval> a, std::span<const Interval> b) const
    {
        ForEachOverlap(a, b, [this](const Interval& p, const Interval& q, float, float) { Unite(p, q); });
    }

    void JoinNeighbours(std::span<const Interval> a, float positionOfA, std::span<const Interval> b, float positionOfB,
        const CrossingNails& crossing) const
    {
        const auto isThin = [&](const Interval& interval) { return FindLines(interval, crossing).IsEmpty(); };
        ForEachOverlap(a, b,
            [&](const Interval& p, const Interval& q, float low, float high)
            {
                const Lines lines = FindLinesInside(crossing.GetLines(), low, high, m_own.board.tolerance);
                // A grid line inside the overlap leaves the decision to the crossing nails.
                // Without one, only a thin part is joined: with lines at whole heights, 0-5 and
                // 4.3-4.8 are, since the second holds no line, but 0-4.8 and 4.3-9 stay apart
                // here.
                bool areJoined = lines.IsEmpty() && (isThin(p) || isThin(q));
                for (std::int32_t line = lines.first; line <= lines.last && !areJoined; ++line)
                    areJoined = crossing.Find(line, positionOfA, positionOfB);
                if (areJoined)
                    Unite(p, q);
            });
    }

    /// Neighbours are joined already, so the outermost crossing nails stand for those between them.
    void JoinWithCrossing(std::span<const Interval> nail, float position, const CrossingNails& crossing) const
    {
        for (const Interval& interval : nail)
        {
            const Lines lines = FindLines(interval, crossing);
            const auto joinAt = [&](std::int32_t line)
            {
                const Interval* other = crossing.Find(line, position, position);
                if (other)
                    m_pieces.Unite(m_own.GetNumber(interval), crossing.GetNumber(*other));
                return other != nullptr;
            };
            std::int32_t line = lines.first;
            while (line <= lines.last && !joinAt(line))
                ++line;
            for (std::int32_t last = lines.last; last > line && !joinAt(last);)
                --last;
        }
    }

    Lines FindLines(const Interval& interval, const CrossingNails& crossing) const
    {
        return FindLinesInside(crossing.GetLines(), interval.low, interval.high, m_own.board.tolerance);
    }

    const NumberedBoard& m_own;
    const NumberedBoard* m_alongFirstAxis;
    const NumberedBoard* m_alongSecondAxis;
    qdvDsu& m_pieces;
};
} // namespace

void JoinTouchingMaterial(const std::vector<qdvMaterialBoard>& boards, qdvDsu& pieces)
{
    // Filled completely before anything points into it, as the joiners keep references and
    // pointers to its elements. Boards with 5, 3 and 4 intervals start at the numbers 0, 5 and 8,
    // so `pieces` needs room for 12.
    std::vector<NumberedBoard> numbered;
    std::uint32_t count = 0;
    for (const qdvMaterialBoard& board : boards)
    {
        numbered.push_back({board, count});
        count += static_cast<std::uint32_t>(board.intervals.size());
    }
    const auto findBoard = [&](std::uint32_t direction)
    {
        const auto found =
            std::ranges::find(numbered, direction % 3, [](const NumberedBoard& item) { return item.board.direction; });
        return found == numbered.end() ? nullptr : &*found;
    };
    for (const NumberedBoard& own : numbered)
    {
        const std::uint32_t direction = own.board.direction;
        const BoardJoiner joiner(own, findBoard(direction + 1), findBoard(direction + 2), pieces);
        ForEachRow(own.board.nails, [&](std::int32_t j) { joiner.JoinRow(j); });
    }
}
} // namespace Verifier
