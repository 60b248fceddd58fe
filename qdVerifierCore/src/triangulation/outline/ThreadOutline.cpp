#include "qdVerifierCore/src/triangulation/outline/ThreadOutline.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <ranges>

namespace Verifier::Dual::Outline
{
namespace
{
/// Returns how far the thread goes on along the axis per radian, or 0 if there is none. Each flank tells it only
/// roughly, but about the same; other surfaces don't agree.
double FindRise(const TurnedEnds& ends)
{
    constexpr double kAlike = 0.1;
    std::vector<double> rises;
    for (const TurnedEnd& end : ends.Get())
        if (end.isFlank)
            rises.push_back(-end.normal.z / end.normal.x * end.place.y);
    if (rises.empty() || ends.IsMilled())
        return rises.empty() ? 0 : ends.GetRise();
    const auto [least, most] = std::ranges::minmax(rises);
    const double sum = std::accumulate(rises.begin(), rises.end(), 0.);
    return most - least < kAlike * std::abs(most + least) ? sum / rises.size() : 0;
}

/// Whether the ends belong to a thread: then flanks look both ways. Single flanks also come from mills that climb in
/// bores or on arcs, and from surfaces that aren't round.
bool HasGroove(const TurnedEnds& ends)
{
    const auto looks = [&](double way)
    {
        return std::ranges::any_of(
            ends.Get(), [=](const TurnedEnd& end) { return end.isFlank && way * end.normal.x > 0; });
    };
    return !ends.IsRough() && looks(1) && looks(-1);
}

/// Whether the end in question is on a small rounding between root and flank.
bool IsRounded(const TurnedEnds& ends)
{
    const auto isBeside = [&](const TurnedEnd& end) { return end.isInferred && end.data == ends.GetOwn().data; };
    return ends.IsAtCorner(ends.GetOwn()) && std::ranges::any_of(ends.Get(), isBeside);
}

/// Returns one end of each chamfer.
std::vector<TurnedEnd> FindChamfers(const TurnedEnds& ends)
{
    std::vector<TurnedEnd> chamfers;
    for (const TurnedEnd& end : ends.Get())
    {
        const auto isSame = [&](const End& other) { return ends.IsOn(end, other); };
        if (end.IsChamfer() && std::ranges::none_of(chamfers, isSame))
            chamfers.push_back(end);
    }
    return chamfers;
}

bool IsRound(const End& end)
{
    return std::abs(end.normal.x) <= kNear; // mills leave them uneven around the axis
}

/// Whether an end lies on a root that no nail has met, but a flank tells.
bool IsInferredRoot(const TurnedEnd& end)
{
    return end.isInferred && IsRound(end);
}

/// Returns the ends that lie on faces. Corners of mills leave others at the edges of a thread, which look askew.
std::vector<TurnedEnd> FindOnFaces(const TurnedEnds& ends, std::span<const TurnedEnd> known)
{
    std::vector<TurnedEnd> found;
    std::ranges::copy_if(known, std::back_inserter(found),
        [&](const TurnedEnd& end)
        { return ends.GetSide() * end.normal.y > -kNear && !ends.IsAtCorner(end) && !IsInferredRoot(end); });
    return found;
}

/// Moves the end of another turn along its face to below a chamfer. Returns whether the face goes on there.
bool GoBelow(TurnedEnd& end, const End& chamfer, const std::vector<TurnedEnd>& thread, double spacing)
{
    const double depth = Dot(end.place - chamfer.place, chamfer.normal);
    if (depth < kNear * spacing)
        return true;
    const Vector way{end.normal.y, -end.normal.x, 0};
    const Vector step = way * (depth / Dot(way, chamfer.normal));
    end.place -= step;
    const auto isBeyond = [&](const End& other) // the corner with another face of the thread
    {
        const Vector gap = end.place - other.place;
        return other.normal.x * gap.x > -kNear * kNear * spacing && Dot(gap, other.normal) < -kNear * spacing;
    };
    return Length(step) < spacing && std::ranges::none_of(thread, isBeyond);
}

/// Whether the thread's tool has left an end, as it has left the flanks of a turn.
bool IsCutByThread(const TurnedEnd& end, const std::vector<TurnedEnd>& turn)
{
    const auto isBeside = [&](const TurnedEnd& other)
    { return other.isFlank && other.data->moveWord == end.data->moveWord; };
    return end.isOfThread || std::ranges::any_of(turn, isBeside);
}

/// Moves the ends of another turn along the axis until its flanks lie on those of this one, as the pitch is known only
/// roughly. Returns whether both turns are alike, which they aren't where the mill comes or leaves.
bool MoveToFlanks(std::vector<TurnedEnd>& turn, const std::vector<TurnedEnd>& known, double spacing)
{
    constexpr double kOther = 1.5; // in nail distances: flanks that look alike are farther apart in one turn
    double gap = 0;
    double gaps = 0;
    double others = 0;
    for (const TurnedEnd& own : known)
        for (const TurnedEnd& end : turn)
            if (own.isFlank && end.IsOn(own, kFlat, kStep * spacing))
                ++gaps, gap += Dot(end.place - own.place, own.normal) / own.normal.x;
            else if (own.isFlank && end.isFlank && end.IsOn(own, kFlat, kOther * spacing))
                ++others;
    for (TurnedEnd& end : turn)
        end.place.x -= gap / std::max(gaps, 1.);
    return others <= gaps;
}

/// Adds the faces of another turn of the thread. There they have their whole width, while here a chamfer may leave less
/// of them than nails meet.
void AddTurn(
    std::vector<TurnedEnd>& known, double around, double rise, const std::vector<TurnedEnd>& chamfers, TurnedEnds& ends)
{
    std::vector<TurnedEnd> turn;
    ends.AddEnds(turn, around, around * rise, true);
    turn = FindOnFaces(ends, turn);
    const double spacing = ends.GetSpacing();
    if (!MoveToFlanks(turn, known, spacing))
        return;
    const auto isCut = [&](const TurnedEnd& end) { return IsCutByThread(end, turn); };
    const auto isCrest = [&](const TurnedEnd& end)
    {
        const auto isAround = [&](const TurnedEnd& other) // as the foot of a neck where the thread has ended
        { return other.IsChamfer() && ends.GetSide() * (other.place.y - end.place.y) > ends.GetNear(); };
        return ends.GetSide() * end.normal.y > kSame && std::ranges::none_of(known, isAround);
    };
    std::vector<TurnedEnd> thread;
    std::ranges::copy_if(turn, std::back_inserter(thread), isCut);
    std::vector<TurnedEnd> shown = thread;
    std::ranges::copy_if(turn, std::back_inserter(shown), isCrest);
    std::ranges::copy_if(FindOnFaces(ends, known), std::back_inserter(thread), &TurnedEnd::isOfThread);
    for (TurnedEnd& end : shown)
        if (std::ranges::all_of(chamfers, [&](const End& chamfer) { return GoBelow(end, chamfer, thread, spacing); }))
            known.push_back(end);
}

/// The faces of a thread and those beside it, in their order along the axis, and the corners between them.
class ThreadOutline
{
public:
    /// The ends must live longer than this object.
    explicit ThreadOutline(TurnedEnds& ends) : m_ends(ends), m_spacing(ends.GetSpacing())
    {
        const double rise = FindRise(ends);
        if (rise == 0)
            return;
        std::vector<TurnedEnd> chamfers = FindChamfers(ends);
        if (chamfers.empty() && ends.IsMilled() && !HasGroove(ends) && !IsRounded(ends))
            return;
        std::erase_if(chamfers, [&](const End& end) { return ends.GetSide() * end.normal.y < 0; }); // of a thin wall
        std::vector<TurnedEnd> known = ends.Get();
        if (!chamfers.empty() && ends.HasTurns())
            for (const double way : {1, -1})
                AddTurn(known, way * 2 * std::numbers::pi, rise, chamfers, ends);
        std::vector<TurnedEnd> shown = FindOnFaces(ends, std::span(ends.Get()).subspan(1)); // the first comes again
        shown.insert(shown.end(), known.begin() + ends.Get().size(), known.end());
        AddFaces(std::move(shown), rise);
        LeaveOutTaken();
        AddMissedRound(rise, !chamfers.empty());
        FindShownFaces();
    }

    /// Whether there is no thread that must be shown in another way than nails meet it.
    bool IsEmpty() const { return m_faces.empty(); }

    /// Returns the face that the end in question shows, and where it moves for that in the direction `way`.
    End FindShown(const Vector& way) const
    {
        const TurnedEnd& own = m_ends.GetOwn();
        const Vector turned = m_ends.FromStock(way);
        const auto face = std::ranges::find(m_faces, true, &Face::isOwn);
        if (face == m_faces.end())
            return m_ends.ToStock(own);
        if (const auto around = FindAround(*face); around != m_faces.end())
            return m_ends.MoveTo(*around, turned);
        const auto next = std::ranges::lower_bound(m_shown, &*face);
        const bool isInFillet = *next != &*face;
        if (!isInFillet && !m_ends.IsAtCorner(own))
            return m_ends.ToStock(own);
        // What is rounded is shown as the corner of both sides.
        const auto getRise = [&](const End* side) { return own.GetRise(*side, turned, kNear * m_spacing); };
        const bool isFirst = next == m_shown.begin() || (!isInFillet && own.normal.x < 0);
        const std::ranges::subrange sides(isFirst ? next : next - 1, m_shown.end());
        return m_ends.MoveTo(*std::ranges::max(sides | std::views::take(2), {}, getRise), turned);
    }

    /// Returns the corners in which shown faces meet between the ends, which lie in the box.
    std::optional<OutlineCorners> FindCorners(const geom::TAlignedBox3<float>& box, std::span<const End> ends) const
    {
        std::vector<std::size_t> faces; // on which the ends are
        for (const End& ofStock : ends)
        {
            const TurnedEnd end = m_ends.FromStock(ofStock);
            faces.push_back(FindShownFace(end));
            const Face& face = *m_shown[faces.back()];
            if (m_ends.IsAtCorner(end) && std::abs(Dot(end.place - face.place, face.normal)) > kStep * m_spacing)
                return std::nullopt; // mills that climb steeply leave wide roundings
        }
        const auto [first, last] = std::ranges::minmax(faces);
        const auto isCorner = [&](std::size_t i)
        { return std::abs(GetTurn(m_shown[i]->normal, m_shown[i + 1]->normal)) > kParallel; };
        std::vector<std::size_t> corners;
        std::ranges::copy_if(std::views::iota(first, last), std::back_inserter(corners), isCorner);
        if (corners.empty())
            return std::nullopt;
        OutlineCorners found;
        for (const std::size_t i : corners)
            found.AddCorner(
                m_ends.ToStock({m_corners[i], m_shown[i]->normal, nullptr}), m_ends.ToStock(*m_shown[i + 1]), box);
        for (std::size_t i = 0; i < ends.size(); ++i)
            found.AddEnd(ends[i].place, std::ranges::lower_bound(corners, faces[i]) - corners.begin());
        return found;
    }

private:
    /// A face, with one of its ends.
    struct Face : TurnedEnd
    {
        double first;
        double last;
        double lowest; ///< the range as the thread sees it, which climbs around the axis
        double highest;
        bool isOwn = false; ///< of the end in question
    };

    static bool IsFlank(const Face& face) { return face.isFlank; }

    /// Joins ends to faces. Ends may seem to lie a bit beyond their face, as its corners rise.
    void AddFaces(std::vector<TurnedEnd> ends, double rise)
    {
        const double widestGap = m_ends.IsMilled() ? 0.75 : 1.05; // in nail distances, between the ends on a face
        std::ranges::sort(ends, {}, [](const TurnedEnd& end) { return std::pair(end.isInferred, end.place.x); });
        for (const TurnedEnd& end : ends)
        {
            const double height = end.place.x;
            const double ofThread = height - rise * end.aside / end.place.y * (1 - end.normal.x * end.normal.x);
            const auto isOn = [&](const Face& face)
            {
                return end.isOfThread == face.isOfThread && height - face.last < widestGap * m_spacing &&
                       (m_ends.IsOn(end, face) || m_ends.IsOn(face, end) ||
                           (end.isInferred && end.IsOn(face, kFlat, kStep * m_spacing)));
            };
            auto face = std::find_if(m_faces.rbegin(), m_faces.rend(), isOn);
            if (face == m_faces.rend())
            {
                m_faces.push_back({end, height, height, ofThread, ofThread});
                face = m_faces.rbegin();
            }
            else if (!m_ends.IsOn(end, *face) && !end.isInferred) // the first one was on an edge
                static_cast<TurnedEnd&>(*face) = end;
            face->first = std::min(face->first, height);
            face->last = std::max(face->last, height);
            face->lowest = std::min(face->lowest, ofThread);
            face->highest = std::max(face->highest, ofThread);
            face->isOwn = face->isOwn || (end.data == m_ends.GetOwn().data && !end.isInferred);
        }
        std::ranges::sort(m_faces, {}, [](const Face& face) { return face.first + face.last; });
        for (std::size_t i = 1; i < m_faces.size(); ++i) // farther around, some go on beyond a level one
        {
            const auto& [low, high] = std::tie(m_faces[i - 1], m_faces[i]);
            const Face& level = low.IsLevel() ? low : high;
            const bool isBefore = (level.normal.x > 0) == low.IsLevel();
            if (level.IsLevel() && isBefore && GetAhead(level, high.place, low.place) > 0)
                std::swap(m_faces[i - 1], m_faces[i]);
        }
    }

    /// Drops crests that the mill has cut away here. Where it comes or leaves, nails beside its groove still meet them.
    void LeaveOutTaken()
    {
        for (auto face = m_faces.begin(); face != m_faces.end();)
        {
            const auto low = std::find_if(std::reverse_iterator(face), m_faces.rend(), &IsFlank);
            const auto high = std::find_if(face, m_faces.end(), &IsFlank);
            const bool isTaken = m_ends.IsMilled() && !face->isOfThread && IsRound(*face) && low != m_faces.rend() &&
                                 high != m_faces.end() && low->normal.x > 0 && high->normal.x < 0;
            face = isTaken ? m_faces.erase(face) : face + 1;
        }
    }

    /// How far one place on a face is before another one, as faces follow each other.
    double GetAhead(const End& face, const Vector& place, const Vector& other) const
    {
        return m_ends.GetSide() * GetTurn(face.normal, place - other);
    }

    /// Returns the number of the shown face on which an end lies.
    std::size_t FindShownFace(const TurnedEnd& end) const
    {
        const auto getDistance = [&](std::size_t i)
        {
            const Face& face = *m_shown[i];
            const double before = i > 0 ? GetAhead(face, end.place, m_corners[i - 1]) : 0;
            const double behind = i < m_corners.size() ? GetAhead(face, m_corners[i], end.place) : 0;
            const double depth = std::abs(Dot(end.place - face.place, face.normal));
            return std::max({before, behind, depth}) - m_spacing * Dot(face.normal, end.normal);
        };
        return std::ranges::min(std::views::iota(std::size_t(0), m_shown.size()), {}, getDistance);
    }

    /// Adds crests and roots that nails have missed between two flanks, but meet farther around the axis. A level face
    /// may end them sooner here than there.
    void AddMissedRound(double rise, bool hasChamfers)
    {
        constexpr double kBeyond = 0.1;  // in nail distances: how far ends may seem to lie beyond their face
        constexpr double kFarthest = 26; // the same: how far around others are asked
        // The angle to a place where nails meet other parts of the thread's outline than here.
        const double step = m_spacing * std::min(1 / std::abs(3 * rise), kFarthest / m_ends.GetOwn().place.y);
        const double next = 2 * std::numbers::pi - step;
        const std::array turns{step, -step, next, -next};
        auto turn = turns.begin();
        std::vector<TurnedEnd> around;
        std::ranges::copy_if(m_ends.Get(), std::back_inserter(around), IsInferredRoot);
        for (std::size_t i = 1; i < m_faces.size(); ++i)
        {
            const Face& low = m_faces[i - 1];
            const Face& high = m_faces[i];
            if (IsRound(low) || IsRound(high))
                continue;
            const bool isRoot = hasChamfers ? m_ends.GetSide() * GetTurn(low.normal, high.normal) > 0
                                            : low.normal.x > 0 || high.normal.x < 0;
            const auto isBetween = [&](const TurnedEnd& end)
            {
                const Vector from = Meet(low, end);
                const Vector to = Meet(end, high);
                const auto isLeft = [&](const End& own) // as it is before or behind that one
                {
                    return (!m_ends.IsOn(own, low) || GetAhead(low, own.place, from) > -kBeyond * m_spacing) &&
                           (!m_ends.IsOn(own, high) || GetAhead(high, to, own.place) > -kBeyond * m_spacing);
                };
                const auto isOf = [&](const Face& flank, const Vector& corner)
                { return flank.isFlank && std::abs(end.place.x - corner.x) < kStep * m_spacing; };
                return IsRound(end) && end.isOfThread == isRoot && to.x - from.x > m_ends.GetNear() &&
                       (end.isInferred
                               ? isOf(low, from) || isOf(high, to)
                               : (low.IsLevel() || end.place.x > from.x) && (high.IsLevel() || end.place.x < to.x) &&
                                     std::ranges::all_of(m_ends.Get(), isLeft));
            };
            auto missed = std::ranges::find_if(around, isBetween);
            for (; missed == around.end() && turn != turns.end(); ++turn)
            {
                std::vector<TurnedEnd> there;
                m_ends.AddEnds(there, *turn, *turn * rise, true);
                if (!MoveToFlanks(there, m_ends.Get(), m_spacing))
                    continue;
                for (TurnedEnd& end : there)
                    end.isOfThread = IsCutByThread(end, there);
                around.insert(around.end(), there.begin(), there.end());
                missed = std::ranges::find_if(around, isBetween);
            }
            if (missed != around.end())
            {
                const double middle = Meet(low, high).x;
                const double lowest = std::min(low.lowest, high.lowest);
                const double highest = std::max(low.highest, high.highest);
                m_faces.insert(m_faces.begin() + i++, {*missed, middle, middle, lowest, highest});
            }
        }
    }

    void FindShownFaces()
    {
        for (const Face& face : m_faces)
        {
            if (FindAround(face) != m_faces.end())
                continue;
            if (!m_shown.empty())
                m_corners.push_back(Meet(*m_shown.back(), face));
            m_shown.push_back(&face);
        }
        while (LeaveOutFace())
        {
        }
    }

    /// Leaves out one face that isn't shown, and returns whether there was any. Small fillets are shown as corners, so
    /// the faces beside them go on until they meet. So do those beside a face that ends before it begins; on milled
    /// threads, only crests may be left out like that.
    bool LeaveOutFace()
    {
        for (std::size_t i = 1; i + 1 < m_shown.size(); ++i)
        {
            const Face& low = *m_shown[i - 1];
            const Face& face = *m_shown[i];
            const Face& high = *m_shown[i + 1];
            const bool isFillet = !m_ends.IsMilled() && GetTurn(low.normal, face.normal) > 0 &&
                                  GetTurn(face.normal, high.normal) > 0 && !low.isFlank && !high.isFlank;
            const bool isSliver = m_ends.IsMilled() && face.isFlank && (low.IsLevel() || high.IsLevel());
            const double width = GetAhead(face, m_corners[i - 1], m_corners[i]);
            if ((m_ends.IsMilled() && !isSliver && std::abs(face.normal.y) < kSame) || width >= (isFillet      ? kMissed
                                                                                                    : isSliver ? kNarrow
                                                                                                               : 0) *
                                                                                                    m_spacing)
                continue;
            m_corners[i - 1] = Meet(low, high);
            m_corners.erase(m_corners.begin() + i);
            m_shown.erase(m_shown.begin() + i);
            return true;
        }
        return false;
    }

    /// Returns the face that goes on beyond both sides of another one, which isn't shown then: where a thread comes in
    /// through a chamfer, its notch is narrower than nails show. Level faces are always shown, and so are faces of the
    /// thread among its flanks, and chamfers that don't look like the one around them.
    std::vector<Face>::const_iterator FindAround(const Face& face) const
    {
        const auto isAround = [&](const Face& other)
        {
            const bool isApart = face.IsChamfer() ? !m_ends.IsOn(face, other) : other.isOfThread && face.isOfThread;
            const bool isBelow = Dot(face.place - other.place, other.normal) < m_ends.GetNear();
            return !isApart && (isBelow || !m_ends.IsMilled()) &&
                   std::min(face.lowest - other.lowest, other.highest - face.highest) > m_ends.GetNear();
        };
        return face.IsLevel() ? m_faces.end() : std::ranges::find_if(m_faces, isAround);
    }

    TurnedEnds& m_ends;
    double m_spacing;
    std::vector<Face> m_faces;
    std::vector<const Face*> m_shown; ///< the faces that are shown
    std::vector<Vector> m_corners;    ///< between them
};
} // namespace

std::optional<End> FindBesideThread(TurnedEnds& ends, bool isWhole, const Vector& way)
{
    if (FindRise(ends) != 0 && !IsRounded(ends) && FindChamfers(ends).empty() &&
        ((isWhole && !ends.IsMilled()) || HasGroove(ends)))
        return ends.ToStock(ends.GetOwn());
    if (!isWhole)
        return std::nullopt;
    const ThreadOutline outline(ends);
    return outline.IsEmpty() ? std::nullopt : std::optional(outline.FindShown(way));
}

std::optional<OutlineCorners> FindThreadCorners(NailsInSight& nails, const SweptPlaces& swept, std::span<const End> own,
    const geom::TAlignedBox3<float>& box, bool mayBeTurned)
{
    const std::optional<Axis> axis = FindAxis(nails.GetStock(), swept, own);
    if (!axis || (axis->rise == 0 && !mayBeTurned))
        return std::nullopt;
    Vector normal;
    for (const End& end : own)
        normal += end.normal;
    const Vector place(box.GetCenter());
    const Vector from = place - axis->place;
    const Vector outwards = Normalized(from - axis->way * Dot(from, axis->way));
    if (axis->rise == 0 && !MayHaveThread(nails, swept, place))
        return std::nullopt;
    const End middle{place, outwards * std::copysign(1, Dot(outwards, normal)), nullptr};
    TurnedEnds ends(nails, middle, TurnedEnds::kReach, *axis);
    const auto goesAround = [&](const End& end)
    { return end.normal == Vector() || ends.GoesAround(ends.FromStock(end)); };
    const bool isOfThread = std::ranges::all_of(own, goesAround);
    if (!ends.LookAround(isOfThread) && !(isOfThread && HasGroove(ends) && FindChamfers(ends).empty()))
        return std::nullopt;
    const ThreadOutline outline(ends);
    return outline.IsEmpty() ? std::nullopt : outline.FindCorners(box, own);
}
} // namespace Verifier::Dual::Outline
