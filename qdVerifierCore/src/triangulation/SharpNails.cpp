#include "qdVerifierCore/src/triangulation/SharpNails.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/PlaceSet.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/SweptCorners.h"
#include "qdVerifierCore/src/triangulation/SweptSection.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>
#include <numeric>
#include <optional>
#include <tuple>

namespace Verifier::Dual
{
namespace
{
using Vector = cadcam::qdTPoint3d<double>; // whose squares are never too small for a number
using OfStock = cadcam::qdTPoint3d<float>; // in the frame of the stock

constexpr double kSame = 0.9999; ///< the cosine between surfaces that count as one
constexpr double kFlat = 0.997;  ///< the same from one end to the next; where a floor rises into a fillet it turns more
constexpr double kRound = 0.98;  ///< the same on a round surface
constexpr double kNear = 0.02;   ///< in nail distances: what is nearer to a surface lies on it
constexpr double kStep = 0.25;   ///< the same where surfaces that look alike are farther apart than that
constexpr double kBeside = 2;    ///< the same: how much higher or lower nails beside may end

constexpr std::array<GridPoint, 8> kWays{{{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {1, -1}, {-1, 1}, {-1, -1}}};

/// Where a nail enters or leaves the material.
struct End
{
    Vector place;
    Vector normal;
    const qdvVertexData* data;
    double aside = 0; ///< how far it has been turned around an axis

    /// Whether it is on the surface at another one. There may be a step between two that look the same way.
    bool IsOn(const End& other, double leastCosine, double farthest) const
    {
        return Dot(normal, other.normal) > leastCosine && std::abs(Dot(place - other.place, other.normal)) < farthest;
    }

    /// Whether both are on one hollow or bulge that has at least a radius. The chord of an arc is square to the sum of
    /// the normals at its ends, but for a share of it where some reach beyond the arc.
    bool IsOnArc(const End& other, double leastRadius, double share) const
    {
        const Vector chord = other.place - place;
        const double turn = Length(other.normal - normal);
        return std::abs(Dot(chord, normal + other.normal)) < share * Length(chord) * turn &&
               Length(chord) >= leastRadius * turn;
    }

    /// How far its surface reaches, straight across it, before it meets another one.
    double GetReach(const End& other) const
    {
        return std::abs(Dot(other.place - place, other.normal)) / Length(Cross(normal, other.normal));
    }

    /// How far it is from there to another surface on a way out of the material; what is nearer along it lies outside.
    double GetRise(const End& other, const Vector& way, double near) const
    {
        const double slope = Dot(other.normal, way);
        const double depth = Dot(other.place - place, other.normal);
        return slope > kNear ? depth / slope : std::copysign(std::numeric_limits<double>::infinity(), near + depth);
    }
};

/// Follows the surface in a plane of the grid, from each line of the grid to the next one.
class Section
{
public:
    /// From an end of a nail, on a way of its board.
    Section(const qdvExtFieldWorkpiece& stock, const qdvListSurface& board, GridPoint nail, float height, bool isExit,
        GridPoint way)
        : m_stock(stock)
    {
        const auto axis = static_cast<int>(board.GetDirection());
        const auto& rows = stock.GetScaling()[axis];
        const float room = isExit ? board.GetNailTolerance() : -board.GetNailTolerance();
        const float row = (height + room + board.GetBase() - rows.start) / rows.spacing;
        m_at.inside[axis] = static_cast<std::int32_t>(isExit ? std::floor(row) : std::ceil(row));
        m_at.inside[(axis + 1) % 3] = nail.x;
        m_at.inside[(axis + 2) % 3] = nail.y;
        m_at.outwards[axis] = isExit ? 1 : -1;
        m_at.way[(axis + 1) % 3] = way.x;
        m_at.way[(axis + 2) % 3] = way.y;
    }

    /// In the frame of the stock.
    std::optional<End> GoOn()
    {
        const auto& [inside, outwards, way] = m_at;
        const Step::Way inwards{-outwards[0], -outwards[1], -outwards[2]};
        const Step::Way back{-way[0], -way[1], -way[2]};
        for (const Step& next : {Step{inside + way, outwards, way}, {inside + way + outwards, back, outwards},
                 {inside, way, inwards}, {inside + outwards, inwards, back}})
            if (const std::optional<End> found = Find(next))
            {
                m_at = next;
                return found;
            }
        return std::nullopt;
    }

private:
    /// The surface lies between a grid point in the material and the next one outwards.
    struct Step
    {
        using Way = Dual::Place;

        Dual::Place inside{};
        Way outwards{};
        Way way{};
    };

    std::optional<End> Find(const Step& step) const
    {
        const int axis = step.outwards[0] != 0 ? 0 : step.outwards[1] != 0 ? 1 : 2;
        const qdvListSurface& board = m_stock.GetSurfaces()[axis];
        const auto& rows = m_stock.GetScaling()[axis];
        const float low = rows.GetCoordinate(step.inside[axis] + std::min(0, step.outwards[axis])) - board.GetBase();
        const std::int32_t i = step.inside[(axis + 1) % 3];
        const std::int32_t j = step.inside[(axis + 2) % 3];
        const qdvNail& nail = board.FindNail(i, j);
        for (std::size_t end = step.outwards[axis] > 0 ? 1 : 0; end < nail.size(); end += 2)
            if (const auto& [height, data] = nail[end];
                height >= low - board.GetNailTolerance() && height <= low + rows.spacing + board.GetNailTolerance())
                return End{Vector(board.ToStock(i, j, height)), Vector(util::FromNewZ(axis, data.normal)), &data};
        return std::nullopt;
    }

    const qdvExtFieldWorkpiece& m_stock;
    Step m_at;
};

/// Around which the stock turns, or the tool that has left a surface.
struct Axis
{
    explicit Axis(const qdvExtFieldWorkpiece& stock)
    {
        way[static_cast<int>(stock.GetSpindleState().GetTurningAxis())] = 1;
    }

    Vector place{};
    Vector way{};
    double rise = 0; ///< along it, of a thread that turns by 1; 0 if none is known
    const ToolWays* ways = nullptr;
    const ToolWays::Cutter* cutter = nullptr; ///< which has left the thread
};

/// Of the helix on which a tool has left an end, or of the spindle. Programs round their places, so one of short
/// straight moves is told by many of them.
Axis FindAxis(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, const qdvVertexData& end)
{
    constexpr std::uint64_t kMost = 8;    // moves on each side
    constexpr double kLeastSlope = 0.001; // of their climb by their length
    constexpr double kMostSlope = 0.7;
    constexpr double kLeastTurn = 0.1;
    constexpr double kLeastPitch = 2; // in nail distances; rows on formed faces may climb a little
    Axis axis(stock);
    const ToolWays* const ways = swept.GetWays();
    const auto [cutter, trace, pieces] = ways ? ways->FindCut(end.moveWord) : ToolWays::Cut();
    if (!trace)
        return axis;
    const Vector way(trace->GetStartPosition().GetAxis());
    const Vector step(trace->GetMoveVector());
    const double slope = std::abs(Dot(step, way)) / Length(step);
    const bool isArc = !pieces.empty() && pieces.front().bend != 0;
    if (!isArc && !(slope > kLeastSlope && slope < kMostSlope))
        return axis;
    std::array<Vector, 3> places;
    if (isArc)
        places = {Vector(pieces.front().from), Vector(pieces.front().GetPlace(0.5f)), Vector(pieces.front().to)};
    else
    {
        const auto getTrace = [&](std::uint64_t move) -> const qdvToolTrace&
        { return ways->GetMove(move)->GetTrace(); };
        const auto goesOn = [&](std::uint64_t move)
        {
            const Vector other(getTrace(move).GetMoveVector());
            return std::abs(Length(other) - Length(step)) + std::abs(Dot(other - step, way)) <
                   kNear * stock.GetPrecision();
        };
        const std::uint64_t own = end.GetMove();
        std::uint64_t first = own;
        std::uint64_t last = own;
        while (first > 0 && own - first < kMost && goesOn(first - 1))
            --first;
        while (last + 1 < ways->GetMoveCount() && last - own < kMost && goesOn(last + 1))
            ++last;
        places = {Vector(getTrace(first).GetStartPosition().position),
            Vector(getTrace((first + last + 1) / 2).GetStartPosition().position),
            Vector(getTrace(last).GetEndPosition().position)};
    }
    const auto getChord = [&](int i)
    {
        const Vector chord = places[i + 1] - places[i];
        return chord - way * Dot(chord, way);
    };
    const Vector a = getChord(0);
    const Vector b = getChord(1);
    const Vector across = Cross(a, b);
    const double turn = 2 * std::atan2(Dot(across, way), Dot(a, b));
    const double rise = Dot(places[2] - places[0], way) / turn;
    if (std::abs(turn) < kLeastTurn || std::abs(rise) * 2 * std::numbers::pi < kLeastPitch * stock.GetPrecision())
        return axis;
    axis.place = places[1] + Cross(across, b * Dot(a, a) + a * Dot(b, b)) / (2 * Dot(across, across));
    axis.way = way;
    axis.rise = rise;
    axis.ways = ways;
    axis.cutter = cutter;
    return axis;
}

/// The outline of a turned stock next to an end. All nails around the axis meet the same one, each at another place: so
/// they know surfaces that those beside the end miss, and how wide each is. All is told in the frame of the stock.
class TurnedOutline
{
public:
    /// A nail that runs along a surface doesn't end on it, but where the next one begins. An end without data is just a
    /// place, for which only threads matter.
    TurnedOutline(const qdvExtFieldWorkpiece& stock, const End& end, bool runsAlong, const Axis& axis)
        : m_stock(stock),
          m_spacing(stock.GetPrecision()),
          m_runsAlong(runsAlong),
          m_start(axis.place),
          m_along(axis.way),
          m_ends{{end.place - axis.place, end.normal, end.data}},
          m_ways(axis.ways),
          m_cutter(axis.cutter),
          m_rise(axis.rise),
          m_roughest(axis.rise == 0 ? kRound : kMilled)
    {
        m_outwards = GetOutwards(m_ends.front().place);
        m_aside = Cross(m_along, m_outwards);
        const bool isTurned =
            end.data && IsTurned(end) && std::abs(Dot(end.normal, m_along)) < kSame; // mills leave floors, too
        m_isRound = GoesAround(m_ends.front()) && LookAround(isTurned);
        if (m_isRound)
            FindFaces();
        if (m_isRound || !isTurned)
            return;
        std::erase_if(m_ends, [this](const End& each) { return !GoesAround(each); });
        m_isRound = FindSides().has_value();
    }

    /// Whether a turned surface is a chamfer, by what its normal has along the axis. Others have threads as wide all
    /// along.
    static bool IsSlanted(double along) { return std::abs(along) > kNear && std::abs(along) < kSame; }

    /// Whether the stock is round there, or a thread. What a mill has left beside a narrow turned surface doesn't
    /// count.
    bool IsRound() const { return m_isRound; }

    /// That of the stock's spindle, whose threads aren't known.
    bool IsAround(const Axis& spindle) const
    {
        return m_start == spindle.place && m_along == spindle.way && m_roughest == kRound;
    }

    /// How far from the end nails are asked, in their distances: at the border of a fillet also beyond the other one.
    double GetReach() const { return m_runsAlong ? 3.3 : 2.5; }

    /// The radius of those that are left out, in nail distances.
    static constexpr double kLargestFillet = 1.77;

    /// What lies beside the surface at the end, if that is narrow: on both sides the first one that isn't, or that ends
    /// at an edge where the stock turns the other way.
    std::optional<std::array<End, 2>> FindSides() const
    {
        if (!m_runsAlong && IsWide(m_ends.front()))
            return std::nullopt;
        const Side one = Follow(-1);
        const Side other = one.next ? Follow(1) : one;
        if (!other.next || one.width + other.width >= kMissed * m_spacing)
            return std::nullopt;
        return std::array{*one.next, *other.next};
    }

    /// Whether there is a thread, whose outline consists of faces.
    bool HasThread() const { return !m_faces.empty(); }

    /// What the end shows beside a thread, and where it goes on a way out of the material.
    End FindShown(const Vector& way) const
    {
        const End& own = m_ends.front();
        auto face = std::ranges::find(m_faces, true, &Face::isOwn);
        End shown{own.place + m_start, own.normal, own.data};
        if (face == m_faces.end()) // at an edge, where mills leave ends that look askew
        {
            const auto getCosine = [&](const Face& side)
            {
                const bool isNear = std::abs(Dot(own.place - side.place, side.normal)) < GetNear();
                return isNear ? Dot(side.normal, own.normal) : -1;
            };
            face = std::ranges::max_element(m_faces, {}, getCosine);
            if (getCosine(*face) == -1)
                return shown;
            shown.normal = face->normal;
            shown.data = face->data;
        }
        if (const auto around = FindAround(*face); around != m_faces.end())
            return MoveTo(*around, way);
        if (const auto next = std::ranges::lower_bound(m_shown, &*face); *next != &*face) // in a fillet
        {
            const auto getRise = [&](const End* side) { return own.GetRise(*side, way, kNear * m_spacing); };
            return MoveTo(*std::ranges::max(next[-1], *next, {}, getRise), way);
        }
        return shown;
    }

    /// Where faces that are shown meet in a box.
    std::optional<SharpNails::Corners> FindCorners(
        const geom::TAlignedBox3<float>& box, const std::vector<const Crossing*>& ends) const
    {
        SharpNails::Corners found;
        std::vector<std::array<const Face*, 2>> sides; // of the corners
        for (std::size_t i = 0; i < m_corners.size(); ++i)
        {
            const Face& one = *m_shown[i];
            const Face& other = *m_shown[i + 1];
            const OfStock place(m_corners[i] + m_start);
            PlaneSum planes;
            planes.Add(place, OfStock(one.normal));
            planes.Add(place, OfStock(other.normal));
            const OfStock corner = planes.FindMeetingPoint(box);
            const Vector gap(corner - place);
            if (std::max(std::abs(Dot(gap, one.normal)), std::abs(Dot(gap, other.normal))) > GetNear())
                continue;
            sides.push_back({&one, &other});
            found.places.push_back(corner);
            found.faces.push_back(other.data);
        }
        if (sides.empty())
            return std::nullopt;
        for (const Crossing* const end : ends)
        {
            const auto getCosine = [&](const std::array<const Face*, 2>& faces) {
                return std::max(
                    Dot(OfStock(faces[0]->normal), end->normal), Dot(OfStock(faces[1]->normal), end->normal));
            };
            const double most = getCosine(std::ranges::max(sides, {}, getCosine));
            const auto getDistance = [&](const OfStock& place) // the same chamfer may lie on both sides of a notch
            {
                const bool isOnSide = getCosine(sides[&place - found.places.data()]) > most - 1 + kFlat;
                return isOnSide ? Length(place - end->position) : std::numeric_limits<float>::max();
            };
            const auto nearest = std::ranges::min_element(found.places, {}, getDistance);
            found.ofEnds.push_back(static_cast<std::uint32_t>(nearest - found.places.begin()));
        }
        return found;
    }

private:
    static constexpr double kRound = 0.008; ///< the most of a normal around the axis; flanks of fine threads have 0.009
    static constexpr double kMilled = 0.05; ///< the same of threads that mills have left
    static constexpr double kSteepest = 4;  ///< rise of threads with narrow flanks, in nail distances; ramps rise more

    // In nail distances.
    static constexpr double kNarrow = 0.9;
    static constexpr double kMissed = 0.97; ///< what is narrower may lie between all nails

    static constexpr double kBeyond = 0.25; ///< that ends may lie beyond their arc, as a share of it

    struct Side
    {
        double width = 0; ///< of the surface at the end, up to there
        const End* next = nullptr;
    };

    /// A surface beside a thread, by its first end along the axis.
    struct Face : End
    {
        double first;
        double last;
        double lowest; ///< as seen from the thread, which ends other surfaces higher or lower all around
        double highest;
        bool isOwn = false; ///< of the end in question
    };

    Vector GetOutwards(const Vector& place) const { return Normalized(place - m_along * Dot(place, m_along)); }

    /// Of a thread; other grooves have none.
    bool IsFlank(const End& end) const
    {
        constexpr double kLeastRise = 0.001;
        return (m_cutter ? IsOfThread(end) : std::abs(Dot(end.normal, m_aside)) > kLeastRise) &&
               std::abs(Dot(end.normal, m_along)) > kNear;
    }

    /// Whether the mill of the thread has left it.
    bool IsOfThread(const End& end) const
    {
        return m_cutter && end.data && m_ways->FindCut(end.data->moveWord).cutter == m_cutter;
    }

    bool IsChamfer(const End& end) const { return end.data && !IsFlank(end) && IsSlanted(Dot(end.normal, m_along)); }

    bool IsLevel(const End& end) const { return std::abs(Dot(end.normal, m_along)) > kSame; }

    /// Of a thread that turns by 1; 0 without one. Each flank tells it but roughly, and other surfaces nothing alike.
    double GetRise() const
    {
        constexpr double kAlike = 0.1;
        double sum = 0;
        double count = 0;
        double least = std::numeric_limits<double>::max();
        double most = -least;
        for (const End& end : m_ends)
            if (IsFlank(end))
            {
                const double rise = -Dot(end.normal, m_aside) / Dot(end.normal, m_along) * Dot(end.place, m_outwards);
                ++count, sum += rise, least = std::min(least, rise), most = std::max(most, rise);
            }
        const bool isThread = count > 0 && (m_roughest == kMilled || most - least < kAlike * std::abs(most + least));
        return !isThread ? 0 : m_roughest == kMilled ? m_rise : sum / count;
    }

    bool IsTurned(const End& end) const { return std::abs(Dot(end.normal, m_aside)) <= m_roughest; }

    /// What a normal has around the axis. Where mills have left it rough, the thread's rise tells it.
    double GetAround(const End& end) const
    {
        const double around = Dot(end.normal, m_aside);
        const double ofThread = -m_rise * Dot(end.normal, m_along) / Dot(end.place, m_outwards);
        return m_roughest == kRound ? around : IsFlank(end) ? ofThread : 0;
    }

    /// Whether an end is on a round surface or a flank of the thread there.
    bool GoesAround(const End& end)
    {
        if (IsTurned(end))
            return true;
        const double around = Dot(end.normal, m_aside);
        const double along = Dot(end.normal, m_along);
        const double radius = Dot(end.place, m_outwards);
        const double rise = m_rise == 0 ? -around / along * radius : m_rise;
        if (!(std::abs(rise) < kSteepest * m_spacing && std::abs(around + rise * along / radius) <= m_roughest))
            return false;
        m_rise = rise;
        return true;
    }

    /// Turns the ends of nails to where the first one is, or those that are farther along the axis. Returns whether all
    /// surfaces go around it; the rest may be needed if they don't.
    bool LookAround(bool needsRest, const Vector& farther = {})
    {
        bool isWhole = true;
        const End own = m_ends.front();
        const OfStock center(own.place + m_start + farther);
        const auto reach = static_cast<float>(GetReach() * m_spacing);
        for (const qdvListSurface& board : m_stock.GetSurfaces())
        {
            const geom::TAlignedBox3<float> space = board.ToBoard({center, center}).Grown(reach);
            const qdvNailRect nails = board.FindNails(space);
            for (std::int32_t j = nails.y0; j < nails.y1; ++j)
                for (std::int32_t i = nails.x0; i < nails.x1; ++i)
                    for (const auto& [height, data] : board.FindNail(i, j))
                    {
                        if (!(height >= space.min.z && height <= space.max.z))
                            continue;
                        const Vector place = Vector(board.ToStock(i, j, height)) - m_start - farther;
                        const Vector outwards = GetOutwards(place);
                        const Vector aside = Cross(m_along, outwards);
                        const auto turnBack = [&](const Vector& vector) {
                            return m_along * Dot(vector, m_along) + m_outwards * Dot(vector, outwards) +
                                   m_aside * Dot(vector, aside);
                        };
                        if (Length(turnBack(place) - own.place) > reach)
                            continue;
                        const Vector normal = turnBack(Vector(util::FromNewZ(board.GetDirection(), data.normal)));
                        const End end{turnBack(place), normal, &data};
                        const double rise = GetAround(end) * Dot(place, m_aside); // of a flank, square to it
                        m_ends.push_back({end.place + normal * rise, normal, &data, Dot(place, m_aside)});
                        isWhole = isWhole && GoesAround(m_ends.back());
                        if (!isWhole && !needsRest)
                            return false;
                    }
        }
        return isWhole;
    }

    bool IsOn(const End& end, const End& other) const { return end.IsOn(other, kFlat, GetNear()); }

    /// How far ends may be from a surface that they are on. Mills go around in short steps.
    double GetNear() const
    {
        constexpr double kSteps = 0.05; // in nail distances
        return (m_roughest == kMilled ? kSteps : kNear) * m_spacing;
    }

    bool IsWide(const End& own) const
    {
        const auto isFarOn = [&](const End& end)
        { return IsOn(end, own) && Length(end.place - own.place) >= m_spacing; };
        return std::ranges::any_of(m_ends, isFarOn);
    }

    double GetTurn(const Vector& from, const Vector& to) const { return Dot(Cross(from, to), m_aside); }

    /// On a way along the outline, which is 1 or -1: the nearest end on another surface, or else the last one on this.
    std::pair<const End*, bool> FindNext(const End& end, double way) const
    {
        constexpr double kLeast = 0.1;       // in nail distances; what is nearer tells nothing new
        constexpr double kLeastRadius = 2.5; // the same; small fillets have other surfaces beside them
        const End* next = nullptr;
        const End* last = &end;
        double nearest = std::numeric_limits<double>::max(); // squared
        double farthest = 0;
        for (const End& other : m_ends)
        {
            const Vector gap = other.place - end.place;
            const double distance = Dot(gap, gap);
            if (distance >= nearest || way * GetTurn(end.normal + other.normal, gap) / 2 <= kLeast * m_spacing)
                continue;
            if (!IsOn(other, end) && !end.IsOnArc(other, kLeastRadius * m_spacing, kBeyond))
                nearest = distance, next = &other;
            else if (distance > farthest)
                farthest = distance, last = &other;
        }
        return next ? std::pair(next, true) : std::pair(last, false);
    }

    /// How far a surface goes on towards another one: not at all if both are pieces of a small fillet, whose chord is
    /// square to the sum of their normals. Where the stock crosses the axes, nails meet few of them. Beside threads,
    /// narrow surfaces may only look so.
    double GetWidth(const End& end, const End& next) const
    {
        const Vector way = next.place - end.place;
        const bool isFillet = m_rise == 0 && std::abs(Dot(way, end.normal + next.normal)) < kNear * m_spacing &&
                              Dot(way, next.normal) < 0 &&
                              Length(way) < kLargestFillet * m_spacing * Length(next.normal - end.normal);
        return isFillet ? 0 : std::min(end.GetReach(next), Length(way));
    }

    /// A surface also counts as wide where it goes on until nothing else is within reach.
    Side Follow(double way) const
    {
        const End* const own = &m_ends.front();
        Side side;
        double width = 0;
        double turn = 0;
        const End* first = own; // of a surface
        for (std::size_t i = 0; i < m_ends.size(); ++i)
        {
            const auto [next, isOther] = FindNext(*first, way);
            width += isOther ? GetWidth(*first, *next) : Length(next->place - first->place);
            const double nextTurn = isOther ? GetTurn(own->normal, next->normal) : 0;
            if (first == own)
            {
                side.width = width;
                turn = nextTurn;
            }
            else if (width >= kNarrow * m_spacing || turn * nextTurn < 0 ||
                     (!isOther && Length(next->place - own->place) > m_spacing))
            {
                const bool isTapering = m_rise != 0 && (width < kNarrow * m_spacing || IsTurned(*first));
                return {side.width, isTapering ? nullptr : first};
            }
            if (!isOther)
                break;
            width = GetWidth(*next, *first);
            first = next;
        }
        return side;
    }

    bool IsHollow(const End& low, const End& high) const { return GetTurn(low.normal, high.normal) > 0; }

    /// Moves the end of another turn along its face to below a chamfer. Returns whether the face goes on there.
    bool GoBelow(End& end, const End& chamfer, const std::vector<End>& thread) const
    {
        const double depth = Dot(end.place - chamfer.place, chamfer.normal);
        if (depth < kNear * m_spacing)
            return true;
        const Vector way = Cross(end.normal, m_aside);
        const Vector step = way * (depth / Dot(way, chamfer.normal));
        end.place -= step;
        const auto isBeyond = [&](const End& other) // the corner with another face of the thread
        {
            const Vector gap = end.place - other.place;
            return Dot(other.normal, m_along) * Dot(gap, m_along) > -kNear * kNear * m_spacing &&
                   Dot(gap, other.normal) < -kNear * m_spacing;
        };
        return Length(step) < m_spacing && std::ranges::none_of(thread, isBeyond);
    }

    /// Another turn of a thread has its faces in their whole width, where a chamfer leaves less than nails meet here.
    void AddTurn(const Vector& farther, const std::vector<End>& chamfers)
    {
        const std::size_t count = m_ends.size();
        LookAround(true, farther);
        std::vector<End> turn(m_ends.begin() + count, m_ends.end());
        m_ends.resize(count);
        double gap = 0; // along the axis, as the pitch is but roughly known
        double gaps = 0;
        double outmost = 0; // of the flanks
        for (const End& own : m_ends)
        {
            if (!IsFlank(own))
                continue;
            outmost = std::max(outmost, Dot(own.place, m_outwards));
            for (const End& end : turn)
                if (end.IsOn(own, kFlat, kStep * m_spacing))
                    ++gaps, gap += Dot(end.place - own.place, own.normal) / Dot(own.normal, m_along);
        }
        std::vector<End> thread;
        const auto isCut = [&](const End& end) // by the thread's move
        {
            const auto isBeside = [&](const End& flank)
            { return IsFlank(flank) && flank.data->moveWord == end.data->moveWord; };
            return IsOfThread(end) || std::ranges::any_of(turn, isBeside);
        };
        for (End& end : turn)
        {
            end.place -= m_along * (gap / std::max(gaps, 1.));
            if (IsFlank(end))
                outmost = std::max(outmost, Dot(end.place, m_outwards));
            if (isCut(end))
                thread.push_back(end);
        }
        const auto isCrest = [&](const End& end)
        {
            const auto isAround = [&](const End& other) // as the foot of a neck where the thread has ended
            {
                const Vector gap = other.place - end.place;
                return IsChamfer(other) && Dot(gap, m_outwards) > GetNear() && std::abs(Dot(gap, m_along)) < m_spacing;
            };
            const double depth = Dot(end.place, m_outwards) - outmost;
            return Dot(end.normal, m_outwards) > kSame && depth > -kNear * m_spacing && depth < m_spacing &&
                   std::ranges::none_of(m_ends, isAround);
        };
        std::vector<End> shown = thread;
        std::ranges::copy_if(turn, std::back_inserter(shown), isCrest);
        for (End& end : shown)
            if (std::ranges::all_of(chamfers, [&](const End& chamfer) { return GoBelow(end, chamfer, thread); }))
                m_ends.push_back(end);
    }

    /// Beside a thread that meets a chamfer, the outline runs along the axis. Ends may seem to lie a bit beyond their
    /// face, as its corners rise.
    void FindFaces()
    {
        const double widestGap = m_roughest == kMilled ? 0.75 : 1.05; // in nail distances, between the ends on a face
        const End own = m_ends.front();
        const double rise = GetRise();
        const double side = std::copysign(1, Dot(own.normal, m_outwards)); // of the material
        if (rise == 0 || (m_roughest == kRound && side < 0))
            return;
        std::vector<End> chamfers;
        for (const End& end : m_ends)
        {
            const auto isSame = [&](const End& other) { return IsOn(end, other); };
            const auto isAbove = [&](const End& other) // then the end is in a small fillet at the foot of a neck
            {
                const Vector gap = other.place - end.place;
                return IsChamfer(other) && side * Dot(gap, m_outwards) > 0 &&
                       Dot(gap, end.normal) > kStep * m_spacing &&
                       !end.IsOnArc(other, kLargestFillet * m_spacing, kBeyond);
            };
            if (IsChamfer(end) && std::ranges::none_of(chamfers, isSame) && std::ranges::none_of(m_ends, isAbove))
                chamfers.push_back(end);
        }
        if (chamfers.empty())
            return;
        std::vector<End> ends;
        for (std::size_t i = 1; i < m_ends.size(); ++i) // where the first one comes again
        {
            const End& end = m_ends[i];
            const auto isAtEdge =
                [&](const End& other) // of its face; corners of mills leave ends that look askew there
            {
                return other.data && Length(end.place - other.place) < m_spacing && !IsOn(end, other) &&
                       std::abs(Dot(end.place - other.place, other.normal)) < kNear * m_spacing;
            };
            if (side * Dot(end.normal, m_outwards) > -kNear &&
                (!IsOfThread(end) || std::ranges::none_of(m_ends, isAtEdge)))
                ends.push_back(end);
        }
        const std::size_t count = m_ends.size();
        for (const double turn : {1, -1})
            AddTurn(m_along * (turn * rise * 2 * std::numbers::pi), chamfers);
        ends.insert(ends.end(), m_ends.begin() + count, m_ends.end());
        const auto getHeight = [this](const End& end) { return Dot(end.place, m_along); };
        std::ranges::sort(ends, {}, getHeight);
        for (const End& end : ends)
        {
            const double height = getHeight(end);
            const double slope = Dot(end.normal, m_along);
            const double ofThread = height - rise * end.aside / Dot(end.place, m_outwards) * (1 - slope * slope);
            const auto isOn = [&](const Face& face)
            { return (IsOn(end, face) || IsOn(face, end)) && height - face.last < widestGap * m_spacing; };
            auto face = std::find_if(m_faces.rbegin(), m_faces.rend(), isOn);
            if (face == m_faces.rend())
            {
                m_faces.push_back({end, height, height, ofThread, ofThread});
                face = m_faces.rbegin();
            }
            else if (!IsOn(end, *face)) // the first one was on an edge
                static_cast<End&>(*face) = end;
            face->last = height;
            face->lowest = std::min(face->lowest, ofThread);
            face->highest = std::max(face->highest, ofThread);
            face->isOwn = face->isOwn || end.data == own.data;
        }
        std::ranges::sort(m_faces, {}, [](const Face& face) { return face.first + face.last; });
        for (std::size_t i = 1; i < m_faces.size(); ++i) // nails may miss what a thread leaves of a chamfer at a face
        {
            const Vector corner = Meet(m_faces[i - 1], m_faces[i]);
            const auto isBelow = [&](const End& chamfer)
            { return Dot(corner - chamfer.place, chamfer.normal) > GetNear(); };
            const auto chamfer = std::ranges::find_if(chamfers, isBelow);
            const double height = Dot(corner, m_along);
            if (chamfer != chamfers.end() && (IsLevel(m_faces[i - 1]) || IsLevel(m_faces[i])))
                m_faces.insert(m_faces.begin() + i++, {*chamfer, height, height, height, height});
        }
        JoinOverNotches();
        for (const Face& face : m_faces)
        {
            if (FindAround(face) != m_faces.end())
                continue;
            if (!m_shown.empty())
                m_corners.push_back(Meet(*m_shown.back(), face));
            m_shown.push_back(&face);
        }
        while (m_roughest == kRound && LeaveOutFillet())
        {
        }
    }

    /// Where the end goes if it shows another face.
    End MoveTo(const End& face, const Vector& way) const
    {
        End found{m_ends.front().place, {}, face.data};
        for (int i = 0; i < 6; ++i) // it is round
        {
            found.normal =
                m_along * Dot(face.normal, m_along) + GetOutwards(found.place) * Dot(face.normal, m_outwards);
            const double depth = Dot(face.place, face.normal) - Dot(found.place, found.normal);
            found.place += way * (depth / Dot(found.normal, way));
        }
        found.place += m_start;
        return found;
    }

    /// The face that goes on beyond both sides of another one: where a thread comes in through a chamfer, its notch is
    /// narrower than nails show. The thread's own faces have none, nor do level ones.
    std::vector<Face>::const_iterator FindAround(const Face& face) const
    {
        const auto isAround = [&](const Face& other)
        {
            return !(IsOfThread(face) && IsOfThread(other)) &&
                   std::min(face.lowest - other.lowest, other.highest - face.highest) > kNear * m_spacing;
        };
        return IsLevel(face) ? m_faces.end() : std::ranges::find_if(m_faces, isAround);
    }

    /// A chamfer goes on over a notch that is too narrow for some nails, so that all cells leave out the same one.
    void JoinOverNotches()
    {
        for (std::size_t i = 0; i < m_faces.size(); ++i)
            for (std::size_t j = i + 1; j < m_faces.size(); ++j)
            {
                Face& low = m_faces[i];
                const Face& high = m_faces[j];
                const Vector gap = Meet(m_faces[j - 1], high) - Meet(low, m_faces[i + 1]);
                const bool goesOn = low.last >= m_faces[j - 1].last;
                if (!IsOn(low, high) || !IsChamfer(low) || (!goesOn && Length(gap) >= kNarrow * m_spacing))
                    continue;
                low.last = high.last;
                low.highest = high.highest;
                low.isOwn = low.isOwn || high.isOwn;
                m_faces.erase(m_faces.begin() + j--);
            }
    }

    /// Where two faces meet in the plane of the outline.
    Vector Meet(const End& one, const End& other) const
    {
        constexpr double kParallel = 0.05; // the sine
        const double sine = GetTurn(one.normal, other.normal);
        const auto getPart = [&](const Vector& way)
        {
            return (Dot(one.place, one.normal) * Dot(other.normal, way) -
                       Dot(other.place, other.normal) * Dot(one.normal, way)) /
                   sine;
        };
        return std::abs(sine) < kParallel ? (one.place + other.place) / 2
                                          : m_outwards * -getPart(m_along) + m_along * getPart(m_outwards);
    }

    /// Small fillets are shown as corners, so the surfaces beside them go on until they meet. So do those beside a face
    /// that ends before it begins.
    bool LeaveOutFillet()
    {
        for (std::size_t i = 1; i + 1 < m_shown.size(); ++i)
        {
            const Face& low = *m_shown[i - 1];
            const Face& face = *m_shown[i];
            const Face& high = *m_shown[i + 1];
            const bool isFillet = IsHollow(low, face) && IsHollow(face, high) && !IsFlank(low) && !IsFlank(high);
            const double widest = isFillet ? kMissed * m_spacing : 0;
            if (Dot(m_corners[i] - m_corners[i - 1], Cross(face.normal, m_aside)) >= widest)
                continue;
            m_corners[i - 1] = Meet(low, high);
            m_corners.erase(m_corners.begin() + i);
            m_shown.erase(m_shown.begin() + i);
            return true;
        }
        return false;
    }

    const qdvExtFieldWorkpiece& m_stock;
    double m_spacing;
    bool m_runsAlong;
    Vector m_start;    ///< a place on the axis, from which all others count
    Vector m_along;    ///< the axis
    Vector m_outwards; ///< from there to the end
    Vector m_aside;
    std::vector<End> m_ends;          ///< the one in question comes first
    std::vector<Face> m_faces;        ///< beside a thread, in their order along the axis
    std::vector<const Face*> m_shown; ///< those that aren't left out
    std::vector<Vector> m_corners;    ///< between them
    const ToolWays* m_ways;
    const ToolWays::Cutter* m_cutter; ///< which has left the thread, if that is milled
    double m_rise;                    ///< as that of the axis
    double m_roughest;                ///< the most of a normal around it
    bool m_isRound = false;
};

/// Of material on a nail.
bool IsThin(const qdvSurfaceElement& entry, const qdvSurfaceElement& exit, float spacing)
{
    constexpr float kThickest = 0.1f; // in nail distances
    return (exit.height - entry.height) * std::abs(entry.data.normal.z) < kThickest * spacing;
}

/// Whether an end of a nail lies in a plane with those around it, as most do.
bool IsInPlane(const qdvListSurface& board, GridPoint nail, std::size_t end)
{
    const float spacing = board.GetFirstAxis().spacing;
    const auto& [height, data] = board.GetNail(nail.x, nail.y)[end];
    const auto goesOn = [&](GridPoint way)
    {
        const qdvNail& next = board.FindNail(nail.x + way.x, nail.y + way.y);
        if (end >= next.size() || next[end].data.normal != data.normal)
            return false;
        const float rise = next[end].height - height;
        const float aside = (way.x * data.normal.x + way.y * data.normal.y) * spacing;
        return std::abs(rise) <= kBeside * spacing && std::abs(aside + rise * data.normal.z) < kStep * spacing;
    };
    return std::ranges::all_of(std::span(kWays).first<4>(), goesOn);
}

/// Finds where an end of a nail goes. Directions and places are in the frame of its board unless they say otherwise.
class EndMover
{
public:
    /// The block lies between the two heights.
    EndMover(const qdvExtFieldWorkpiece& stock, SweptPlaces& swept, const qdvListSurface& board, GridPoint nail,
        std::size_t end, float low, float high)
        : m_stock(stock),
          m_swept(swept),
          m_board(board),
          m_spacing(board.GetFirstAxis().spacing),
          m_nail(nail),
          m_isExit(end % 2 != 0),
          m_low(low),
          m_high(high),
          m_point(board.GetNail(nail.x, nail.y)[end]),
          m_behind(board.GetNail(nail.x, nail.y)[m_isExit ? end - 1 : end + 1]),
          m_end(MakeEnd(nail, m_point))
    {
        See(1, m_point.height);
    }

    /// None if it stays where it is. Where no material would be left, both ends go to the middle.
    std::optional<qdvSurfaceElement> Find()
    {
        if (m_swept.HasRoundings())
            if (const auto rounding = m_swept.FindRounding(m_board.ToStock(m_nail.x, m_nail.y, m_point.height),
                    util::FromNewZ(m_board.GetDirection(), m_point.data.normal), m_point.data.moveWord))
            {
                qdvSurfaceElement found = m_point;
                found.data.moveWord = rounding->moveWord; // another one than the nail's where it has taken only a film
                return found;
            }
        const float middle = std::midpoint(m_point.height, m_behind.height);
        if (IsSliver())
            return qdvSurfaceElement{middle, m_point.data};
        std::optional<qdvSurfaceElement> found = FindBesideThread();
        bool isBesideThread = found.has_value();
        if (!found)
            found = FindBesideNarrow();
        if (!found && m_outline && m_outline->HasThread())
        {
            found = Show(m_outline->FindShown(GetWay()));
            isBesideThread = true;
        }
        if (found)
        {
            found->height = m_isExit ? std::max(found->height, middle) : std::min(found->height, middle);
            const bool isNear = std::abs(found->height - m_point.height) < SharpNails::kFarthest * m_spacing;
            if (isBesideThread || (isNear && !IsShownBeside()))
                return found;
        }
        if (!m_outline || isBesideThread || std::abs(m_end.normal.z) == 1) // on a wide surface, as most are, or level
            return std::nullopt;
        const std::optional<SweptSection::Beside> side = FindSideOfRidge();
        if (!side)
            return std::nullopt;
        found = qdvSurfaceElement{m_point.height, *side->data};
        found->data.normal = side->normal;
        return found;
    }

    /// As `SharpNails` tells it.
    std::int32_t GetSight() const
    {
        return std::max(m_steps, static_cast<std::int32_t>(std::ceil(m_beyond / m_spacing + kBeside)));
    }

private:
    static constexpr double kLargestRounding = 1.5; ///< of edges left out, in nail distances; chamfers are 0.88 high

    End MakeEnd(GridPoint nail, const qdvSurfaceElement& end) const
    {
        return {
            {m_board.GetFirstAxis().GetCoordinate(nail.x), m_board.GetSecondAxis().GetCoordinate(nail.y), end.height},
            Vector(end.data.normal), &end.data};
    }

    /// Looks at ends next to a height, so many steps from the nail.
    void See(std::int32_t steps, double height)
    {
        m_steps = std::max(m_steps, steps);
        m_beyond = std::max({m_beyond, m_low - height, height - m_high});
    }

    /// Of another nail, beside this one and on the same side of the material.
    const qdvSurfaceElement* FindEnd(GridPoint nail) const
    {
        const qdvNail& ends = m_board.FindNail(nail.x, nail.y);
        for (std::size_t i = m_isExit ? 1 : 0; i < ends.size(); i += 2)
            if (std::abs(ends[i].height - m_point.height) <= kBeside * m_spacing &&
                ends[i].data.normal.z * m_point.data.normal.z > 0)
                return &ends[i];
        return nullptr;
    }

    End ToOwn(const End& end) const
    {
        const auto turn = [this](const Vector& vector)
        { return Vector(util::ToNewZ(m_board.GetDirection(), OfStock(vector))); };
        return {turn(end.place) - Vector{0, 0, m_board.GetBase()}, turn(end.normal), end.data};
    }

    /// Passes that just reach a side of the stock leave slivers between them. Walls have parallel sides, and what
    /// tapers off is thicker beside the nail.
    bool IsSliver()
    {
        const float spacing = m_board.GetFirstAxis().spacing;
        const qdvSurfaceElement& entry = m_isExit ? m_behind : m_point;
        const qdvSurfaceElement& exit = m_isExit ? m_point : m_behind;
        if (!IsThin(entry, exit, spacing) || Dot(entry.data.normal, exit.data.normal) < -kSame)
            return false;
        See(1, entry.height);
        for (const GridPoint way : kWays)
        {
            const qdvNail& beside = m_board.FindNail(m_nail.x + way.x, m_nail.y + way.y);
            for (std::size_t i = 0; i < beside.size(); i += 2)
                if (beside[i].height <= exit.height && beside[i + 1].height >= entry.height &&
                    !IsThin(beside[i], beside[i + 1], spacing))
                    return false;
        }
        return true;
    }

    /// Beyond a ridge that a nail only grazes no other one of its board may end.
    std::optional<SweptSection::Beside> FindSideOfRidge() const
    {
        constexpr float kLeastTurn = 0.1f; // 1 less the cosine
        constexpr float kWidest = 0.7f;    // on roundings, which go on turning, it is 1
        constexpr double kBeyond = 0.1;
        constexpr double kLeastCosine = 0.89; // to what other boards meet, which may lie on a small rounding
        const auto findBeside = [&](GridPoint way) -> std::optional<SweptSection::Beside>
        {
            const qdvSurfaceElement* const next = FindEnd(m_nail + way);
            const std::optional<End> other =
                next ? std::nullopt : Section(m_stock, m_board, m_nail, m_point.height, m_isExit, way).GoOn();
            if (!next && !other)
                return std::nullopt;
            const End end = next ? MakeEnd(m_nail + way, *next) : ToOwn(*other);
            if ((other && Dot(end.normal, m_end.normal) < kLeastCosine) ||
                m_end.IsOnArc(end, kLargestRounding * m_spacing, kBeyond))
                return std::nullopt;
            return SweptSection::Beside{OfStock(end.place - m_end.place), OfStock(end.normal), end.data};
        };
        return SweptSection::FindSideOfRidge(
            m_point.data.normal, static_cast<float>(kWidest * m_spacing), kLeastTurn, findBeside);
    }

    /// Where a thread meets a chamfer. Then other moves have left what is beside the end.
    std::optional<qdvSurfaceElement> FindBesideThread()
    {
        constexpr int kReach = 2;
        const Axis axis = FindAxis(m_stock, m_swept, *m_end.data);
        const auto mayBeChamfer = [&](GridPoint way)
        {
            const qdvSurfaceElement* const next = FindEnd(m_nail + way * kReach);
            return !next || (next->data.moveWord != m_point.data.moveWord &&
                                TurnedOutline::IsSlanted(
                                    Dot(Vector(util::FromNewZ(m_board.GetDirection(), next->data.normal)), axis.way)));
        };
        if (std::abs(m_end.normal.z) == 1 || std::none_of(kWays.begin(), kWays.begin() + 4, mayBeChamfer))
            return std::nullopt;
        m_around.emplace(m_stock, GetEndInStock(), false, axis);
        return m_around->HasThread() ? Show(m_around->FindShown(GetWay())) : std::nullopt;
    }

    /// Out of the material, in the frame of the stock.
    Vector GetWay() const
    {
        Vector way;
        way[m_board.GetDirection()] = m_isExit ? 1 : -1;
        return way;
    }

    /// An end of the outline on the nail, in the frame of the stock, unless it is too far away.
    std::optional<qdvSurfaceElement> Show(const End& face) const
    {
        const End shown = ToOwn(face);
        if (!(std::abs(shown.place.z - m_end.place.z) < SharpNails::kFarthest * m_spacing))
            return std::nullopt;
        qdvSurfaceElement found{static_cast<float>(shown.place.z), *shown.data};
        found.data.normal = OfStock(shown.normal);
        found.data.SetFlags(SharpNails::kOnOutline, true);
        return found;
    }

    End GetEndInStock() const
    {
        return {Vector(m_board.ToStock(m_nail.x, m_nail.y, m_point.height)),
            Vector(util::FromNewZ(m_board.GetDirection(), m_point.data.normal)), m_end.data};
    }

    /// Whether the nail so many steps on a way meets the same surface, but for a distance from it in nail distances.
    bool GoesOn(GridPoint way, std::int32_t steps, double leastCosine, double farthest)
    {
        m_steps = std::max(m_steps, steps);
        const GridPoint nail = m_nail + way * steps;
        const qdvSurfaceElement* const next = FindEnd(nail);
        return next && MakeEnd(nail, *next).IsOn(m_end, leastCosine, farthest * m_spacing);
    }

    /// Whether an end is on a level ledge between a wall and a slope which other nails miss. The slope then goes on to
    /// the wall. The steeper it is, the farther away they meet.
    bool IsOnNarrowLedge(const End& one, const End& other) const
    {
        constexpr double kStraight = 0.2; // the sine between its borders; they may be round
        const double slope = std::max(std::abs(one.normal.z), std::abs(other.normal.z));
        return std::abs(m_end.normal.z) > kSame && std::abs(Cross(one.normal, other.normal).z) < kStraight &&
               m_end.GetReach(one) + m_end.GetReach(other) < slope * m_spacing;
    }

    /// The same between a level face and a wall, as the move tells that has left the ledge.
    bool IsOnNarrowRebate(const End& one, const End& other) const
    {
        constexpr double kSteep = 0.5;  // the other side; grooves have two faces
        constexpr double kNarrow = 1.2; // in nail distances; in corners ledges are wider
        const auto& [face, wall] = one.normal.z > other.normal.z ? std::tie(one, other) : std::tie(other, one);
        if (m_board.GetDirection() != 2 || std::min(face.normal.z, m_end.normal.z) < kSame || wall.normal.z > kSteep ||
            !m_swept.Knows(m_end.data->moveWord))
            return false;
        const OfStock base{0, 0, m_board.GetBase()};
        const auto toStock = [&](const End& end) -> Crossing {
            return {OfStock(end.place) + base, OfStock(end.normal), Crossing::kNone, true, end.data};
        };
        const auto rim = FindSweptWall(m_stock, toStock(face), toStock(m_end), m_swept);
        return rim && std::abs(Dot(Vector(rim->position) - wall.place, wall.normal)) < kNarrow * m_spacing;
    }

    /// The first surface on a way that isn't narrow, if the end is on a narrow one. One that ends at an edge where the
    /// stock turns the other way counts, too: low steps consist of little but their fillet.
    std::optional<End> FindBeside(GridPoint way)
    {
        constexpr int kMostSteps = 5;
        constexpr int kMostInHollow = 8;     // an engraved line has a round end
        constexpr double kAhead = 1.99;      // in nail distances; some ends lie a hair beside their nail
        constexpr double kNarrow = 0.9;      // in nail distances
        constexpr double kNarrowAlone = 1.2; // the same along a slanting groove, or across a piece of a fillet
        constexpr double kLargestFillet = 4; // its radius; floors of grooves around a drum rise more gently to a wall
        constexpr double kWidestRoot = 2;    // of a groove that has left only a narrow strip of a face
        constexpr double kLeastSteep = 0.75; // the cosine from there to its side; rows of a ball mill turn less
        Section section(m_stock, m_board, m_nail, m_point.height, m_isExit, way);
        End first = m_end;
        End last = m_end;
        Vector across; // square to the edge at which a surface begins
        double width = 0;
        double bend = 0; // at that edge: greater than 0 where the stock does
        bool isOwn = true;
        std::optional<End> side;
        for (int i = 1; i <= (bend < 0 ? kMostInHollow : kMostSteps); ++i)
        {
            const double distance = std::hypot(last.place.x - m_end.place.x, last.place.y - m_end.place.y);
            See(static_cast<std::int32_t>(distance / m_spacing + kAhead), last.place.z);
            const std::optional<End> found = section.GoOn();
            if (!found)
                return side;
            const End next = ToOwn(*found);
            const bool goesOn = next.IsOn(last, kFlat, kStep * m_spacing);
            const double nextBend = Dot(next.place - last.place, next.normal - last.normal);
            const bool isRound = !goesOn && std::min(bend, nextBend) > 0; // as a thin rod, which has no flat sides
            if (goesOn)
                width += isOwn ? Length(next.place - last.place) : std::abs(Dot(next.place - last.place, across));
            else if (!isOwn)
                width += last.GetReach(next);
            const double ofFillet = std::min(kNarrowAlone, kLargestFillet * Length(next.normal - last.normal));
            const double narrow = isOwn ? kNarrowAlone : !goesOn && bend < 0 ? ofFillet : kNarrow;
            const bool mayBeRoot = bend > 0 && width < kWidestRoot * m_spacing;
            m_isBesideGroove =
                m_isBesideGroove || (mayBeRoot && nextBend < 0 && Dot(next.normal, last.normal) < kLeastSteep);
            if (!(width < narrow * m_spacing))
            {
                if (!isOwn && !isRound && !first.IsOn(m_end, kFlat, kStep * m_spacing))
                    side = first;
                if (!mayBeRoot || !goesOn)
                    return side;
            }
            if (!goesOn)
            {
                if (bend * nextBend < 0)
                    return first;
                bend = nextBend;
                m_isFlat = m_isFlat && isOwn;
                isOwn = false;
                first = next;
                across = Normalized(Cross(next.normal, Cross(next.normal, last.normal)));
                width = next.GetReach(last);
            }
            last = next;
        }
        return side;
    }

    /// On both sides, if the end is on a narrow surface.
    std::optional<std::array<End, 2>> FindSides(GridPoint way)
    {
        constexpr double kAlong = 0.07; // the sine to the surface: a small fillet turns so far within a hair of a face
        if (!m_outline)
        {
            const bool runsAlong = std::abs(m_end.normal.z) < kAlong;
            if (m_around && !runsAlong && (m_around->HasThread() || m_around->IsAround(Axis(m_stock))))
                m_outline.emplace(std::move(*m_around));
            else
                m_outline.emplace(m_stock, GetEndInStock(), runsAlong, Axis(m_stock));
            See(static_cast<std::int32_t>(std::ceil(m_outline->GetReach() + SharpNails::kFarthest)), m_point.height);
        }
        if (m_outline->HasThread())
            return std::nullopt;
        if (m_outline->IsRound())
        {
            std::optional<std::array<End, 2>> sides = m_outline->FindSides();
            if (sides)
                sides = {ToOwn((*sides)[0]), ToOwn((*sides)[1])};
            return sides;
        }
        m_isFlat = true;
        m_isBesideGroove = false;
        const std::optional<End> one = FindBeside(way);
        const std::optional<End> other = one ? FindBeside(way * -1) : std::nullopt;
        return other ? std::optional(std::array{*one, *other}) : std::nullopt;
    }

    /// Surfaces that are narrower than the nails' distance are left out, be they floors of grooves, chamfers or small
    /// fillets: those on both sides go on until they meet.
    std::optional<qdvSurfaceElement> FindBesideNarrow()
    {
        constexpr double kLargestFillet = 1.38; // of milled ones, in nail distances as all here; others are shown
        constexpr double kDeepest = 0.839;      // between walls that lean towards each other
        constexpr double kLargestRidge = 0.2;   // the same outside
        constexpr double kClear = 0.83;         // of a fillet: it seems smaller than that wherever a nail meets it
        constexpr double kSharpest = -0.2;      // the cosine between other walls at least
        constexpr double kLeastSteep = 0.75;    // the same from a floor to its sides; fillets rise more gently
        for (const GridPoint step : {GridPoint{1, 0}, {0, 1}})
        {
            if (m_outline && m_outline->IsRound()) // no other plane tells more
                return std::nullopt;
            const bool goesOn = GoesOn(step, 1, kRound, kStep);
            const bool goesBack = GoesOn(step * -1, 1, kRound, kStep);
            if (goesOn && goesBack)
                continue;
            const GridPoint way = goesBack ? step * -1 : step;
            if ((goesOn || goesBack) && GoesOn(way, 2, kFlat, kNear)) // as most do
                continue;
            m_sides = FindSides(way);
            if (!m_sides)
                continue;
            const auto& [one, other] = *m_sides;
            const auto getDepth = [&](const End& side)
            { return Dot(m_end.place - side.place, side.normal) / m_spacing; };
            const auto [least, most] = std::minmax({getDepth(one), getDepth(other)});
            const double cosine = Dot(one.normal, other.normal);
            const double nearest = std::max(Dot(m_end.normal, one.normal), Dot(m_end.normal, other.normal));
            const bool isEdge = most < kNear;
            const bool isRidge = isEdge && cosine < kSharpest;
            const bool isLedge = (least < kNear && most > -kNear && IsOnNarrowLedge(one, other)) ||
                                 (isEdge && IsOnNarrowRebate(one, other));
            const bool isNarrow = isLedge || m_outline->IsRound();
            const bool isStrip = goesOn || goesBack || std::abs(m_end.normal.z) == 1 || (m_isBesideGroove && !isRidge);
            if (!isNarrow && (isEdge ? isStrip : least < -kNear))
                continue;
            // An arc rises over a plane that it touches by its radius times this. Where the surface turns back, both
            // sides together turn more than from one to the other.
            const Vector both = one.normal + other.normal;
            const double turn = 2 - Dot(m_end.normal, both);
            const double fillet = m_outline->IsRound() ? TurnedOutline::kLargestFillet : kLargestFillet;
            double largest = turn * (isEdge ? kLargestRounding : fillet);
            if (cosine < kSharpest) // tips that climb leave hollow floors, which rise towards the sides
                largest = isEdge ? kLargestRidge : kDeepest * (m_outline->IsRound() ? 1 : turn / (2 - Length(both)));
            m_isClear = !isEdge && cosine >= kSharpest && std::abs(least + most) < kClear * largest;
            // What lies outside of both sides and looks nearly like one of them is near to that one, or a step.
            const bool isStep =
                isEdge && !isNarrow && nearest < kFlat && -most > TurnedOutline::kLargestFillet * (1 - nearest) + kNear;
            const bool turnsBack = turn > 1 - cosine + kNear;
            // Lips and shallow grooves that consist of narrow surfaces are left out whole.
            const End behind = MakeEnd(m_nail, m_behind);
            const auto goesOnBefore = [&](const End& a, const End& b) {
                return Dot(a.place - b.place, b.normal) > kNear * m_spacing || behind.IsOn(a, kFlat, kNear * m_spacing);
            };
            const bool isLip = m_outline->IsRound() && nearest < kRound && (turnsBack || most > kNear) &&
                               !goesOnBefore(one, other) && !goesOnBefore(other, one);
            const bool isFloor = m_isFlat && least > kNear && nearest < kLeastSteep; // which nails meet if it's wide
            const bool isWideFloor = isFloor && m_end.GetReach(one) + m_end.GetReach(other) >= m_spacing;
            if (!isLedge && !isLip && (turnsBack || isWideFloor || isStep || !(std::abs(least + most) < largest)))
                continue;
            const Vector outwards(0, 0, m_isExit ? 1 : -1);
            const auto getRise = [&](const End& side) { return m_end.GetRise(side, outwards, kNear * m_spacing); };
            const auto getOrder = [&](const End& side) { return isLip ? getRise(side) : std::abs(getRise(side)); };
            // A nail that runs along one side is on the other one, but two surfaces are enough for the cells there.
            const auto [side, along] = std::ranges::minmax(one, other, {}, getOrder);
            const bool runsAlong = !isEdge && std::abs(along.normal.z) < kNear && std::abs(getDepth(along)) < kNear;
            const End& shown = runsAlong ? along : side;
            qdvSurfaceElement found{m_point.height, *shown.data};
            if (!isRidge) // whose sides may meet far above it
                found.height += static_cast<float>(getRise(side) * outwards.z);
            found.data.normal = OfStock(shown.normal);
            return found;
        }
        return std::nullopt;
    }

    /// Whether an end is on the same fillet between both sides: it looks between them, and the chord of an arc is
    /// square to the sum of the normals at its ends.
    bool IsOnFillet(const End& end) const
    {
        constexpr double kLeast = 0.02; // that it looks away from each side
        constexpr double kNoStep = 0.5; // in nail distances
        const Vector both = (*m_sides)[0].normal + (*m_sides)[1].normal;
        return Dot(end.normal - both / 2, both) > kLeast &&
               std::abs(Dot(end.place - m_end.place, end.normal + m_end.normal)) < kNoStep * m_spacing;
    }

    /// Whether a nail beside meets the same surface where that isn't narrow, as at corners of strokes and faces. The
    /// fillet of a mill that goes askew to its axis is no arc: it seems larger or smaller, wherever a nail meets it.
    /// The floor beside a clearly small one may bend smoothly into it, but doesn't show it.
    bool IsShownBeside()
    {
        if (m_outline->IsRound())
            return false;
        for (const GridPoint way : kWays)
        {
            const GridPoint nail = m_nail + way;
            const qdvSurfaceElement* const next = FindEnd(nail);
            if (!next)
                continue;
            const End end = MakeEnd(nail, *next);
            const auto isOnSide = [&](const End& side) { return end.IsOn(side, kRound, kStep * m_spacing); };
            if (m_isClear && std::ranges::any_of(*m_sides, isOnSide))
                continue;
            const bool isStraight = way.x == 0 || way.y == 0; // flat ones may only touch at a corner
            if (!(isStraight && end.IsOn(m_end, kRound, kStep * m_spacing)) && !IsOnFillet(end))
                continue;
            EndMover beside(
                m_stock, m_swept, m_board, nail, next - m_board.GetNail(nail.x, nail.y).begin(), m_low, m_high);
            const bool isNarrow = beside.FindBesideNarrow().has_value();
            m_steps = std::max(m_steps, beside.m_steps + 1);
            m_beyond = std::max(m_beyond, beside.m_beyond);
            if (!isNarrow)
                return true;
        }
        return false;
    }

    const qdvExtFieldWorkpiece& m_stock;
    SweptPlaces& m_swept;
    const qdvListSurface& m_board;
    double m_spacing;
    GridPoint m_nail;
    bool m_isExit;
    float m_low;
    float m_high;
    const qdvSurfaceElement& m_point;
    const qdvSurfaceElement& m_behind; ///< where the material there ends on its other side
    End m_end;
    std::optional<TurnedOutline> m_around; ///< the axis of a thread that may begin there
    std::optional<TurnedOutline> m_outline;
    std::optional<std::array<End, 2>> m_sides;                  ///< of a narrow surface
    bool m_isClear = false;                                     ///< whether it is a fillet far below the limit
    bool m_isFlat = false;                                      ///< as far as a narrow surface reaches: it's no fillet
    bool m_isBesideGroove = false;                              ///< whose root is narrow: it's no chamfer
    std::int32_t m_steps = 0;                                   ///< to the farthest nail that was looked at
    double m_beyond = -std::numeric_limits<double>::infinity(); ///< the block: the farthest height, or below 0 inside
};
} // namespace

std::optional<SharpNails::Corners> SharpNails::FindThreadCorners(const qdvExtFieldWorkpiece& stock,
    const SweptPlaces& swept, const std::vector<const Crossing*>& ends, const geom::TAlignedBox3<float>& box)
{
    Axis axis(stock);
    OfStock normal;
    bool isMilled = false;
    for (const Crossing* const end : ends)
    {
        normal += end->normal;
        if (!end->data)
            continue;
        isMilled = isMilled || swept.Knows(end->data->moveWord);
        if (const Axis other = FindAxis(stock, swept, *end->data); other.rise != 0)
            axis = other;
    }
    if (isMilled && axis.rise == 0) // it's no thread
        return std::nullopt;
    const cadcam::qdTPoint3d<double> place(box.GetCenter());
    const auto from = place - axis.place;
    const auto outwards = Normalized(from - axis.way * Dot(from, axis.way));
    const End middle{place, outwards * std::copysign(1, Dot(OfStock(outwards), normal)), nullptr};
    return TurnedOutline(stock, middle, false, axis).FindCorners(box, ends);
}

SharpNails::Points SharpNails::Get(const qdvListSurface& board, GridPoint place, float low, float high)
{
    const float spacing = board.GetFirstAxis().spacing;
    const float reach = kFarthest * spacing;
    const qdvNail& nail = board.GetNail(place.x, place.y);
    std::vector<qdvSurfaceElement>* changed = nullptr;
    for (std::size_t i = 0; i < nail.size(); ++i)
    {
        if (!(nail[i].height >= low - reach && nail[i].height <= high + reach) ||
            (!m_swept.HasRoundings() && IsInPlane(board, place, i) &&
                !IsThin(nail[i / 2 * 2], nail[i / 2 * 2 + 1], spacing)))
            continue;
        EndMover mover(m_stock, m_swept, board, place, i, low, high);
        const std::optional<qdvSurfaceElement> moved = mover.Find();
        m_sight = std::max(m_sight, mover.GetSight());
        if (!moved)
            continue;
        if (!changed)
            changed = &m_changed.emplace_back(nail.begin(), nail.end());
        (*changed)[i] = *moved;
    }
    return changed ? Points(*changed) : Points(nail.begin(), nail.end());
}
} // namespace Verifier::Dual
