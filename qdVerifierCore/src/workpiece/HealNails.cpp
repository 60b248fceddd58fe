#include "qdVerifierCore/src/workpiece/HealNails.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/workpiece/NailOps.h"
#include "qdVerifierCore/src/workpiece/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <limits>
#include <numeric>
#include <span>
#include <vector>

namespace Verifier
{
namespace
{
using Scaling = qdvWorkpiece::Scaling;

/// What the three nails through a grid point say: a bit each for being in material, and above them one for ending
/// there.
using Votes = std::uint8_t;
constexpr unsigned kAllBoards = 7;
constexpr int kEndShift = 3;

unsigned GetInside(Votes votes)
{
    return votes & kAllBoards;
}

bool IsDefect(Votes votes)
{
    return GetInside(votes) != 0 && GetInside(votes) != kAllBoards;
}

/// Most of those that don't end there decide. If they are as many on both sides, it's material.
bool IsMaterial(Votes votes)
{
    const unsigned sure = ~static_cast<unsigned>(votes >> kEndShift) & kAllBoards;
    return std::popcount(GetInside(votes) & sure) >= std::popcount(~GetInside(votes) & sure);
}

float GetHeight(std::int32_t line, float spacing)
{
    return static_cast<float>(line) * spacing;
}

/// The lines [first, last) of the grid across a nail.
struct LineRange
{
    std::int32_t first;
    std::int32_t last;

    std::int32_t Clamp(float line) const
    {
        return static_cast<std::int32_t>(std::clamp(line, static_cast<float>(first), static_cast<float>(last)));
    }
};

/// The first line above a height.
std::int32_t FindLineAbove(float height, float spacing, const LineRange& range)
{
    std::int32_t line = range.Clamp(std::floor(height / spacing) + 1);
    while (line < range.last && GetHeight(line, spacing) <= height)
        ++line;
    while (line > range.first && GetHeight(line - 1, spacing) > height)
        --line;
    return line;
}

/// Counts what a nail says for the places of the lines, which lie `stride` apart. A last point without a partner
/// doesn't count.
void Vote(const qdvNail& nail, std::uint32_t board, float spacing, float tolerance, const LineRange& range,
    Votes* places, std::size_t stride)
{
    const auto getPlace = [&](std::int32_t line) -> Votes& { return places[stride * (line - range.first)]; };
    for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
    {
        const std::int32_t end = FindLineAbove(nail[entry + 1].height, spacing, range);
        for (std::int32_t line = FindLineAbove(nail[entry].height, spacing, range); line < end; ++line)
            getPlace(line) |= 1 << board;
        for (const std::size_t i : {entry, entry + 1})
        {
            const std::int32_t line = range.Clamp(std::round(nail[i].height / spacing));
            if (line < range.last && std::abs(nail[i].height - GetHeight(line, spacing)) <= tolerance)
                getPlace(line) |= 1 << (board + kEndShift);
        }
    }
}

/// A place where a nail has to change: a line across it.
struct Fault
{
    std::uint32_t board;
    std::size_t nail;
    std::int32_t line;

    friend auto operator<=>(const Fault&, const Fault&) = default;
};

/// Goes through the grid in layers across Z, as many at once as fit well into memory.
class DefectFinder
{
public:
    explicit DefectFinder(const qdvExtFieldWorkpiece& stock)
        : m_boards(stock.GetSurfaces()),
          m_axes(stock.GetScaling()),
          m_layerSize(static_cast<std::size_t>(m_axes[0].count) * m_axes[1].count)
    {
    }

    /// Calls `use(votes, place)` for every defect of a portion, in the order of z, y and x.
    template <class Use>
    void ForEachDefect(std::int32_t portion, const Use& use) const
    {
        const LineRange layers{
            portion * GetLayersAtOnce(), std::min((portion + 1) * GetLayersAtOnce(), m_axes[2].count)};
        const std::vector<Votes> votes = CollectVotes(layers);
        auto place = votes.begin();
        for (std::int32_t z = layers.first; z < layers.last; ++z)
            for (std::int32_t y = 0; y < m_axes[1].count; ++y)
                for (std::int32_t x = 0; x < m_axes[0].count; ++x, ++place)
                    if (IsDefect(*place))
                        use(*place, std::array{x, y, z});
    }

    template <class Work>
    void ForEachPortion(const Work& work) const
    {
        misc::ParallelFor(
            qdDebugSettings::GetHealParallel() ? qdOpenMPParams::GetThreadCount() : 1, GetPortionCount(), work);
    }

    std::int32_t GetPortionCount() const { return (m_axes[2].count + GetLayersAtOnce() - 1) / GetLayersAtOnce(); }

private:
    std::int32_t GetLayersAtOnce() const
    {
        constexpr std::size_t kPlacesAtOnce = 1 << 22;
        return static_cast<std::int32_t>(std::clamp<std::size_t>(kPlacesAtOnce / m_layerSize, 1, 64));
    }

    std::vector<Votes> CollectVotes(const LineRange& layers) const
    {
        const auto [x, y, z] = m_axes;
        std::vector<Votes> votes(m_layerSize * (layers.last - layers.first));
        const auto vote = [&](std::uint32_t board, std::int32_t i, std::int32_t j, const LineRange& lines,
                              std::size_t first, std::size_t stride)
        {
            Vote(m_boards[board].GetNail(i, j), board, m_axes[board].spacing, m_boards[board].GetNailTolerance(), lines,
                votes.data() + first, stride);
        };
        for (std::int32_t j = 0; j < y.count; ++j)
            for (std::int32_t i = 0; i < x.count; ++i)
                vote(2, i, j, layers, static_cast<std::size_t>(x.count) * j + i, m_layerSize);
        for (std::int32_t k = layers.first; k < layers.last; ++k)
        {
            const std::size_t layer = m_layerSize * (k - layers.first);
            for (std::int32_t j = 0; j < y.count; ++j)
                vote(0, j, k, {0, x.count}, layer + static_cast<std::size_t>(x.count) * j, 1);
            for (std::int32_t i = 0; i < x.count; ++i)
                vote(1, k, i, {0, y.count}, layer + i, x.count);
        }
        return votes;
    }

    std::span<const qdvListSurface> m_boards;
    std::array<Scaling, 3> m_axes;
    std::size_t m_layerSize;
};

/// Sorted by nail.
std::vector<Fault> FindFaults(const qdvExtFieldWorkpiece& stock)
{
    const DefectFinder finder(stock);
    std::vector<std::vector<Fault>> portions(finder.GetPortionCount());
    finder.ForEachPortion(
        [&](std::int32_t portion)
        {
            finder.ForEachDefect(portion,
                [&](Votes votes, const std::array<std::int32_t, 3>& place)
                {
                    for (std::uint32_t board = 0; board < 3; ++board)
                        if ((GetInside(votes) >> board & 1) != IsMaterial(votes))
                        {
                            const std::size_t nail =
                                stock.GetSurfaces()[board].GetIndex(place[(board + 1) % 3], place[(board + 2) % 3]);
                            portions[portion].push_back({board, nail, place[board]});
                        }
                });
        });
    std::vector<Fault> faults;
    for (const std::vector<Fault>& portion : portions)
        faults.insert(faults.end(), portion.begin(), portion.end());
    std::ranges::sort(faults);
    return faults;
}

/// Changes nails of a board at lines across them.
class NailHealer
{
public:
    NailHealer(qdvListSurface& board, float spacing)
        : m_board(board), m_spacing(spacing), m_tolerance(board.GetNailTolerance())
    {
    }

    /// Turns material into air and air into material at neighbouring lines. The ends of the nail nearby move there or,
    /// where they meet, go away.
    void Invert(std::size_t index, std::int32_t firstLine, std::int32_t lastLine)
    {
        m_index = index;
        qdvNail& nail = m_board.GetNailForChange(index);
        const float low = GetHeight(firstLine, m_spacing);
        const float high = GetHeight(lastLine, m_spacing);
        const auto first = FindEnd(nail, low);
        const auto last = FindEnd(nail, high);
        std::for_each(first, last, NailOps::FlipNormal);

        const bool hasLower = first != nail.begin() && first[-1].height >= GetHeight(firstLine - 1, m_spacing);
        const bool hasUpper = last != nail.end() && last->height < GetHeight(lastLine + 1, m_spacing);
        const bool isSingle = firstLine == lastLine;
        const bool isLowerNear = isSingle && hasLower && low - first[-1].height <= m_tolerance;
        const bool isUpperNear = isSingle && hasUpper && last->height - high <= m_tolerance;
        const bool isOdd = (last - first) % 2 != 0;
        if (hasLower && (!hasUpper || (isLowerNear && !isUpperNear)))
        {
            const qdvSurfaceElement end = Turn(first[-1], isOdd);
            std::rotate(first - 1, first, last);
            last[-1] = isLowerNear ? MoveTo(end, high + GetStep(high)) : GuessEnd(lastLine, end);
        }
        else if (hasUpper && (!hasLower || (isUpperNear && !isLowerNear)))
        {
            const qdvSurfaceElement end = Turn(*last, isOdd);
            std::rotate(first, last, last + 1);
            *first = isUpperNear ? MoveTo(end, low - GetStep(low)) : GuessEnd(firstLine - 1, end);
        }
        else if (hasLower)
        {
            std::rotate(first - 1, first, last);
            nail.erase(last - 1, last + 1);
        }
        else
        {
            const bool isInMaterial = (first - nail.begin()) % 2 != 0;
            const qdvSurfaceElement lower = GuessEnd(firstLine - 1, MakeEnd(isInMaterial));
            const qdvSurfaceElement upper = GuessEnd(lastLine, MakeEnd(isInMaterial == isOdd));
            const auto place = nail.insert(last, {upper}) - (last - first);
            nail.insert(place, {lower});
        }
    }

private:
    static qdvNail::iterator FindEnd(qdvNail& nail, float height)
    {
        return std::ranges::lower_bound(nail, height, {}, &qdvSurfaceElement::height);
    }

    /// Enough to be on the other side of a line whatever rounding does.
    static float GetStep(float height)
    {
        constexpr float kRounding = 1e-6f;
        return std::max(std::numeric_limits<float>::min(), std::abs(height) * kRounding);
    }

    static qdvSurfaceElement MoveTo(qdvSurfaceElement end, float height)
    {
        end.height = height;
        return end;
    }
    static qdvSurfaceElement Turn(qdvSurfaceElement end, bool isTurned)
    {
        if (isTurned)
            NailOps::FlipNormal(end);
        return end;
    }
    static qdvSurfaceElement MakeEnd(bool looksUp)
    {
        qdvSurfaceElement end;
        end.data.normal = {0, 0, looksUp ? 1.0f : -1.0f};
        end.data.flags = qdvVertexData::FlagInitial;
        return end;
    }

    /// What the surface most likely does between a line and the next one: the same as on the nails around this one, or
    /// it passes halfway.
    qdvSurfaceElement GuessEnd(std::int32_t lineBelow, const qdvSurfaceElement& model) const
    {
        const float low = GetHeight(lineBelow, m_spacing);
        const float high = GetHeight(lineBelow + 1, m_spacing);
        const bool looksUp = model.data.normal.z > 0;
        qdvSurfaceElement guess = model;
        float sum = 0;
        int count = 0;
        ForEachNeighbour(
            [&](const qdvNail& nail)
            {
                const auto end = std::ranges::find_if(nail, [&](const qdvSurfaceElement& p)
                    { return p.height > low && p.height < high && (p.data.normal.z > 0) == looksUp; });
                if (end == nail.end())
                    return;
                guess.data = end->data;
                sum += end->height;
                ++count;
            });
        guess.height = count > 0 ? sum / static_cast<float>(count) : std::midpoint(low, high);
        return guess;
    }

    template <class Use>
    void ForEachNeighbour(const Use& use) const
    {
        const std::int32_t columnCount = m_board.GetFirstAxis().count;
        const auto i = static_cast<std::int32_t>(m_index % columnCount);
        const auto j = static_cast<std::int32_t>(m_index / columnCount);
        if (i > 0)
            use(m_board.GetNail(i - 1, j));
        if (i + 1 < columnCount)
            use(m_board.GetNail(i + 1, j));
        if (j > 0)
            use(m_board.GetNail(i, j - 1));
        if (j + 1 < m_board.GetSecondAxis().count)
            use(m_board.GetNail(i, j + 1));
    }

    qdvListSurface& m_board;
    float m_spacing;
    float m_tolerance;
    std::size_t m_index = 0;
};

/// Removes a point without a partner: the last one when it looks down more than the first one looks up.
std::size_t PairEnds(qdvListSurface& board)
{
    std::size_t count = 0;
    for (std::size_t i = 0; i < board.GetNailCount(); ++i)
    {
        const qdvNail& nail = board.GetNail(i);
        if (nail.size() % 2 == 0)
            continue;
        const bool isLast = nail.back().data.normal.z <= -nail.front().data.normal.z;
        qdvNail& changed = board.GetNailForChange(i);
        const auto end = isLast ? changed.end() - 1 : changed.begin();
        changed.erase(end, end + 1);
        ++count;
    }
    return count;
}

/// Where nails are about to change.
void Show(const std::vector<Fault>& faults, const qdvExtFieldWorkpiece& stock)
{
    constexpr float kPointSize = 5;
    for (const Fault& fault : faults)
    {
        const qdvListSurface& board = stock.GetSurfaces()[fault.board];
        const auto count = static_cast<std::size_t>(board.GetFirstAxis().count);
        const cadcam::qdTPoint3d<float> place{
            board.GetFirstAxis().GetCoordinate(static_cast<std::int32_t>(fault.nail % count)),
            board.GetSecondAxis().GetCoordinate(static_cast<std::int32_t>(fault.nail / count)),
            stock.GetScaling()[fault.board].GetCoordinate(fault.line)};
        qdvDebugDrawGroup::Get("healing").AddPoint(
            util::FromNewZ(board.GetDirection(), place), kPointSize, qdvDebugDrawGroup::kYellow);
    }
}
} // namespace

std::size_t CountNailDefects(const qdvExtFieldWorkpiece& stock)
{
    if (!stock.Is3Ortho())
        return 0;
    const DefectFinder finder(stock);
    std::vector<std::size_t> counts(finder.GetPortionCount());
    finder.ForEachPortion([&](std::int32_t portion)
        { finder.ForEachDefect(portion, [&](Votes, const std::array<std::int32_t, 3>&) { ++counts[portion]; }); });
    return std::accumulate(counts.begin(), counts.end(), std::size_t());
}

std::vector<cadcam::qdTPoint3d<float>> FindNailDefects(const qdvExtFieldWorkpiece& stock)
{
    if (!stock.Is3Ortho())
        return {};
    const DefectFinder finder(stock);
    std::vector<std::vector<cadcam::qdTPoint3d<float>>> found(finder.GetPortionCount());
    const auto& [x, y, z] = stock.GetScaling();
    finder.ForEachPortion(
        [&](std::int32_t portion)
        {
            finder.ForEachDefect(portion,
                [&](Votes, const std::array<std::int32_t, 3>& lines) {
                    found[portion].push_back(
                        {x.GetCoordinate(lines[0]), y.GetCoordinate(lines[1]), z.GetCoordinate(lines[2])});
                });
        });
    std::vector<cadcam::qdTPoint3d<float>> places;
    for (const auto& portion : found)
        places.insert(places.end(), portion.begin(), portion.end());
    return places;
}

std::size_t HealNails(qdvExtFieldWorkpiece& stock)
{
    stock.FlushChanges();
    if (!stock.Is3Ortho())
        return 0;
    std::size_t nailCount = 0;
    for (qdvListSurface& board : stock.GetSurfaces())
        nailCount += PairEnds(board);
    const std::vector<Fault> faults = FindFaults(stock);
    if (qdDebugSettings::GetDebugHeal())
        Show(faults, stock);
    for (auto first = faults.begin(); first != faults.end();)
    {
        NailHealer healer(stock.GetSurface(first->board), stock.GetScaling()[first->board].spacing);
        const auto [board, nail, line] = *first;
        auto last = first;
        while (last + 1 != faults.end() && last[1] == Fault{board, nail, last->line + 1})
            ++last;
        healer.Invert(nail, line, last->line);
        nailCount += first == faults.begin() || first[-1].board != board || first[-1].nail != nail;
        first = last + 1;
    }
    if (nailCount > 0)
    {
        stock.MarkChangedInBox(stock.GetStockBox());
        stock.FlushChanges();
    }
    return nailCount;
}
} // namespace Verifier
