#include "qdVerifierCore/src/triangulation/outline/FilletCorners.h"

#include "qdVerifierCore/src/triangulation/outline/ForEachEnd.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <ranges>

namespace Verifier::Dual::Outline
{
namespace
{
constexpr double kReach = 1.5;       ///< in nail distances: how far from the middle of the cell nails are asked
constexpr double kLargest = 1.8;     ///< the same: a larger fillet is even without corners of its own
constexpr double kLargestEdge = 2.3; ///< the same for rounded edges
constexpr double kSmallest = 0.19;   ///< the same: a smaller one looks like an edge
constexpr double kStray = 0.05;      ///< the same: how far nail ends may be from an arc on which they lie

/// Turns a nail end around the spindle into the half-plane: x counts along the axis, y outwards. Returns nothing if its
/// surface isn't turned.
std::optional<End> Turn(const End& end, int spindle)
{
    constexpr double kMostAround = 0.008; // of the normal; flanks of threads have more
    Vector outwards = end.place;
    outwards[spindle] = 0;
    const double radius = Length(outwards);
    if (!end.data || std::abs(Cross(outwards, end.normal)[spindle]) >= kMostAround * radius)
        return std::nullopt;
    return End{{end.place[spindle], radius, 0}, {end.normal[spindle], Dot(end.normal, outwards) / radius, 0}, end.data};
}

/// What nail ends tell of the outline: each straight face once, and places on arcs.
struct Face : End
{
    bool isStraight = false;

    /// Whether an end lies on this straight face, or next to this place on an arc.
    bool Has(const End& end, double spacing) const { return end.IsOn(*this, kSame, kNear * spacing); }
};

void AddEnd(const End& end, double spacing, std::vector<Face>& outline)
{
    constexpr double kApart = 0.1; // in nail distances: on an arc, two such places look different ways
    const auto face = std::ranges::find_if(outline, [&](const Face& face) { return face.Has(end, spacing); });
    if (face == outline.end())
        outline.push_back({end});
    else
        face->isStraight |= Length(end.place - face->place) > kApart * spacing;
}

/// An arc of the outline, a fillet or a rounded edge.
struct Arc
{
    Vector center;
    double radius; ///< negative for a rounded edge
    End inside{};  ///< a nail end on it that is far from its borders

    /// Whether the end lies on the arc, or on a straight line that goes on from it.
    bool GoesOnTo(const End& end, double spacing) const
    {
        const Vector way = end.place - center;
        return std::abs(Dot(way, end.normal) + radius) < kStray * spacing &&
               std::abs(GetTurn(way, end.normal)) < kReach * spacing;
    }

    /// Whether the end lies on the arc itself.
    bool Has(const End& end, double spacing) const
    {
        return GoesOnTo(end, spacing) && std::abs(GetTurn(end.place - center, end.normal)) < kStray * spacing;
    }

    /// How far along a direction the line lies that is square to it and touches the arc.
    double GetDepth(const Vector& normal) const { return Dot(center, normal) - radius; }
};

constexpr double kLeastTurn = 0.1; ///< 1 less the cosine; noses of inserts may be polygons

/// Finds the radius of the fillet on which a nail end lies; 0 if there is none. An arc that has turned away from a line
/// by an angle has risen by its radius times (1 - cosine). So all other places on the arc, and the straight faces on
/// both sides of it, tell the same radius. Ends elsewhere tell any.
double FindRadius(const End& end, std::span<const Face> outline, double spacing)
{
    std::vector<double> radii;
    for (const End& other : outline)
        if (const double turn = 1 - Dot(end.normal, other.normal); turn > kLeastTurn && turn < 1 + kNear)
            if (const double radius = Dot(end.place - other.place, other.normal) / turn; radius > 0)
                radii.push_back(radius);
    std::ranges::sort(radii);
    std::span<const double> alike;
    for (auto first = radii.begin(); first != radii.end(); ++first)
        if (const std::span next(first, std::ranges::lower_bound(radii, *first + kStray * spacing));
            next.size() > alike.size())
            alike = next;
    return alike.size() < 2 ? 0 : alike[alike.size() / 2];
}

/// The same for a rounded edge, where an arc falls instead of rising. It comes from many short moves, so the less the
/// surface turns between two ends, the less exactly they tell the radius.
double FindRadiusOfEdge(const End& end, std::span<const Face> outline, double spacing)
{
    constexpr double kOff = 0.02; // nail distances from the arc
    struct Told
    {
        double radius;
        double turn;
    };
    std::vector<Told> all;
    for (const End& other : outline)
        if (const double turn = 1 - Dot(end.normal, other.normal); turn > kLeastTurn && turn < 1 + kNear)
            all.push_back({Dot(other.place - end.place, other.normal) / turn, turn});
    double found = 0;
    std::ptrdiff_t most = 1;
    for (const Told& one : all)
    {
        const auto isAlike = [&](const Told& other)
        { return std::abs(other.radius - one.radius) * other.turn < kOff * spacing; };
        if (const auto count = std::ranges::count_if(all, isAlike); count > most)
        {
            most = count;
            found = one.radius;
        }
    }
    return found;
}

/// Whether nail ends may lie in a fillet (`side` is 1), where none is behind another one, or on a rounded edge (-1),
/// where none is before another one.
bool MayBeOnArc(std::span<const End> ends, int side, double spacing)
{
    const auto isBeyond = [&](const End& end)
    {
        return std::ranges::any_of(ends,
            [&](const End& other) { return side * Dot(end.place - other.place, other.normal) < -kNear * spacing; });
    };
    return std::ranges::none_of(ends, isBeyond);
}

/// Whether the outline goes on from an arc on both sides of the nail end that told it. At a sharp edge, that end lies
/// on one of the sides itself: an arc that touches both can be drawn there, too.
bool IsBetweenSides(const Arc& arc, std::span<const Face> outline, double spacing)
{
    constexpr double kLeastTurn = 0.1; // a sine
    const auto goesOn = [&](int way)
    {
        const auto isThere = [&](const End& end)
        { return way * GetTurn(arc.inside.normal, end.normal) > kLeastTurn && arc.GoesOnTo(end, spacing); };
        return std::ranges::any_of(outline, isThere);
    };
    return goesOn(1) && goesOn(-1);
}

/// The small arcs on which nail ends in one place lie.
struct FoundArcs
{
    std::vector<Arc> arcs;
    bool hasLarge = false; ///< whether there are larger ones, too
};

/// Finds the arcs on which nail ends lie; `outline` are all that may tell their radii. `side`: see `MayBeOnArc`.
FoundArcs FindArcs(std::span<const Face> ends, std::span<const Face> outline, int side, double spacing)
{
    const double largest = (side > 0 ? kLargest : kLargestEdge) * spacing;
    FoundArcs found;
    Vector sum;
    for (const Face& end : ends)
    {
        sum += end.normal;
        const auto isOn = [&](const Face& face) { return face.isStraight && face.Has(end, spacing); };
        const double radius = std::ranges::any_of(outline, isOn) ? 0
                              : side > 0                         ? FindRadius(end, outline, spacing)
                                                                 : FindRadiusOfEdge(end, outline, spacing);
        found.hasLarge |= radius >= largest;
        const Arc arc{end.place + end.normal * (side * radius), side * radius, end};
        if (radius > kSmallest * spacing && radius < largest && (side > 0 || IsBetweenSides(arc, outline, spacing)))
            found.arcs.push_back(arc);
    }
    for (Arc& arc : found.arcs)
        for (const Face& end : ends)
            if (arc.Has(end, spacing) && Dot(end.normal, sum) > Dot(arc.inside.normal, sum))
                arc.inside = end;
    return found;
}

/// Finds the small arcs to which nail ends in a cell belong; none unless all of them do. The nails around the cell may
/// have missed an arc that is much smaller than their distance. Then those farther around the axis tell it.
std::vector<Arc> FindArcs(NailsInSight& nails, int spindle, const Vector& middle, std::span<const End> own, int side)
{
    constexpr int kFarthest = 4;      // steps to either side around the axis
    constexpr double kBluntest = 0.8; // the cosine between the sides of a corner that may have a fillet between nails
    const double spacing = nails.GetStock().GetPrecision();
    Vector outwards = middle;
    outwards[spindle] = 0;
    Vector way;
    way[spindle] = 1;
    std::vector<Face> outline;
    std::vector<Arc> arcs;
    const auto isOfArc = [&](const End& end)
    { return std::ranges::any_of(arcs, [&](const Arc& arc) { return arc.GoesOnTo(end, spacing); }); };
    const auto isOther = [&](const End& end) { return Dot(end.normal, own.front().normal) < kBluntest; };
    const int last = !MayBeOnArc(own, side, spacing) ? -1 : std::ranges::any_of(own, isOther) ? 2 * kFarthest : 0;
    const End& one = own.front();
    const End& other = std::ranges::min(own, {}, [&](const End& end) { return Dot(end.normal, one.normal); });
    const double nearest = kSmallest * spacing * std::tan(std::acos(Dot(one.normal, other.normal)) / 2);
    const auto isAtCorner = [&, corner = Meet(one, other)](const End& end) // where a rounding would have taken it
    {
        return Length(end.place - corner) < nearest &&
               (end.IsOn(one, kSame, kNear * spacing) || end.IsOn(other, kSame, kNear * spacing));
    };
    bool isSharp = false;
    for (int i = 0; i <= last; ++i)
    {
        const int step = i % 2 == 0 ? i / 2 : -(i + 1) / 2;
        const double turn = step * 2 * kReach * spacing / Length(outwards);
        const OfStock place(middle + outwards * (std::cos(turn) - 1) + Cross(way, outwards) * std::sin(turn));
        std::vector<Face> there;
        const auto add = [&](const End& end)
        {
            if (const std::optional<End> turned = Turn(end, spindle))
            {
                AddEnd(*turned, spacing, there);
                isSharp |= side < 0 && isAtCorner(*turned);
            }
            return true;
        };
        const geom::TAlignedBox3<float> box{place, place};
        const std::span boards = nails.GetStock().GetSurfaces();
        ForEachEnd(nails, i == 0 ? boards : boards.subspan(spindle, 1), // the others meet the same places everywhere
            box.Grown(static_cast<float>(kReach * spacing)), add);
        if (i == 0)
            outline = there;
        const FoundArcs found = FindArcs(there, outline, side, spacing);
        arcs.insert(arcs.end(), found.arcs.begin(), found.arcs.end());
        if (std::ranges::all_of(own, isOfArc))
            return arcs;
        if (found.hasLarge || isSharp)
            break;
    }
    return {};
}
} // namespace

std::optional<OutlineCorners> FindFilletCorners(
    NailsInSight& nails, int spindle, std::span<const End> ends, const geom::TAlignedBox3<float>& box)
{
    constexpr double kStep = std::numbers::pi / 10; // between the faces; what turns more may look like an edge
    constexpr double kLeastTurn = 0.012;            // 1 less the cosine, of half a step
    const double spacing = nails.GetStock().GetPrecision();
    std::vector<End> own;
    Vector sum;
    for (const End& end : ends)
    {
        const std::optional<End> turned = Turn(end, spindle);
        if (!turned)
            return std::nullopt;
        own.push_back(*turned);
        sum += turned->normal;
    }
    const Vector middle(box.GetCenter());
    Vector outwards = middle;
    outwards[spindle] = 0;
    const auto isAlike = [&](const End& end) { return Dot(end.normal, own.front().normal) > 1 - kLeastTurn; };
    if (std::ranges::all_of(own, isAlike) || Length(outwards) < spacing) // most turned surfaces hardly turn in a cell
        return std::nullopt;
    std::vector<Arc> arcs = FindArcs(nails, spindle, middle, own, 1);
    if (arcs.empty())
        arcs = FindArcs(nails, spindle, middle, own, -1);
    if (arcs.empty())
        return std::nullopt;

    const double start = std::atan2(sum.y, sum.x);
    std::vector<int> steps; // from the axis to the face of each end
    for (const End& end : own)
        steps.push_back(static_cast<int>(
            std::lround((start + std::atan2(GetTurn(sum, end.normal), Dot(sum, end.normal))) / kStep)));
    const auto isInside = [&](const Arc& arc) { return Dot(arc.inside.normal, sum); };
    const End inside = std::ranges::max(arcs, {}, isInside).inside;
    auto [first, last] = std::ranges::minmax(steps);
    if (first == last) // then the corner beside that face shows where the arc begins
        GetTurn(sum, inside.normal) > 0 ? ++last : --first;
    const auto getFace = [&](int step) // as deep as the deepest cut
    {
        const Vector normal{std::cos(step * kStep), std::sin(step * kStep), 0};
        const Arc& arc = std::ranges::min(arcs, {}, [&](const Arc& arc) { return arc.GetDepth(normal); });
        return End{arc.center - normal * arc.radius, normal, inside.data};
    };
    const auto toStock = [&](const Vector& turned)
    {
        Vector place = outwards * (turned.y / Length(outwards));
        place[spindle] = turned.x;
        return place;
    };
    OutlineCorners corners;
    for (int step = first; step < last; ++step)
    {
        const End face = getFace(step);
        const End next = getFace(step + 1);
        corners.AddCorner(
            {toStock(Meet(face, next)), toStock(face.normal), nullptr}, {{}, toStock(next.normal), next.data}, box);
    }
    for (std::size_t i = 0; i < ends.size(); ++i)
        corners.AddEnd(ends[i].place, steps[i] - first);
    return corners;
}
} // namespace Verifier::Dual::Outline
