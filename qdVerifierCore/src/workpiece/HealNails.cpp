#include "qdVerifierCore/src/workpiece/HealNails.h"

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/workpiece/NailDefects.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdverifiermath/qdvReal.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <vector>

namespace Verifier
{
namespace
{
/// Repairs nails of a board at the heights where grid lines of other nails cross them.
class NailHealer
{
public:
    NailHealer(qdvListSurface& board, float spacing) : m_board(board), m_spacing(spacing) {}

    bool IsMaterial(std::size_t index, std::int32_t line) const
    {
        return NailOps::IsInsideMaterial(m_board.GetNail(index), GetLineHeight(line, m_spacing));
    }

    /// Exchanges material and air on a nail, from one crossing line to another. If the nail ends nearby on one side,
    /// this end moves to the other side of the lines; if it ends on both sides, both ends disappear.
    void Invert(std::size_t index, std::int32_t firstLine, std::int32_t lastLine)
    {
        const bool isMaterial = IsMaterial(index, firstLine);
        const float low = GetLineHeight(firstLine, m_spacing);
        const float high = GetLineHeight(lastLine, m_spacing);
        qdvNail& nail = m_board.GetNailForChange(index);
        const auto below = std::ranges::lower_bound(nail, low, {}, &qdvSurfaceElement::height);
        const auto above = std::ranges::lower_bound(nail, high, {}, &qdvSurfaceElement::height);
        const bool hasLower = below != nail.begin() && below[-1].height >= GetLineHeight(firstLine - 1, m_spacing);
        const bool hasUpper = above != nail.end() && above->height < GetLineHeight(lastLine + 1, m_spacing);
        const qdvSurfaceElement lower = hasLower ? below[-1] : MakeInitialPoint(0, {0, 0, 1});
        const qdvSurfaceElement upper = hasUpper ? *above : MakeInitialPoint(0, {0, 0, 1});
        const bool isSingle = firstLine == lastLine;
        const bool isLowerNear = isSingle && hasLower && low - lower.height <= m_board.GetNailTolerance();
        const bool isUpperNear = isSingle && hasUpper && upper.height - high <= m_board.GetNailTolerance();

        qdvSurfaceElement from{low - GetStep(low), upper.data};
        if (isLowerNear || !isUpperNear)
            from = hasLower ? qdvSurfaceElement{lower.height, upper.data}
                            : GuessEnd(index, firstLine - 1, upper, isMaterial);
        qdvSurfaceElement to{high + GetStep(high), lower.data};
        if (isUpperNear || !isLowerNear)
            to = hasUpper ? qdvSurfaceElement{upper.height, lower.data} : GuessEnd(index, lastLine, lower, !isMaterial);
        // normals of a damaged nail may point into the material
        from.data.normal.z = std::copysign(from.data.normal.z, isMaterial ? 1.0f : -1.0f);
        to.data.normal.z = std::copysign(to.data.normal.z, isMaterial ? -1.0f : 1.0f);
        static const qdvNailSetParameters kExactly{0, -1, 0, {{}, NailDirection(2, 0)}};
        (isMaterial ? NailOps::Subtract : NailOps::Add)(nail, from.height, to.height, from.data, to.data, kExactly);
    }

private:
    /// A small distance that rounding errors can't exceed.
    static float GetStep(float height)
    {
        return std::max(std::numeric_limits<float>::min(), std::abs(height) * Math::Epsilon());
    }

    /// Guesses where the nail ends between two lines: as the nails around it do, or else half way.
    qdvSurfaceElement GuessEnd(std::size_t index, std::int32_t lineBelow, qdvSurfaceElement guess, bool looksUp) const
    {
        const float low = GetLineHeight(lineBelow, m_spacing);
        const float high = GetLineHeight(lineBelow + 1, m_spacing);
        float sum = 0;
        int count = 0;
        const std::int32_t columnCount = m_board.GetFirstAxis().count;
        const GridPoint own{
            static_cast<std::int32_t>(index % columnCount), static_cast<std::int32_t>(index / columnCount)};
        for (const GridPoint way : {GridPoint{-1, 0}, {1, 0}, {0, -1}, {0, 1}})
        {
            const qdvNail& nail = m_board.FindNail(own.x + way.x, own.y + way.y);
            const auto end = std::ranges::find_if(nail, [&](const qdvSurfaceElement& p)
                { return p.height > low && p.height < high && (p.data.normal.z > 0) == looksUp; });
            if (end == nail.end())
                continue;
            guess.data = end->data;
            sum += end->height;
            ++count;
        }
        guess.height = count > 0 ? sum / static_cast<float>(count) : std::midpoint(low, high);
        return guess;
    }

    qdvListSurface& m_board;
    float m_spacing;
};

/// Removes the odd point of nails with an odd number of points: the last one if it looks down more than the first one
/// looks up, else the first one.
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

/// Draws the places where nails will be changed.
void Show(const std::vector<NailFault>& faults, const qdvExtFieldWorkpiece& stock)
{
    const float precision = stock.GetPrecision();
    const qdvWorkpiece::Point toNextLines{precision, precision, precision};
    for (const NailFault& fault : faults)
    {
        const qdvListSurface& board = stock.GetSurfaces()[fault.board];
        const auto nail = static_cast<std::int32_t>(fault.nail);
        const std::int32_t count = board.GetFirstAxis().count;
        const qdvWorkpiece::Point place = board.ToStock(
            nail % count, nail / count, GetLineHeight(fault.line, stock.GetScaling()[fault.board].spacing));
        qdvDebugDrawGroup::Get("healing").AddBox(
            {place - toNextLines, place + toNextLines}, qdvDebugDrawGroup::kYellow);
    }
}
} // namespace

std::size_t HealNails(qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& region,
    qdKinetraVerifierProgressHandler* progressHandler)
{
    if (!stock.HasLevelNails())
        return 0;
    std::size_t nailCount = 0;
    for (qdvListSurface& board : stock.GetSurfaces())
        nailCount += PairEnds(board);
    const std::vector<NailFault> faults = FindNailFaults(stock, region, progressHandler);
    if (qdDebugSettings::GetDebugHeal())
        Show(faults, stock);
    for (auto first = faults.begin(); first != faults.end();)
    {
        NailHealer healer(stock.GetSurface(first->board), stock.GetScaling()[first->board].spacing);
        const auto [board, nail, line] = *first;
        auto last = first;
        while (last + 1 != faults.end() && last[1] == NailFault{board, nail, last->line + 1} &&
               healer.IsMaterial(nail, last->line) == healer.IsMaterial(nail, last[1].line))
            ++last;
        healer.Invert(nail, line, last->line);
        nailCount += first == faults.begin() || first[-1].board != board || first[-1].nail != nail;
        first = last + 1;
    }
    if (nailCount > 0)
        stock.MarkChangedInBox(stock.GetStockBox());
    return nailCount;
}
} // namespace Verifier
