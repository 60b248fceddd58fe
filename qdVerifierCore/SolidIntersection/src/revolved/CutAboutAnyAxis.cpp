/*
 * Cuts from a board the region that trapezoids cover when they turn about an axis of any
 * direction. Each trapezoid becomes a truncated cone with a smaller one taken out, both in the
 * frame of the board. Rows are handled in blocks of neighbouring nails: the block's material is
 * bounded, the pieces within reach are intersected with its nails, and the stretches found are
 * united and given to the writer. Stretches point to their pieces for the normals, so the pieces
 * must stay where they are until all is cut.
 */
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
    // The axis order picks the coordinates for the board's frame: the order 1, 2, 0 makes (b, c,
    // a) out of (a, b, c). The origin is also lowered by the base, from which nail heights count;
    // a direction has no place, so it is just turned.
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

/// The truncated cone between the axis and one side of a trapezoid.
qdvConvexSolid MakeSolid(const Trapezoid& piece, double radiusAtFirst, double radiusAtLast, float spacing)
{
    constexpr float kNoRims = 1e-3f; // neighbouring cones touch at full faces, so their rims must not be rounded there
    // The sine is the share of the wall's normal that points along the axis. Radii 5 and 2 over a
    // length of 4 narrow by 3 on a slant of 5, which gives 0.6; equal radii give 0, a cylinder.
    // The wall is straight, so both its ends get the same value.
    const double narrowing = radiusAtFirst - radiusAtLast;
    const double sine = narrowing / std::hypot(narrowing, piece.last - piece.first);
    qdvConvexSolid solid({{radiusAtFirst, piece.first}, {radiusAtLast, piece.last}}, {{sine, sine}});
    solid.SetSpacing(kNoRims * spacing);
    return solid;
}

/// A trapezoid of the region, turned about the axis: `whole` without `hollow`.
struct Piece
{
    // The solids must stay declared before `whole`, `hollow` and `middle`, which are built from
    // them. Both cones span the same stretch of the axis, so one middle serves for both.
    Piece(const Trapezoid& piece, const BoardAxis& axis, float spacing)
        : first(piece.first),
          last(piece.last),
          lowest(std::min(piece.lowFirst, piece.lowLast)),
          solids{MakeSolid(piece, piece.highFirst, piece.highLast, spacing),
              MakeSolid(piece, piece.lowFirst, piece.lowLast, spacing)},
          whole(solids[0], axis.direction),
          hollow(solids[1], axis.direction),
          middle(axis.origin + axis.direction * solids[0].GetMiddle())
    {
    }
    // Deleting this also rules out copying and moving a piece, so pointers to it can't be left
    // behind by a move. Containers have to build pieces in place.
    Piece& operator=(Piece&&) = delete;

    double first;
    double last;
    // The piece's smallest distance from the axis; nails that stay closer to the axis lie in its
    // hollow.
    double lowest;
    std::array<qdvConvexSolid, 2> solids;
    qdvTiltedSolid whole;
    qdvTiltedSolid hollow;
    Vector middle;
};

// One end of a stretch, with the piece whose surface it lies on.
struct End
{
    double height;
    const Piece* piece;
    bool isAtHollow = false;

    /// The normal that points out of the region.
    Vector GetNormal(double x, double y, bool isUpper) const
    {
        const Vector place = Vector{x, y, height} - piece->middle;
        // The hollow's surface is seen from outside the hollow, so side and sign are both
        // reversed. A stretch that ends upwards at the hollow meets its underside, whose own
        // normal points down; negated, it points up and out of the region.
        return isAtHollow ? -piece->hollow.GetNormal(place, !isUpper) : piece->whole.GetNormal(place, isUpper);
    }
};

struct Stretch
{
    End low;
    End high;
};

/// For some neighbouring nails, the intervals that lie in the region. Nails that are farther apart would meet different
/// pieces.
constexpr std::int32_t kAtOnce = 8;
using NailStretches = std::array<std::vector<Stretch>, kAtOnce>;

// Appends up to two stretches for each nail. The intervals are relative to the piece's middle,
// whose height is added back. A whole from -5 to 5 with a hollow from -2 to 2 and the middle at
// height 10 gives 5 to 8 and 12 to 15.
void AppendStretches(const double* columns, double y, std::int32_t count, const Piece& piece, NailStretches& stretches)
{
    NailIntervals wholes;
    NailIntervals hollows;
    piece.whole.GetIntervals(columns, piece.middle.x, y - piece.middle.y, count, wholes);
    piece.hollow.GetIntervals(columns, piece.middle.x, y - piece.middle.y, count, hollows);
    for (std::int32_t i = 0; i < count; ++i)
    {
        const auto add = [&](double low, double high, bool startsAtHollow, bool endsAtHollow)
        {
            // Drops parts without length, for example where the hollow reaches as far as the
            // whole.
            if (low < high)
                stretches[i].push_back(
                    {{low + piece.middle.z, &piece, startsAtHollow}, {high + piece.middle.z, &piece, endsAtHollow}});
        };
        const qdvNailInterval whole = wholes.Get(i);
        const qdvNailInterval hollow = hollows.Get(i);
        // A nail that misses the hollow passes the whole in one stretch.
        if (whole.IsEmpty() || hollow.IsEmpty())
        {
            add(whole.low, whole.high, false, false);
            continue;
        }
        add(whole.low, hollow.low, false, true);
        add(hollow.high, whole.high, true, false);
    }
}

/// Bounds for the material of some nails: a range along the axis, and the greatest distance from it.
struct Reach
{
    // The squared distance from the axis follows from Pythagoras, which needs a direction of
    // length 1. For an axis along Z through the origin, the point (3, 4, 12) gives 169 - 144 = 25,
    // a distance of 5.
    void Extend(const Vector& point, const BoardAxis& axis)
    {
        const Vector toPoint = point - axis.origin;
        const double place = Dot(toPoint, axis.direction);
        places = {std::min(places.first, place), std::max(places.last, place)};
        square = std::max(square, Dot(toPoint, toPoint) - place * place);
    }

    /// Calls `meet` with the pieces that may touch the material.
    void ForPieces(const std::deque<Piece>& region, double margin, const auto& meet) const
    {
        const double radius = std::sqrt(square) + margin;
        // The search needs pieces sorted along the axis. It skips those that end before the
        // material, and the loop stops at the first that begins behind it.
        const auto first = std::ranges::lower_bound(region, places.first - margin, {}, &Piece::last);
        for (auto piece = first; piece != region.end() && piece->first <= places.last + margin; ++piece)
            if (piece->lowest <= radius)
                meet(*piece);
    }

    // The range starts reversed. If all nails of a block are empty it stays so, and the search
    // finds no piece.
    Range<double> places{3e38, -3e38};
    double square = 0;
};

/// Draws a point where a nail is cut, in a colour that tells the board, if `DebugEccentricPoints` is set.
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
    // A deque builds each piece in place and doesn't move the earlier ones when it grows, which a
    // vector would have to do.
    std::deque<Piece> pieces;
    for (const Trapezoid& piece : region)
        pieces.emplace_back(piece, axis, board.GetFirstAxis().spacing);

    constexpr float kMargin = 1e-4f; // in nail distances, for nails on the border
    const float margin = kMargin * board.GetFirstAxis().spacing;
    const auto box = context.material.Grown(margin);
    const Range<std::int32_t> columns = FindLines(board.GetFirstAxis(), {box.min.x, box.max.x});
    const GridColumns places(board.GetFirstAxis());
    const bool showsEnds = qdDebugSettings::GetDebugEccentricPoints();
    ListSurfaceWriter writer(board, stamp, context);
    // Kept for all blocks, so that the vectors can reuse their memory; each block must leave them
    // empty.
    NailStretches stretches;
    bool changed = false;
    const auto cut = [&](std::int32_t i, std::int32_t j, double y, const Stretch& stretch)
    {
        const auto& [low, high] = stretch;
        const auto lowest = static_cast<float>(low.height);
        const auto highest = static_cast<float>(high.height);
        // Sorts out stretches that can't change the nail before points are drawn or normals
        // computed.
        if (!writer.CanChange(board.GetNail(i, j), lowest, highest))
            return;
        if (showsEnds)
            for (const End& end : {low, high})
                Show(board, i, j, end.height);
        changed |= writer.Change(i, j, lowest, highest,
            [&](bool isUpper)
            {
                // The two ends can belong to different pieces once stretches have been united, so
                // each side asks its own.
                const End& end = isUpper ? high : low;
                return GetCutNormal(end.GetNormal(places.GetPlace(i), y, isUpper), isUpper);
            });
    };
    ForRowsOfSlice(board.GetSecondAxis(), context.interleaving,
        FindLines(board.GetSecondAxis(), {box.min.y, box.max.y}),
        [&](std::int32_t j, double y)
        {
            for (std::int32_t block = columns.first; block <= columns.last; block += kAtOnce)
            {
                // The last block may be shorter: columns 0 to 18 make blocks of 8, 8 and 3.
                const std::int32_t count = std::min(columns.last - block + 1, kAtOnce);
                Reach reach;
                // The outer ends of a nail are enough, even if it has gaps. Along a straight nail
                // the place on the axis changes evenly and the distance from it is greatest at one
                // of the ends.
                for (std::int32_t i = block; i < block + count; ++i)
                    if (const qdvNail& nail = board.GetNail(i, j); !nail.empty())
                        for (const float height : {nail.front().height, nail.back().height})
                            reach.Extend({places.GetPlace(i), y, height}, axis);
                reach.ForPieces(pieces, margin + board.GetNailTolerance(),
                    [&](const Piece& piece)
                    { AppendStretches(places.GetPlaces() + block, y, count, piece, stretches); });
                for (std::int32_t i = 0; i < count; ++i)
                {
                    // Pieces that touch each give their own stretch. United, 2 to 4 and 4 to 7
                    // become 2 to 7, and no cut is made at the border between them.
                    UniteIntervals(stretches[i], board.GetNailTolerance(), [](const End& end) { return end.height; });
                    for (const Stretch& stretch : stretches[i])
                        cut(block + i, j, y, stretch);
                    stretches[i].clear();
                }
            }
        });
    return changed;
}
} // namespace Verifier::SI
