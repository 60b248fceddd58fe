/*
 * Collects the nail ends around one place on a turned or thread-milled stock and turns them into a
 * single half-plane beside the axis, where x runs along the axis, y is the distance from it and z
 * points around it. `MayHaveThread` is a quick look for leaning flanks. The constructor fixes the
 * frame from the own end, `LookAround` then gathers the neighbours through `AddEnds`, and
 * `GoesAround` decides which of them fit one thread. These steps share `m_rise`, the climb per
 * radian, which the first fitting flank sets if the axis brings none, so the order of the ends
 * matters.
 */
#include "qdVerifierCore/src/triangulation/outline/TurnedEnds.h"

#include "qdVerifierCore/src/triangulation/outline/ForEachEnd.h"

#include <algorithm>
#include <array>
#include <optional>

namespace Verifier::Dual::Outline
{
namespace
{
/// A corner in the outline of a thread mill, between the upright face that cuts the root and the one that cuts a flank.
struct Corner
{
    // Distance of the corner from the mill's axis; 0 stands for no corner.
    double radius = 0;
    double slope = 0; ///< of the flank's normal: its part along the mill by that outwards
};

/// Returns the corner whose rounding or flank has this slope; one with radius 0 if there is none.
Corner FindCorner(const ToolWays::Cutter& mill, double slope)
{
    constexpr double kSteepest = 1.03; // of the flank; ends on it may seem a bit steeper
    const auto& elements = mill.part.profile->GetElements();
    const auto getWay = [](const auto& element) { return element->GetEndPoint() - element->GetStartPoint(); };
    // Looks at each pair of neighbouring elements, and the first pair that fits wins.
    for (auto low = elements.begin(), high = std::next(low); high != elements.end(); low = high++)
    {
        const bool isBelow = getWay(*high).x == 0; // the flank
        const auto flank = getWay(isBelow ? *low : *high);
        // A flank that runs from (3, 0) to (5, 1) gives -2. Slopes of -1 and -2.05 then match,
        // with ratios of 0.5 and 1.025, while -2.1 is too steep and 1 has the wrong sign. A face
        // square to the axis gives an infinite slope, hence a ratio of 0, and is passed over.
        const double ofFlank = -flank.x / flank.y;
        if ((isBelow ? flank.x > 0 : flank.x < 0 && getWay(*low).x == 0) && slope / ofFlank > 0 &&
            slope / ofFlank < kSteepest)
            return {(*high)->GetStartPoint().x, ofFlank};
    }
    return {};
}

/// A thread mill climbs while it goes around, so its corners leave roundings between root and flank, where nails may
/// miss both of these. Returns where root and flank begin beside the rounding at an end (`isRounded`), or beside that
/// at the end of the flank on which it lies. Returns nothing if the rounding is larger than `largest`, or if the mill
/// climbs too steeply to leave the flank.
std::optional<std::array<End, 2>> FindSidesOfRounding(const End& end, const Axis& mill, bool isRounded, double largest)
{
    const double climb = Dot(end.normal, mill.way);
    const double slope = climb / std::sqrt(1 - climb * climb);
    // The slope changes its sign because the mill's face looks against the normal of the stock.
    // Without a rise, the mill leaves no such rounding.
    const Corner corner = mill.rise != 0 ? FindCorner(*mill.cutter, -slope) : Corner();
    if (corner.radius == 0)
        return std::nullopt;
    const Vector place = end.place - mill.place;
    const Vector outwards = Normalized(place - mill.way * Dot(place, mill.way));
    const Vector forwards = Cross(mill.way, outwards);
    // 1 where the material lies outside the mill's path, as in a hole, and -1 where it lies
    // inside.
    const double side = std::copysign(1, -Dot(end.normal, outwards));
    const auto find = [&](double slope) -> End // the higher the place, the later the mill leaves it
    {
        // Sine of the angle by which the contact runs ahead of the mill's centre. Beyond 1, the
        // root below gives NaN, which the size check turns into "nothing".
        const double ahead = slope * mill.rise / mill.radius;
        const double aside = side * std::sqrt(1 - ahead * ahead);
        // With a path radius of 10, a corner radius of 3, a rise of 0.5 and slope 2, `ahead` is
        // 0.1, x about 12.985 and y 0.3. The contact is thus about 0.023 radians ahead, and the
        // place is moved back along the axis by 0.5 times that. Slope 0 gives just 13, the root.
        const double x = mill.radius + corner.radius * aside;
        const double y = corner.radius * ahead;
        const double radius = std::hypot(x, y);
        const Vector toMill =
            outwards * -((aside * x + ahead * y) / radius) + forwards * ((aside * y - ahead * x) / radius);
        return {outwards * radius - mill.way * (mill.rise * std::atan2(y, x)), Normalized(toMill + mill.way * slope),
            end.data};
    };
    std::array<End, 2> sides{find(0), find(-corner.slope)};
    // On an arc, the distance of two places is the radius times the difference of their normals,
    // so this compares the rounding's radius with `largest`. The negated form also rejects NaN.
    if (!(Length(sides[0].place - sides[1].place) <= largest * Length(sides[0].normal - sides[1].normal)))
        return std::nullopt;
    // An end on the rounding is matched by its height directly. One on the flank may lie anywhere
    // along it, so its distance is measured across the flank and converted: 0.1 across a flank
    // whose normal has an axial part of 0.5 makes a height of 0.2.
    const Vector& across = isRounded ? mill.way : sides[1].normal;
    const double height = Dot(place - find(slope).place, across) / Dot(across, mill.way);
    for (End& found : sides)
        found.place += mill.place + mill.way * height;
    return sides;
}
} // namespace

bool MayHaveThread(NailsInSight& nails, const SweptPlaces& swept, const geom::TAlignedBox3<float>& space)
{
    constexpr double kMargin = 0.99; // for rounding: a few more ends don't matter
    constexpr double kLeast = kMargin * TurnedEnds::kLeastRise;
    const Axis axis = FindSpindle(nails.GetStock());
    const auto isNoFlank = [&](const End& end)
    {
        if (std::abs(Dot(end.normal, axis.way)) < kMargin * kNear)
            return true;
        // Its length is the distance from the axis, so both sides of the comparison below carry
        // that factor squared. This saves a root and a division, and holds for an end on the axis
        // too.
        const Vector forwards = Cross(axis.way, end.place - axis.place);
        const double around = Dot(end.normal, forwards);
        return around * around <= kLeast * kLeast * Dot(forwards, forwards) ||
               (end.data->HasMove() && swept.IsMilled(end.data->moveWord));
    };
    return !ForEachEnd(nails, nails.GetStock().GetSurfaces(), space, isNoFlank);
}

bool MayHaveThread(NailsInSight& nails, const SweptPlaces& swept, const Vector& place)
{
    const geom::TAlignedBox3<float> space{OfStock(place), OfStock(place)};
    return MayHaveThread(
        nails, swept, space.Grown(static_cast<float>(1.01 * TurnedEnds::kReach * nails.GetStock().GetPrecision())));
}

TurnedEnds::TurnedEnds(NailsInSight& nails, const End& own, double reach, const Axis& axis)
    : m_nails(nails),
      m_axis(axis),
      m_spacing(nails.GetStock().GetPrecision()),
      m_reach(static_cast<float>(reach * m_spacing)),
      m_roughest(IsMilled() ? kMilled : kTurned),
      m_rise(axis.rise)
{
    // The own end must lie off the axis, or there is no direction outwards. `m_aside` has to be
    // set before `Turn`, which measures from it how far an end lies beside the half-plane.
    const Vector place = own.place - axis.place;
    m_outwards = Normalized(place - axis.way * Dot(place, axis.way));
    m_aside = Cross(axis.way, m_outwards);
    m_ends.push_back(Turn(place, own.normal, own.data));
}

bool TurnedEnds::LookAround(bool needsRest)
{
    // The own end is checked first so that its rise, if it has one, is the measure for the others.
    // Without `needsRest`, a false result can leave `m_ends` incomplete and with the misfit still
    // in it.
    const bool isWhole = GoesAround(GetOwn()) && AddEnds(m_ends, 0, 0, needsRest);
    if (!isWhole && needsRest)
    {
        // Fitting ends move to the front in their old order, and `rest` is the range of misfits
        // behind them. A move that made ends of both kinds marks the surface as rough.
        const auto rest =
            std::ranges::stable_partition(m_ends, [this](const TurnedEnd& end) { return GoesAround(end); });
        const auto isRough = [&](const TurnedEnd& end)
        {
            const auto isSame = [&](const TurnedEnd& other)
            { return other.data && other.data->moveWord == end.data->moveWord; };
            return std::any_of(m_ends.begin(), rest.begin(), isSame);
        };
        m_isRough = IsMilled() || std::ranges::any_of(rest, isRough);
        // Only now may the misfits go, as `isRough` reads both parts.
        m_ends.erase(rest.begin(), rest.end());
    }
    return isWhole;
}

// Searches around the own place after turning it by `turn` around the axis and moving it by
// `farther` along it. What is found is brought back by the inverse, so that ends of another turn
// of the thread line up with those nearby. Returns whether all ends looked at go around; with
// `needsRest`, collecting goes on after a misfit.
bool TurnedEnds::AddEnds(std::vector<TurnedEnd>& ends, double turn, double farther, bool needsRest)
{
    const double cosine = std::cos(turn);
    const double sine = std::sin(turn);
    const auto turnBack = [&](const Vector& way)
    {
        return turn == 0
                   ? way
                   : way * cosine - Cross(m_axis.way, way) * sine + m_axis.way * (Dot(m_axis.way, way) * (1 - cosine));
    };
    bool isWhole = true;
    const Vector start = m_axis.place + m_axis.way * farther;
    const Vector own = GetOwn().place;
    const Vector there = ToStock(own);
    const OfStock center(
        there * cosine + Cross(m_axis.way, there) * sine + m_axis.way * (own.x * (1 - cosine)) + start);
    // Slightly more than the reach, so that rounding in this cheap first check drops nothing that
    // the exact one below would keep.
    const double farthest = 1.0001 * m_reach;
    const auto add = [&](const End& ofStock)
    {
        const Vector from = ofStock.place - start;
        if (std::abs(Dot(from, m_axis.way) - own.x) > farthest) // which no turn changes
            return true;
        const Vector place = turnBack(from);
        const double along = Dot(place, m_axis.way);
        const double radius = Length(place - m_axis.way * along);
        // Compares only within the half-plane; the angle around the axis doesn't count here.
        if (Length(Vector{along, radius, 0} - own) > m_reach)
            return true;
        const End end{place + m_axis.place, turnBack(ofStock.normal), ofStock.data};
        ends.push_back(FromStock(end));
        const bool isRounded = IsAtCorner(ends.back());
        const auto sides = turn == 0 && (isRounded || (ends.back().isFlank && ends.back().isOfThread))
                               ? FindSidesOfRounding(end, FindOwnAxis(*end.data), isRounded, kLargestFillet * m_spacing)
                               : std::nullopt;
        if (sides)
        {
            // An end on the rounding is replaced by the root side and followed by the flank side.
            // An end on the flank stays and gets the root side added. Only the added one is marked
            // as inferred.
            if (isRounded)
                ends.back() = FromStock((*sides)[0]);
            ends.push_back(FromStock((*sides)[isRounded ? 1 : 0]));
            ends.back().isInferred = true;
        }
        isWhole = isWhole && GoesAround(ends.back());
        return isWhole || needsRest;
    };
    const geom::TAlignedBox3<float> place{center, center};
    ForEachEnd(m_nails, m_nails.GetStock().GetSurfaces(), place.Grown(static_cast<float>(m_reach)), add);
    return isWhole;
}

/// `place` is relative to `Axis::place`.
TurnedEnd TurnedEnds::Turn(const Vector& place, const Vector& normal, const qdvVertexData* data) const
{
    const double along = Dot(place, m_axis.way);
    const Vector away = place - m_axis.way * along;
    const double radius = Length(away);
    const Vector outwards = away / radius;
    const Vector forwards = Cross(m_axis.way, outwards);
    TurnedEnd end{{{along, radius, 0}, {Dot(normal, m_axis.way), Dot(normal, outwards), Dot(normal, forwards)}, data}};
    end.aside = Dot(place, m_aside);
    end.isOfThread = m_axis.cutter && data && m_axis.swept->GetWays()->FindCutter(data->moveWord) == m_axis.cutter;
    end.isFlank =
        (m_axis.cutter ? end.isOfThread : std::abs(end.normal.z) > kLeastRise) && std::abs(end.normal.x) > kNear;
    double around = end.normal.z; // how much the normal leans around the axis because the thread rises
    // A copy, since the reference from `FindOwnAxis` needn't outlast a later call that adds to
    // `m_known`.
    const Axis own = end.isOfThread ? FindOwnAxis(*data) : Axis();
    const Vector onwards = Cross(own.way, place + m_axis.place - own.place) + own.way * own.rise;
    if (own.rise != 0 && Dot(onwards, forwards) > Length(onwards) / 2) // more exact than what mills leave
    {
        // The normal must be square to the direction in which the mill moves on. At radius 10
        // around the same axis, with rise 0.5 and an axial part of 0.6, this gives -0.6 * 0.5 / 10
        // = -0.03. The condition above keeps the divisor positive.
        around =
            -(end.normal.x * Dot(onwards, m_axis.way) + end.normal.y * Dot(onwards, outwards)) / Dot(onwards, forwards);
        end.askew = end.normal.z - around;
    }
    else
    {
        // Scaled so that a lean of `kOtherAxis` counts as much as `kMilled` does on the thread
        // itself.
        end.askew = end.normal.z * (IsMilled() && !end.isOfThread ? kMilled / kOtherAxis : 1);
        if (IsMilled() && std::abs(around) <= kMilled)
            around = 0;
    }
    // Slides the end along its normal to where its face, taken as flat, crosses the own
    // half-plane. At 0.2 aside and a lean of -0.03, that is -0.006. The own end has no distance
    // aside and stays.
    end.place += end.normal * (end.aside * around);
    return end;
}

const Axis& TurnedEnds::FindOwnAxis(const qdvVertexData& end) const
{
    const auto known = std::ranges::find(m_known, end.moveWord, &std::pair<std::uint32_t, Axis>::first);
    return known != m_known.end()
               ? known->second
               : m_known.emplace_back(end.moveWord, FindAxis(m_nails.GetStock(), *m_axis.swept, end)).second;
}

End TurnedEnds::MoveTo(const End& face, const Vector& way) const
{
    End found{GetOwn().place, {}, face.data};
    for (int i = 0; i < 6; ++i) // the face is round, so each step gets nearer
    {
        found.normal = Normalized(Vector{0, found.place.y, found.place.z}) * face.normal.y;
        found.normal.x = face.normal.x;
        const double depth = Dot(face.place, face.normal) - Dot(found.place, found.normal);
        found.place += way * (depth / Dot(found.normal, way));
    }
    return ToStock(found);
}

bool TurnedEnds::IsAtCorner(const TurnedEnd& end) const
{
    if (!end.isOfThread || m_axis.cutter->part.profile->HasArcs())
        return false;
    const double across = std::hypot(end.normal.y, end.normal.z);
    const auto isOfFace = [&](const auto& element)
    {
        const auto way = element->GetEndPoint() - element->GetStartPoint();
        // Zero if the normal is square to the element. Absolute values let either side of an
        // element match, and the length of `way` makes the limit independent of the element's
        // size.
        return std::abs(std::abs(way.x) * across - std::abs(way.y * end.normal.x)) < kNear * Length(way);
    };
    return std::ranges::none_of(m_axis.cutter->part.profile->GetElements(), isOfFace);
}

bool TurnedEnds::GoesAround(const TurnedEnd& end)
{
    constexpr double kSteepest = 4; // rise of threads with narrow flanks, in nail distances; ramps rise more
    if (IsMilled() || IsTurned(end) || end.normal.x == 0)
        return IsTurned(end);
    const auto& [along, outwards, around] = end.normal;
    // A thread's normal is square to its helix, so around * y + rise * along = 0. With y = 10,
    // around = -0.03 and along = 0.6, the rise is 0.5; the opposite flank, with along = -0.6, must
    // then lean by 0.03, give or take `m_roughest`.
    const double rise = m_rise == 0 ? -around / along * end.place.y : m_rise;
    if (!(std::abs(rise) < kSteepest * m_spacing && std::abs(around + rise * along / end.place.y) <= m_roughest))
        return false;
    m_rise = rise;
    return true;
}
} // namespace Verifier::Dual::Outline
