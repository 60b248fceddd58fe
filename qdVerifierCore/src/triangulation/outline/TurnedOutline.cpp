#include "qdVerifierCore/src/triangulation/outline/TurnedOutline.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Verifier::Dual::Outline
{
TurnedOutline::TurnedOutline(const qdvExtFieldWorkpiece& stock, const End& end, bool runsAlong, const Axis& axis)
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

bool TurnedOutline::IsAround(const Axis& spindle) const
{
    return m_start == spindle.place && m_along == spindle.way && m_roughest == kRound;
}

std::optional<std::array<End, 2>> TurnedOutline::FindSides() const
{
    if (!m_runsAlong && IsWide(m_ends.front()))
        return std::nullopt;
    const Side one = Follow(-1);
    const Side other = one.next ? Follow(1) : one;
    if (!other.next || one.width + other.width >= kMissed * m_spacing)
        return std::nullopt;
    return std::array{*one.next, *other.next};
}

End TurnedOutline::FindShown(const Vector& way) const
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

std::optional<ThreadCorners> TurnedOutline::FindCorners(
    const geom::TAlignedBox3<float>& box, const std::vector<const Crossing*>& ends) const
{
    ThreadCorners found;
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
        const auto getCosine = [&](const std::array<const Face*, 2>& faces)
        { return std::max(Dot(OfStock(faces[0]->normal), end->normal), Dot(OfStock(faces[1]->normal), end->normal)); };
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

bool TurnedOutline::IsFlank(const End& end) const
{
    constexpr double kLeastRise = 0.001;
    return (m_cutter ? IsOfThread(end) : std::abs(Dot(end.normal, m_aside)) > kLeastRise) &&
           std::abs(Dot(end.normal, m_along)) > kNear;
}

bool TurnedOutline::IsOfThread(const End& end) const
{
    return m_cutter && end.data && m_ways->FindCut(end.data->moveWord).cutter == m_cutter;
}

double TurnedOutline::GetRise() const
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

double TurnedOutline::GetAround(const End& end) const
{
    const double around = Dot(end.normal, m_aside);
    const double ofThread = -m_rise * Dot(end.normal, m_along) / Dot(end.place, m_outwards);
    return m_roughest == kRound ? around : IsFlank(end) ? ofThread : 0;
}

bool TurnedOutline::GoesAround(const End& end)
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

bool TurnedOutline::LookAround(bool needsRest, const Vector& farther)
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

double TurnedOutline::GetNear() const
{
    constexpr double kSteps = 0.05; // in nail distances
    return (m_roughest == kMilled ? kSteps : kNear) * m_spacing;
}

bool TurnedOutline::IsWide(const End& own) const
{
    const auto isFarOn = [&](const End& end) { return IsOn(end, own) && Length(end.place - own.place) >= m_spacing; };
    return std::ranges::any_of(m_ends, isFarOn);
}

std::pair<const End*, bool> TurnedOutline::FindNext(const End& end, double way) const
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

double TurnedOutline::GetWidth(const End& end, const End& next) const
{
    const Vector way = next.place - end.place;
    const bool isFillet = m_rise == 0 && std::abs(Dot(way, end.normal + next.normal)) < kNear * m_spacing &&
                          Dot(way, next.normal) < 0 &&
                          Length(way) < kLargestFillet * m_spacing * Length(next.normal - end.normal);
    return isFillet ? 0 : std::min(end.GetReach(next), Length(way));
}

TurnedOutline::Side TurnedOutline::Follow(double way) const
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

bool TurnedOutline::GoBelow(End& end, const End& chamfer, const std::vector<End>& thread) const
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

void TurnedOutline::AddTurn(const Vector& farther, const std::vector<End>& chamfers)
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

void TurnedOutline::FindFaces()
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
            return IsChamfer(other) && side * Dot(gap, m_outwards) > 0 && Dot(gap, end.normal) > kStep * m_spacing &&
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
        const auto isAtEdge = [&](const End& other) // of its face; corners of mills leave ends that look askew there
        {
            return other.data && Length(end.place - other.place) < m_spacing && !IsOn(end, other) &&
                   std::abs(Dot(end.place - other.place, other.normal)) < kNear * m_spacing;
        };
        if (side * Dot(end.normal, m_outwards) > -kNear && (!IsOfThread(end) || std::ranges::none_of(m_ends, isAtEdge)))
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

End TurnedOutline::MoveTo(const End& face, const Vector& way) const
{
    End found{m_ends.front().place, {}, face.data};
    for (int i = 0; i < 6; ++i) // it is round
    {
        found.normal = m_along * Dot(face.normal, m_along) + GetOutwards(found.place) * Dot(face.normal, m_outwards);
        const double depth = Dot(face.place, face.normal) - Dot(found.place, found.normal);
        found.place += way * (depth / Dot(found.normal, way));
    }
    found.place += m_start;
    return found;
}

auto TurnedOutline::FindAround(const Face& face) const -> std::vector<Face>::const_iterator
{
    const auto isAround = [&](const Face& other)
    {
        return !(IsOfThread(face) && IsOfThread(other)) &&
               std::min(face.lowest - other.lowest, other.highest - face.highest) > kNear * m_spacing;
    };
    return IsLevel(face) ? m_faces.end() : std::ranges::find_if(m_faces, isAround);
}

void TurnedOutline::JoinOverNotches()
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

Vector TurnedOutline::Meet(const End& one, const End& other) const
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

bool TurnedOutline::LeaveOutFillet()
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
} // namespace Verifier::Dual::Outline
