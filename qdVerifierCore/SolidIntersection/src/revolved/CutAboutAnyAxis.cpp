#include "qdVerifierCore/SolidIntersection/src/revolved/CutAboutAnyAxis.h"

#include "qdVerifierCore/SolidIntersection/src/GetCutNormal.h"
#include "qdVerifierCore/SolidIntersection/src/ListSurfaceWriter.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/UniteIntervals.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvTiltedSolid.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <vector>

namespace Verifier::SI
{
namespace
{
using Trapezoid = cadcam::qd2dTrapezoid;
using Vector = qdvSpindleAxis::Vector;

/// The turning axis in the frame of a board: a point on it, and its direction.
struct BoardAxis
{
    BoardAxis(const qdvSpindleAxis& axis, const qdvListSurface& board)
    {
        const auto order = board.GetNailDirection().GetAxisOrder();
        const auto turn = [&order](const Vector& v) { return Vector{v[order[0]], v[order[1]], v[order[2]]}; };
        origin = turn(axis.FromSpindle({})) - Vector{0, 0, board.GetBase()};
        direction = turn(axis.TurnFromSpindle({1, 0, 0}));
    }

    Vector origin;
    Vector direction;
};

/// All between the axis and one side of a trapezoid, turned about the axis.
class TurnedSide
{
public:
    TurnedSide(const Trapezoid& piece, double radiusAtFirst, double radiusAtLast, const BoardAxis& axis, float spacing)
        : m_solid(Make(piece, radiusAtFirst, radiusAtLast)),
          m_standing(m_solid, axis.direction),
          m_middle(axis.origin + axis.direction * m_solid.GetMiddle())
    {
        constexpr float kNoRims = 1e-3f; // where neighbours touch there is no surface, so none may be near there
        m_solid.SetSpacing(kNoRims * spacing);
    }
    TurnedSide(const TurnedSide&) = delete;
    TurnedSide& operator=(const TurnedSide&) = delete;

    qdvNailInterval GetInterval(double x, double y) const
    {
        const qdvNailInterval found = m_standing.GetInterval(x - m_middle.x, y - m_middle.y);
        return found.IsEmpty() ? found : qdvNailInterval{found.low + m_middle.z, found.high + m_middle.z};
    }
    Vector GetNormal(const Vector& place, bool isUpper) const
    {
        return m_standing.GetNormal(place - m_middle, isUpper);
    }

private:
    static qdvConvexSolid Make(const Trapezoid& piece, double radiusAtFirst, double radiusAtLast)
    {
        const double narrowing = radiusAtFirst - radiusAtLast;
        const double sine = narrowing / std::hypot(narrowing, piece.last - piece.first);
        return {{{radiusAtFirst, piece.first}, {radiusAtLast, piece.last}}, {{sine, sine}}};
    }

    qdvConvexSolid m_solid;
    qdvTiltedSolid m_standing;
    Vector m_middle;
};

/// Of the region, once it is turned about the axis.
struct Piece
{
    Piece(const Trapezoid& piece, const BoardAxis& axis, float spacing)
        : first(piece.first),
          last(piece.last),
          lowest(std::min(piece.lowFirst, piece.lowLast)),
          outer(piece, piece.highFirst, piece.highLast, axis, spacing),
          inner(piece, piece.lowFirst, piece.lowLast, axis, spacing)
    {
    }

    double first;
    double last;
    double lowest;
    TurnedSide outer;
    TurnedSide inner; ///< the hollow
};

struct End
{
    double height;
    const TurnedSide* side;
    bool isAtHollow = false;

    /// Out of the region.
    Vector GetNormal(const Vector& place, bool isUpper) const
    {
        return isAtHollow ? -side->GetNormal(place, !isUpper) : side->GetNormal(place, isUpper);
    }
};

struct Stretch
{
    End low;
    End high;
};

/// Appends what a nail has in common with a piece.
void AppendStretches(double x, double y, const Piece& piece, std::vector<Stretch>& stretches)
{
    const auto add = [&stretches](const End& low, const End& high)
    {
        if (low.height < high.height)
            stretches.push_back({low, high});
    };
    const qdvNailInterval whole = piece.outer.GetInterval(x, y);
    const qdvNailInterval hollow = piece.inner.GetInterval(x, y);
    const End low{whole.low, &piece.outer};
    const End high{whole.high, &piece.outer};
    if (hollow.IsEmpty())
        return add(low, high);
    add(low, {hollow.low, &piece.inner, true});
    add({hollow.high, &piece.inner, true}, high);
}

/// What the material of a nail keeps within: two places on the axis and a distance from it.
class Reach
{
public:
    Reach(double x, double y, const qdvNail& nail, const BoardAxis& axis)
    {
        const auto getPlace = [&](float height)
        {
            const Vector toPoint = Vector{x, y, height} - axis.origin;
            const double place = Dot(toPoint, axis.direction);
            m_radius = std::max(m_radius, Length(toPoint - axis.direction * place));
            return place;
        };
        m_places = MakeRange(getPlace(nail.front().height), getPlace(nail.back().height));
    }

    /// Calls `meet` with the pieces that are no farther away than the margin.
    void ForPieces(const std::deque<Piece>& region, double margin, const auto& meet) const
    {
        const auto first = std::ranges::lower_bound(region, m_places.first - margin, {}, &Piece::last);
        for (auto piece = first; piece != region.end() && piece->first <= m_places.last + margin; ++piece)
            if (piece->lowest <= m_radius + margin)
                meet(*piece);
    }

private:
    Range<double> m_places;
    double m_radius = 0;
};

/// In the picture, in the colour of the board.
void Show(const qdvListSurface& board, std::int32_t i, std::int32_t j, double height)
{
    using Group = qdvDebugDrawGroup;
    constexpr Group::Color kColors[] = {Group::kRed, Group::kGreen, Group::kBlue};
    constexpr float kSize = 3;
    Group::Get("eccentricPoints")
        .AddPoint(board.ToStock(i, j, static_cast<float>(height)), kSize, kColors[board.GetDirection()]);
}
} // namespace

bool CutAboutAnyAxis(std::span<const Trapezoid> region, const qdvSpindleAxis& spindle, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    const BoardAxis axis(spindle, board);
    std::deque<Piece> pieces;
    for (const Trapezoid& piece : region)
        pieces.emplace_back(piece, axis, board.GetFirstAxis().spacing);

    constexpr float kMargin = 1e-4f; // of the distance between nails, for those on the border
    const float margin = kMargin * board.GetFirstAxis().spacing;
    const auto box = context.material.Grown(margin);
    const Range<std::int32_t> columns = FindLines(board.GetFirstAxis(), {box.min.x, box.max.x});
    const bool showsEnds = qdDebugSettings::GetDebugEccentricPoints();
    ListSurfaceWriter writer(board, stamp, context);
    std::vector<Stretch> stretches;
    bool changed = false;
    ForRowsOfSlice(board.GetSecondAxis(), context.interleaving,
        FindLines(board.GetSecondAxis(), {box.min.y, box.max.y}),
        [&](std::int32_t j, double y)
        {
            for (std::int32_t i = columns.first; i <= columns.last; ++i)
            {
                if (board.GetNail(i, j).empty())
                    continue;
                const double x = board.GetFirstAxis().GetCoordinate(i);
                stretches.clear();
                Reach(x, y, board.GetNail(i, j), axis)
                    .ForPieces(pieces, margin + board.GetNailTolerance(),
                        [&](const Piece& piece) { AppendStretches(x, y, piece, stretches); });
                UniteIntervals(stretches, board.GetNailTolerance(), [](const End& end) { return end.height; });
                for (const auto& [low, high] : stretches)
                {
                    const auto lowest = static_cast<float>(low.height);
                    const auto highest = static_cast<float>(high.height);
                    if (!writer.CanChange(board.GetNail(i, j), lowest, highest))
                        continue;
                    if (showsEnds)
                        for (const End& end : {low, high})
                            Show(board, i, j, end.height);
                    changed |= writer.Change(i, j, lowest, highest,
                        [&](bool isUpper)
                        {
                            const End& end = isUpper ? high : low;
                            return GetCutNormal(end.GetNormal({x, y, end.height}, isUpper), isUpper);
                        });
                }
            }
        });
    return changed;
}
} // namespace Verifier::SI
