#include "qdVerifierCore/src/workpiece/HealNails.h"

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/NailDefects.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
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
        const float low = GetLineHeight(firstLine, m_spacing);
        const float high = GetLineHeight(lastLine, m_spacing);
        const auto first = FindEnd(nail, low);
        const auto last = FindEnd(nail, high);
        std::for_each(first, last, NailOps::FlipNormal);

        const bool hasLower = first != nail.begin() && first[-1].height >= GetLineHeight(firstLine - 1, m_spacing);
        const bool hasUpper = last != nail.end() && last->height < GetLineHeight(lastLine + 1, m_spacing);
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
            const auto makeEnd = [](bool looksUp) { return MakeInitialPoint(0, {0, 0, looksUp ? 1.0f : -1.0f}); };
            const qdvSurfaceElement lower = GuessEnd(firstLine - 1, makeEnd(isInMaterial));
            const qdvSurfaceElement upper = GuessEnd(lastLine, makeEnd(isInMaterial == isOdd));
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

    /// What the surface most likely does between a line and the next one: the same as on the nails around this one, or
    /// it passes halfway.
    qdvSurfaceElement GuessEnd(std::int32_t lineBelow, const qdvSurfaceElement& model) const
    {
        const float low = GetLineHeight(lineBelow, m_spacing);
        const float high = GetLineHeight(lineBelow + 1, m_spacing);
        const bool looksUp = model.data.normal.z > 0;
        qdvSurfaceElement guess = model;
        float sum = 0;
        int count = 0;
        const std::int32_t columnCount = m_board.GetFirstAxis().count;
        const GridPoint own{
            static_cast<std::int32_t>(m_index % columnCount), static_cast<std::int32_t>(m_index / columnCount)};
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

std::size_t HealNails(qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& region)
{
    stock.FlushChanges();
    if (!stock.HasLevelNails())
        return 0;
    std::size_t nailCount = 0;
    for (qdvListSurface& board : stock.GetSurfaces())
        nailCount += PairEnds(board);
    const std::vector<NailFault> faults = FindNailFaults(stock, region);
    if (qdDebugSettings::GetDebugHeal())
        Show(faults, stock);
    for (auto first = faults.begin(); first != faults.end();)
    {
        NailHealer healer(stock.GetSurface(first->board), stock.GetScaling()[first->board].spacing);
        const auto [board, nail, line] = *first;
        auto last = first;
        while (last + 1 != faults.end() && last[1] == NailFault{board, nail, last->line + 1})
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
