#include "qdVerifierCore/src/triangulation/crossings/UprightNails.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/NailOps.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace Verifier::Dual
{
namespace
{
/// The height of a nail's surface beside the nail. One that is too steep for a plane falls to where the material ends,
/// but rises to something else. With another one across a hole, it is as round as that.
float GoOn(const qdvSurfaceElement& point, bool isExit, float x, float y, const qdvSurfaceElement* acrossHole)
{
    constexpr float kSteepest = 0.5f;
    const auto& normal = point.data.normal;
    const float up = isExit ? std::max(normal.z, kUprightWall) : std::min(normal.z, -kUprightWall);
    const float fall = normal.x * x + normal.y * y;
    if (std::abs(up) <= kSteepest && fall <= 0)
        return point.height;
    if (std::abs(up) > kSteepest || !acrossHole || acrossHole->data.normal.z * up >= 0)
        return point.height - fall / up;
    const float rise = std::abs(acrossHole->height - point.height) / 2; // from the middle of the hole
    const float radius = rise / std::abs(up);
    const float across = std::sqrt(1 - up * up);
    const float toMiddle = std::max(radius * across - fall / across, 0.0f);
    return point.height - std::copysign(std::sqrt(radius * radius - toMiddle * toMiddle) - rise, up);
}
} // namespace

UprightNails::UprightNails(const qdvExtFieldWorkpiece& stock) : m_stock(stock), m_board(stock.GetSurfaces().front())
{
    constexpr float kFar = std::numeric_limits<float>::infinity();
    const auto& space = stock.GetWorkspace();
    using Vector = cadcam::qdTPoint3d<float>;
    const Vector low = space.IsValid() ? space.min : Vector{-kFar, -kFar, -kFar};
    const Vector high = space.IsValid() ? space.max : Vector{kFar, kFar, kFar};
    for (int i = 0; i < 2; ++i)
        m_axes[i] = MakeAxis(stock.GetScaling()[i], low[i], high[i]);
    m_lowest = low.z - GetBase();
    m_highest = high.z - GetBase();
}

UprightNails::Axis UprightNails::MakeAxis(const qdvWorkpiece::Scaling& scaling, float low, float high)
{
    constexpr float kSamePlace = 0.01f; // in nail distances
    const float margin = kSamePlace * scaling.spacing;
    const auto [first, last] = SI::FindLines(scaling, {low, high});
    const bool isFirstMoved = first > 0 && scaling.GetLine(first) > low + margin;
    const bool isLastMoved = last + 1 < scaling.count && scaling.GetLine(last) < high - margin;
    return {scaling, low, high, first - isFirstMoved, last + isLastMoved, isFirstMoved, isLastMoved};
}

float UprightNails::GetCoordinate(int axis, std::int32_t line) const
{
    const auto& [scaling, low, high, first, last, isFirstMoved, isLastMoved] = m_axes[axis];
    if (line < first || (isFirstMoved && line == first))
        return std::max(low, scaling.start);
    if (line > last || (isLastMoved && line == last))
        return std::min(high, scaling.start + scaling.length);
    return scaling.GetLine(line);
}

/// The nail whose surfaces go on at a line, and how far the line is from it.
std::pair<std::int32_t, float> UprightNails::FindSource(const Axis& axis, std::int32_t line)
{
    if (axis.isFirstMoved && line == axis.first)
        return {line + 1, axis.low - axis.scaling.GetLine(line + 1)};
    if (axis.isLastMoved && line == axis.last)
        return {line - 1, axis.high - axis.scaling.GetLine(line - 1)};
    return {line, 0};
}

/// Whether the material at a height only touches a face of the workspace beside a nail, because it is round there: then
/// it reaches so much farther along the face in the second row of nails than in the first one. The way leads from there
/// inwards.
bool UprightNails::IsRound(GridPoint nail, GridPoint inwards, float height)
{
    const auto isFilled = [&](std::int32_t row, std::int32_t column)
    {
        const GridPoint place = nail + inwards * row + GridPoint{inwards.y, inwards.x} * column;
        Note(place.x, place.y);
        return NailOps::IsInsideMaterial(m_board.FindNail(place.x, place.y), height);
    };
    const auto getReach = [&](std::int32_t row, std::int32_t step)
    {
        std::int32_t column = 0;
        while (std::abs(column) <= kSight && isFilled(row, column))
            column += step;
        return std::abs(column);
    };
    constexpr std::int32_t kLongest = 5; // row of a circle, as a multiple of how much the next one grows
    std::int32_t length = 0;
    std::int32_t growth = 0;
    for (const std::int32_t step : {-1, 1})
    {
        const std::int32_t reach = getReach(0, step);
        length += reach;
        growth += getReach(1, step) - reach;
    }
    return length <= kLongest * growth && 2 * length > 3 * growth; // corners grow faster
}

UprightNails::Points UprightNails::Get(std::int32_t i, std::int32_t j)
{
    if (!Contains(i, j))
        return {};
    Note(i, j);
    const auto [sourceI, x] = FindSource(m_axes[0], i);
    const auto [sourceJ, y] = FindSource(m_axes[1], j);
    const qdvNail& source = m_board.GetNail(sourceI, sourceJ);
    if (sourceI == i && sourceJ == j)
        return {source.begin(), source.end()};
    const auto [moved, isNew] = m_moved.try_emplace(GridPoint{i, j});
    std::vector<qdvSurfaceElement>& points = moved->second;
    if (!isNew)
        return points;
    const GridPoint inwards{sourceI - i, sourceJ - j};
    const bool isAtCorner = inwards.x * inwards.y != 0;
    for (std::size_t entry = 0; entry < source.size(); entry += 2)
    {
        const float middle = std::midpoint(source[entry].height, source[entry + 1].height);
        if (!isAtCorner && IsRound({sourceI, sourceJ}, inwards, middle))
            continue;
        for (const std::size_t end : {entry, entry + 1})
        {
            const bool isExit = end % 2 != 0;
            const std::size_t next = isExit ? end + 1 : end - 1;
            const qdvSurfaceElement* const acrossHole = next < source.size() ? &source[next] : nullptr;
            const float height = std::clamp(GoOn(source[end], isExit, x, y, acrossHole), m_lowest, m_highest);
            if (!points.empty() && points.back().height >= height)
                points.pop_back();
            else
                points.emplace_back(source[end]).height = height;
        }
    }
    if (points.size() % 2 != 0)
        points.pop_back();
    return points;
}

geom::TAlignedBox3<float> UprightNails::GetSight() const
{
    if (!m_asked.IsValid())
        return {};
    constexpr float kFar = geom::TAlignedBox3<float>::kFar;
    geom::TAlignedBox3<float> sight{{0, 0, -kFar}, {0, 0, kFar}};
    for (const int axis : {0, 1})
    {
        const auto getPlace = [&](float line)
        { return m_axes[axis].scaling.GetCoordinate(static_cast<std::int32_t>(line)); };
        sight.min[axis] = getPlace(m_asked.min[axis] - 1); // nails that have moved come from the next ones
        sight.max[axis] = getPlace(m_asked.max[axis] + 1);
    }
    return sight;
}

/// Returns the nail that tells what has left the surface beside an empty one. On a face of the workspace that a bar
/// only touches, the empty nail comes from one in material. That ends in the side of a lying bar, but in the top of a
/// standing one, whose side goes on to the end of the row, where nobody has cut.
GridPoint UprightNails::FindBesideWall(GridPoint empty, float height)
{
    constexpr float kSteepest = 0.5f; // normal along the nail
    const GridPoint source{FindSource(m_axes[0], empty.x).first, FindSource(m_axes[1], empty.y).first};
    const GridPoint inwards = source - empty;
    const auto findMaterial = [&](GridPoint nail)
    { return qdvBoard::FindMaterial(m_board.GetNail(nail.x, nail.y), height); };
    const qdvSurfaceElement* const material = findMaterial(source);
    if (!material || std::abs(material[1].data.normal.z) < kSteepest)
        return source;
    for (std::int32_t step = 1; step <= kSight; ++step)
        for (const std::int32_t way : {-step, step})
        {
            const GridPoint nail = source + GridPoint{inwards.y, inwards.x} * way;
            Note(nail.x, nail.y);
            if (m_board.Contains(nail.x, nail.y) && !findMaterial(nail) &&
                !m_board.GetCutOfWall(m_board.GetIndex(nail.x, nail.y), height).HasMove())
                return nail;
        }
    return source;
}

/// The sides of the workspace were there from the beginning.
const qdvVertexData& UprightNails::FindWallData(GridPoint filled, GridPoint empty, float height)
{
    qdvVertexData data;
    if (Contains(empty.x, empty.y))
    {
        const GridPoint beside = FindBesideWall(empty, height);
        data = m_board.FindWallData(Get(filled.x, filled.y), m_board.GetIndex(beside.x, beside.y), height);
    }
    const qdvSurfaceElement* const material = qdvBoard::FindMaterial(Get(filled.x, filled.y), height);
    data.chunkId = material ? material->data.chunkId : qdvVertexData::kNone;
    return m_wallData.emplace_back(data);
}
} // namespace Verifier::Dual
