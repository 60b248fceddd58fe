/*
 * Compares what the three boards of a stock say about the same grid points and reports where they
 * disagree. For a block of layers across Z, DefectFinder lets the nails enter their votes into one
 * array with a byte per grid point, then walks that array and hands each mixed byte to a callback.
 * CountNailDefects and FindNailDefects need only the places, whereas FindNailFaults takes a
 * majority and names the nails that contradict it. Blocks may run in parallel, each with its own
 * votes and results, and are joined in order afterwards.
 */
#include "qdVerifierCore/src/workpiece/NailDefects.h"

#include "foundation/ParallelFor.h"
#include "foundation/ThrowIfStopped.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <span>

namespace Verifier
{
namespace
{
using Scaling = qdvWorkpiece::Scaling;

/// What the three nails through a grid point show: the lower three bits tell which of them have material there, the
/// next three which of them end there.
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

/// Decides by majority among the nails that don't end at the point. A tie means material.
bool IsMaterial(Votes votes)
{
    // For votes 001011, boards 0 and 1 have material and board 0 ends here, so only boards 1 and 2
    // are sure. They stand one to one, the tie gives material, and board 2 is the one that
    // disagrees.
    const unsigned sure = ~static_cast<unsigned>(votes >> kEndShift) & kAllBoards;
    return std::popcount(GetInside(votes) & sure) >= std::popcount(~GetInside(votes) & sure);
}

/// The lines [first, last) of the grid across a nail.
struct LineRange
{
    std::int32_t first;
    std::int32_t last;

    std::int32_t GetCount() const { return last - first; }
};

/// Enters what a nail shows at the lines that cross it. The votes of successive lines are `stride` elements apart. An
/// odd last point doesn't count.
void Vote(const qdvNail& nail, std::uint32_t board, float spacing, float tolerance, const LineRange& range,
    Votes* places, std::size_t stride)
{
    const Scaling lines{range.last, spacing, 0, 0, 0}; // the lines that cross the nail, by their heights on it
    const auto vote = [&](std::int32_t first, std::int32_t last, std::uint32_t bit)
    {
        // Starting at range.first drops lines below the block, which would give a negative offset
        // into the array.
        for (std::int32_t line = std::max(first, range.first); line <= last; ++line)
            places[stride * (line - range.first)] |= 1 << bit;
    };
    for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
    {
        const auto [first, last] = SI::FindLines(lines, {nail[entry].height, nail[entry + 1].height});
        vote(GetLineHeight(first, spacing) > nail[entry].height ? first : first + 1, last, board);
        // Each end also marks its nearest line if that is within the tolerance, so that IsMaterial
        // can leave this nail out there.
        for (const std::size_t i : {entry, entry + 1})
            if (const std::int32_t line = SI::FindNearestLine(lines, nail[i].height);
                std::abs(nail[i].height - GetLineHeight(line, spacing)) <= tolerance)
                vote(line, line, board + kEndShift);
    }
}

/// Compares the three boards in layers across Z, as many at once as fit well into memory.
class DefectFinder
{
public:
    explicit DefectFinder(const qdvExtFieldWorkpiece& stock, const qdvWorkpiece::Box& region = kEverywhere,
        qdKinetraVerifierProgressHandler* progressHandler = nullptr)
        : m_boards(stock.GetSurfaces()), m_axes(stock.GetScaling()), m_progressHandler(progressHandler)
    {
        for (int i = 0; i < 3; ++i)
        {
            const auto [first, last] = SI::FindLines(m_axes[i], {region.min[i], region.max[i]});
            // FindLines gives an inclusive last line, hence the one added. The maximum turns a
            // region that meets no line into an empty range instead of a negative count.
            m_lines[i] = {first, std::max(first, last + 1)};
        }
        m_layerSize = static_cast<std::size_t>(m_lines[0].GetCount()) * m_lines[1].GetCount();
    }

    /// Calls `add(votes, place, found)` for every defect, and returns all that was found, sorted by z, y and x.
    template <class T, class Add>
    std::vector<T> Collect(const Add& add) const
    {
        // Rounded up, so 130 layers at 64 at once make three portions, the last with two layers.
        std::vector<std::vector<T>> portions((m_lines[2].GetCount() + GetLayersAtOnce() - 1) / GetLayersAtOnce());
        misc::ParallelFor(
            static_cast<std::int32_t>(portions.size()),
            [&](std::int32_t portion)
            {
                ThrowIfStopped(m_progressHandler);
                ForEachDefect(portion, [&](Votes votes, const std::array<std::int32_t, 3>& place)
                    { add(votes, place, portions[portion]); });
            },
            qdDebugSettings::GetHealParallel() ? qdOpenMPParams::GetThreadCount() : 1);
        // Each portion has filled a list of its own, so no lock was needed, and joining them by
        // number gives the promised order whichever thread finished first.
        std::vector<T> all;
        for (const std::vector<T>& portion : portions)
            all.insert(all.end(), portion.begin(), portion.end());
        return all;
    }

private:
    template <class Use>
    void ForEachDefect(std::int32_t portion, const Use& use) const
    {
        const std::int32_t first = m_lines[2].first + portion * GetLayersAtOnce();
        const LineRange layers{first, std::min(first + GetLayersAtOnce(), m_lines[2].last)};
        const std::vector<Votes> votes = CollectVotes(layers);
        // The loops must nest as z, y, x, because the iterator just moves on by one through the
        // array that CollectVotes has laid out in this order.
        auto place = votes.begin();
        for (std::int32_t z = layers.first; z < layers.last; ++z)
            for (std::int32_t y = m_lines[1].first; y < m_lines[1].last; ++y)
                for (std::int32_t x = m_lines[0].first; x < m_lines[0].last; ++x, ++place)
                    if (IsDefect(*place))
                        use(*place, std::array{x, y, z});
    }

    std::int32_t GetLayersAtOnce() const
    {
        constexpr std::size_t kPlacesAtOnce = 1 << 22;
        // A layer of 1000 by 1000 points gives 4194304 / 1000000 = 4 layers, while one of 100 by
        // 100 would give 419 and is held to 64. The inner maximum avoids a division by zero for an
        // empty region.
        return static_cast<std::int32_t>(
            std::clamp<std::size_t>(kPlacesAtOnce / std::max<std::size_t>(m_layerSize, 1), 1, 64));
    }

    std::vector<Votes> CollectVotes(const LineRange& layers) const
    {
        const auto& [x, y, z] = m_lines;
        // Starts with zeros, meaning outside and no end. Votes only set bits, so the order of the
        // boards doesn't matter.
        std::vector<Votes> votes(m_layerSize * (layers.last - layers.first));
        const auto vote = [&](std::uint32_t board, std::int32_t i, std::int32_t j, const LineRange& lines,
                              std::size_t first, std::size_t stride)
        {
            Vote(m_boards[board].GetNail(i, j), board, m_axes[board].spacing, m_boards[board].GetNailTolerance(), lines,
                votes.data() + first, stride);
        };
        const auto getPlace = [&](std::int32_t i, std::int32_t j)
        { return static_cast<std::size_t>(x.GetCount()) * (j - y.first) + i - x.first; };
        for (std::int32_t j = y.first; j < y.last; ++j)
            for (std::int32_t i = x.first; i < x.last; ++i)
                vote(2, i, j, layers, getPlace(i, j), m_layerSize);
        // Nails along X pass neighbouring bytes, those along Y jump by a whole row. GetNail takes
        // the other two axes in cyclic order: y and z for board 0, z and x for board 1.
        for (std::int32_t k = layers.first; k < layers.last; ++k)
        {
            const std::size_t layer = m_layerSize * (k - layers.first);
            for (std::int32_t j = y.first; j < y.last; ++j)
                vote(0, j, k, x, layer + getPlace(x.first, j), 1);
            for (std::int32_t i = x.first; i < x.last; ++i)
                vote(1, k, i, y, layer + getPlace(i, y.first), x.GetCount());
        }
        return votes;
    }

    std::span<const qdvListSurface> m_boards;
    std::array<Scaling, 3> m_axes;
    std::array<LineRange, 3> m_lines; ///< range of lines that is looked at on each axis
    std::size_t m_layerSize;
    qdKinetraVerifierProgressHandler* m_progressHandler;
};
} // namespace

std::size_t CountNailDefects(const qdvExtFieldWorkpiece& stock)
{
    return FindNailDefects(stock).size();
}

std::vector<cadcam::qdTPoint3d<float>> FindNailDefects(const qdvExtFieldWorkpiece& stock)
{
    using Place = cadcam::qdTPoint3d<float>;
    // DefectFinder reads boards 0 to 2, so other stocks must be turned away first.
    if (!stock.HasLevelNails())
        return {};
    const auto& [x, y, z] = stock.GetScaling();
    return DefectFinder(stock).Collect<Place>(
        [&](Votes, const std::array<std::int32_t, 3>& lines, std::vector<Place>& places) {
            places.push_back({x.GetCoordinate(lines[0]), y.GetCoordinate(lines[1]), z.GetCoordinate(lines[2])});
        });
}

std::vector<NailFault> FindNailFaults(const qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& region,
    qdKinetraVerifierProgressHandler* progressHandler)
{
    const DefectFinder finder(stock, region, progressHandler);
    std::vector<NailFault> all = finder.Collect<NailFault>(
        [&](Votes votes, const std::array<std::int32_t, 3>& place, std::vector<NailFault>& faults)
        {
            // A defect gives one or two faults, as at least one nail agrees with the result and at
            // least one doesn't. Two arise, for example, if only board 0 has material and both
            // others end at the point.
            for (std::uint32_t board = 0; board < 3; ++board)
                if ((GetInside(votes) >> board & 1) != IsMaterial(votes))
                {
                    // The same cyclic order as in CollectVotes: for board 1, z and then x.
                    const std::size_t nail =
                        stock.GetSurfaces()[board].GetIndex(place[(board + 1) % 3], place[(board + 2) % 3]);
                    faults.push_back({board, nail, place[board]});
                }
        });
    // The faults arrive ordered by grid point. Sorting by board, nail and line brings those of one
    // nail together.
    std::ranges::sort(all);
    return all;
}
} // namespace Verifier
