/*
 * Measures how a tool's flute touches the stock, from the nail changes of its cuts. SetStock comes
 * first and AddMove queues the moves; BeginMove, BeginToolElement, BeginSegment, NailChanged and
 * EndMove then fill the last entry of m_measured. Ends of nails are brought into the tool's frame
 * at the end of the way and projected onto its surface of revolution, and where nails tell too
 * little, walls are searched in the stock. Report pairs the queued moves with the measurements by
 * their order.
 */
#include "qdVerifierCore/src/engagement/qdvEngagementTracking.h"

#include "foundation/Require.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/intersection/CutSettings.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/nails/qdvNailCallbackCaller.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalMoveParameters.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvInterpolationInterval.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdverifiermath/qdvReal.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace Verifier
{
namespace
{
constexpr float kDegrees = 180 / std::numbers::pi_v<float>;
constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;
constexpr float kFarAway = 1e30f;
constexpr int kMeasuring = 0; ///< the algorithm that tells the host numbers; the others only show what they find

/// Neighbouring nails meet a surface at most that far apart: the diagonal of a cell of the grid.
float GetResolution(float spacing)
{
    return std::numbers::sqrt2_v<float> * spacing;
}

/// The slice or ring that a place belongs to, of which there may be none yet.
qdvAngleSet& GetSlice(std::vector<qdvAngleSet>& slices, float place, float thickness)
{
    // Limits the memory that a far-off place can claim; places beyond share the last slice, and
    // negative ones go to slice 0.
    constexpr float kMostSlices = 1e6f;
    constexpr float kShareOfSlice = 1e-3f; // nails often lie on the border of two slices
    // With a thickness of 1, a height of 3 that rounding made 2.9995 becomes 3.0005 and still
    // lands in slice 3.
    const auto index = static_cast<std::size_t>(std::clamp(place / thickness + kShareOfSlice, 0.0f, kMostSlices));
    // Growing moves the slices, so a reference from an earlier call must not be kept.
    if (slices.size() <= index)
        slices.resize(index + 1);
    return slices[index];
}

qdvEngagementTracking::AngleIntervals TakeAngles(std::vector<qdvAngleSet>& slices)
{
    qdvEngagementTracking::AngleIntervals angles;
    angles.reserve(slices.size());
    // An untouched slice still gets an empty list, because the index tells which height or radius
    // a list belongs to.
    for (const qdvAngleSet& slice : slices)
        for (auto& ranges = angles.emplace_back(); const auto& [from, to] : slice.GetRanges())
            ranges.emplace_back(static_cast<float>(from), static_cast<float>(to));
    slices.clear();
    return angles;
}

void LogAngles(const char* title, const qdvEngagementTracking::AngleIntervals& slices)
{
    LogLine() << title;
    for (const auto& ranges : slices)
    {
        const LogLine line;
        const char* separator = "";
        for (const auto& [from, to] : ranges)
        {
            line << separator << " [" << from * kDegrees << L"\u00b0," << to * kDegrees << L"\u00b0]";
            separator = ",";
        }
    }
}

/// From which share of a straight way to which one it leads through material, as the nearest nails along Z have it,
/// which every stock has; backwards when it doesn't. What lies between two pieces of material counts.
std::pair<float, float> FindMaterialOnWay(
    const qdvWorkpiece& stock, const cadcam::qdTPoint3d<float>& from, const cadcam::qdTPoint3d<float>& to)
{
    const qdvBoard& board = *stock.GetBoards().back();
    const auto& axisX = board.GetFirstAxis();
    const auto& axisY = board.GetSecondAxis();
    const float base = board.GetBase();
    qdvBoard::Room room;
    const cadcam::qdTPoint3d<float> way = to - from;
    // No piece advances by more than one spacing along either axis: 3.5 spacings along X make 4
    // pieces, and a way straight along Z stays a single one. The nail nearest to its middle stands
    // for the whole piece.
    const int count = 1 + static_cast<int>(std::max(
                              std::abs(way.x) / axisX.spacing, std::abs(way.y) / axisY.spacing)); // pieces of one nail
    // Starts backwards, which means nothing found, and lets the first hit set both ends through
    // min and max.
    std::pair<float, float> found{1, 0};
    for (int k = 0; k < count; ++k)
    {
        const float start = static_cast<float>(k) / static_cast<float>(count);
        const float end = static_cast<float>(k + 1) / static_cast<float>(count);
        const cadcam::qdTPoint3d<float> middle = from + way * ((start + end) / 2);
        const std::int32_t i = SI::FindLine(axisX, middle.x);
        const std::int32_t j = SI::FindLine(axisY, middle.y);
        if (!board.Contains(i, j))
            continue;
        const auto add = [&](float low, float high)
        {
            std::pair<float, float> part{start, end};
            if (way.z != 0)
            {
                // Shares at which the way passes the ends of the material, sorted because it may
                // lead down. From height 10 to 0 through material between 2 and 6 they are 0.4 and
                // 0.8.
                const auto [first, last] = std::minmax({(low + base - from.z) / way.z, (high + base - from.z) / way.z});
                part = {std::max(start, first), std::min(end, last)};
            }
            else if (!(from.z > low + base && from.z < high + base))
                return;
            if (part.first < part.second)
                found = {std::min(found.first, part.first), std::max(found.second, part.second)};
        };
        const auto nail = board.ReadNail(board.GetIndex(i, j), room);
        // Points come in pairs, the lower and the upper end of one piece of material; an unpaired
        // last one is ignored.
        for (std::size_t point = 1; point < nail.size(); point += 2)
            add(nail[point - 1].height, nail[point].height);
    }
    return found;
}
} // namespace

qdvEngagementTracking::AngleIntervals qdvEngagementTracking::SurfaceContact::GetAngles() const
{
    // One list for each band between neighbouring points. The maximum keeps the unsigned count
    // from wrapping when a profile has no points. Angles need their profile here, as the band is
    // the index.
    AngleIntervals intervals(profile ? std::max<std::size_t>(profile->GetPoints().size(), 1) - 1 : 0);
    for (const auto& [band, from, to] : angles)
        intervals[band].emplace_back(from, to);
    return intervals;
}

void qdvEngagementTracking::SetStock(const qdvWorkpiece& stock)
{
    m_stock = &stock;
    m_scalings = stock.GetScaling();
    const auto& [x, y, z] = m_scalings;
    // Without level nails only the grid across Z matters, so X stands in for the spacing along Z.
    std::tie(m_finestSpacing, m_spacing) =
        std::minmax({x.spacing, y.spacing, stock.HasLevelNails() ? z.spacing : x.spacing});
    // The surfaces were built for the resolution of the previous stock.
    m_surfaces.clear();
    m_reportCount = 0;
    m_surfaceContacts.clear();
    m_lastSurfaceContact.reset();
    m_slicedContacts = {};
    if (qdDebugSettings::GetDebugEngagement())
        StartSlicing(qdDebugSettings::GetEngagementPrecision(), 0, 0);
    else if (qdDebugSettings::GetDebugEngagementArea())
        StartSlicing(kNoPrecision, 0, 0);
}

void qdvEngagementTracking::EndSimulation()
{
    StopSlicing();
    m_precision = kNoPrecision;
}

void qdvEngagementTracking::StartSlicing(float precision, float minimumLength, float minimumBottomLength)
{
    constexpr float kFinest = 1e-6f;
    // Whatever isn't above kFinest, NaN included, gives way to the finest spacing of the stock,
    // except kNoPrecision, which is kept as a choice of its own.
    const bool isSensible = precision > kFinest || precision == kNoPrecision;
    m_precision = isSensible ? precision : m_finestSpacing;
    m_minimumLength = minimumLength;
    m_minimumBottomLength = minimumBottomLength;
    m_isSlicing = true;
    m_slicedContacts.clear();
}

void qdvEngagementTracking::StopSlicing()
{
    m_isSlicing = false;
    m_slicedContacts = {};
}

void qdvEngagementTracking::CheckBehavior(const VerifierUtil::qdvToolElementBehavior& flute)
{
    misc::Require(!flute.AddMaterial && !flute.IsCollisionChecked && !flute.IsSafetyDistanceChecked,
        "Verifier::qdvEngagement::ValidateEngagementFlag: Cannot enable Engagement Tracking "
        "together withToolElementBehavior AddMaterial, IsCollisionChecked or "
        "IsSafetyDistanceChecked.");
    constexpr int kLastAlgorithm = 2;
    const int algorithm = qdDebugSettings::GetEngagementAlgorithm();
    misc::Require(algorithm >= kMeasuring && algorithm <= kLastAlgorithm,
        "Verifier::qdvEngagement::Facade::GetNailCallback: Unknown engagement algorithm");
}

void qdvEngagementTracking::AddMove(bool isOutsideStock, const qdvAdditionalMoveParameters& parameters)
{
    const bool isTracked = parameters.IsEngagementTrackingEnabled();
    // Moves outside the stock and untracked ones are queued too, since Report counts them all.
    m_moves.push_back({isOutsideStock, isTracked, static_cast<std::int32_t>(parameters.cutToolIndex)});
    m_trackedMoveCount += isTracked;
}

void qdvEngagementTracking::DiscardPendingMoves()
{
    m_moves.clear();
    m_trackedMoveCount = 0;
    m_measured.clear();
    m_surface = nullptr;
}

void qdvEngagementTracking::StartReport()
{
    m_reportCount = 0;
    m_surfaceContacts.clear();
    m_lastSurfaceContact.reset();
    m_slicedContacts.clear();
}

void qdvEngagementTracking::Report(std::uint64_t count)
{
    misc::Require(count <= m_moves.size(), "QD_ASSERT failed (numberOfMoves <= m_moveCounter), "
                                           "Can't remove more moves than have been inserted.)");

    // The index is the number of the move since StartReport, so a move without a measurement keeps
    // an empty entry.
    m_slicedContacts.resize(m_isSlicing ? m_reportCount + count : 0);
    // Measurements are in the order of the queued moves that aren't outside the stock. For inside,
    // outside, inside, the first move takes measurement 0, the second none and the third
    // measurement 1.
    auto next = m_measured.begin();
    for (const std::uint64_t end = m_reportCount + count; m_reportCount < end; ++m_reportCount)
    {
        const PendingMove move = m_moves.front();
        m_moves.pop_front();
        SurfaceContact contact;
        if (!move.isOutsideStock && next != m_measured.end())
        {
            contact = std::move(next->first);
            if (m_isSlicing)
                m_slicedContacts[m_reportCount] = std::move(next->second);
            ++next;
        }
        // Comes after the measurement is used up; otherwise that of an untracked move would go to
        // the next one.
        if (!move.isTracked)
            continue;

        --m_trackedMoveCount;
        // Element 0 is also the one whose angles FinishToolElement keeps, so bands and profile
        // belong together.
        if (const Surface* surface = GetSurface({move.toolIndex, 0}))
            contact.profile = surface->surface.GetProfile();
        m_surfaceContacts.emplace_back(m_reportCount, std::move(contact));
    }
    // Copied before the contacts are emptied below, so the last one stays complete even when the
    // host is told none.
    if (!m_surfaceContacts.empty())
        m_lastSurfaceContact = m_surfaceContacts.back().second;
    if (!m_tellsContacts)
        for (auto& [move, contact] : m_surfaceContacts)
            contact = {.angles = {}, .profile = contact.profile};
    m_measured.clear();
}

void qdvEngagementTracking::LogLastContact() const
{
    if (m_slicedContacts.empty())
        return;
    const SlicedContact& contact = m_slicedContacts.back();
    LogLine() << "volume: " << contact.volume;
    LogAngles("heightAngles:", contact.byHeight);
    LogAngles("radiusAngles:", contact.byRadius);
}

void qdvEngagementTracking::BeginMoves(std::uint64_t)
{
    m_tellsContacts = qdDebugSettings::GetEngagementAlgorithm() == kMeasuring;
    m_contourTolerance = static_cast<float>(CutSettings().contourTolerance) * m_spacing;
    m_measured.clear();
    m_surface = nullptr;
}

void qdvEngagementTracking::BeginMove(
    const qdvToolMove&, const qdvAdditionalMoveParameters& parameters, const qdvToolTrace& trace)
{
    m_straightMove.reset();
    // A straight move is measured as a whole: BeginSegment then puts the tool at the end of the
    // move, whichever segment is being cut.
    if (dynamic_cast<const qdvLinearToolTrace*>(&trace))
        m_straightMove.emplace(trace.GetStartPosition(), trace.GetEndPosition());
    // All later calls write to the back of m_measured, so this has to precede them.
    m_measured.emplace_back();
    m_surface = nullptr;
    m_elementId.toolIndex = static_cast<std::int32_t>(parameters.cutToolIndex);
    m_isRapid = parameters.isRapid;
    m_removedVolume = 0;
    // The limits start crossed over, so a move without contact gives a negative width, which
    // EndMove turns into 0.
    m_rightmost = kFarAway;
    m_leftmost = -kFarAway;
    m_drawing.BeginMove();
}

void qdvEngagementTracking::BeginToolElement(
    std::uint32_t elementId, std::int32_t elementType, const VerifierUtil::qdvToolElementBehavior&)
{
    // Nothing announces the end of an element, so the next one, or EndMove, completes it.
    FinishToolElement();
    // Leaves m_surface null, which makes BeginSegment and NailChanged ignore the other parts of
    // the tool.
    if (static_cast<qdvToolElementType>(elementType) != qdvToolElementType::Flute)
        return;
    m_elementId.elementIndex = static_cast<std::int32_t>(elementId);
    m_surface = GetSurface(m_elementId);
    // The surface is shared by all moves with this profile and may still hold the touches of an
    // earlier one.
    if (m_surface)
        m_surface->surface.Clear();
}

qdvEngagementTracking::Surface* qdvEngagementTracking::GetSurface(const qdvToolElementId& id)
{
    constexpr std::size_t kMost = 64;
    const auto profile = m_simulationList.GetAdditionalToolData().FindToolElementProfile(id);
    if (!profile)
        return nullptr;
    const float tolerance =
        std::max(m_contourTolerance, m_simulationList.GetParameterList().GetCurrentParameters().cuttingTolerance);
    const std::pair key(profile.Get(), tolerance);
    if (const auto known = m_surfaces.find(key); known != m_surfaces.end())
        return &known->second;

    // This ends the pointers that were handed out before. FinishToolElement has set m_surface to
    // null by the time BeginToolElement asks for another surface.
    if (m_surfaces.size() >= kMost)
        m_surfaces.clear();
    Surface surface{profile, qdvToolSurface(*profile, GetResolution(m_spacing), tolerance),
        profile->GetHeightOfLargestRadius() + m_spacing, profile->GetMaxRadiusBelowHeight(m_spacing) - m_spacing};
    return &m_surfaces.emplace(key, std::move(surface)).first->second;
}

void qdvEngagementTracking::BeginSegment(const qdvInterpolationInterval& interval,
    const MATH::Frame<float>& segmentStart, const MATH::Frame<float>& segmentEnd)
{
    if (!m_surface)
        return;
    const qdvGeneralLinearToolTrace way = m_straightMove.value_or(qdvGeneralLinearToolTrace(segmentStart, segmentEnd));
    const Frame start = way.GetStartPosition();
    const Frame end = way.GetEndPosition();
    // On a curved move, only the segment that reaches its end leaves the tool where contact is
    // measured; earlier ones still count for volume and depth.
    m_touchesAtEnd = m_straightMove || interval.GetEnd() == 1;

    constexpr float kAxial = 1e-5f;
    const Vector wayInTool = end.rotation.Conjugated().Rotate(way.GetMoveVector());
    // Nearly along the axis the direction across it would be mere rounding noise, so 0 is taken.
    const float direction =
        std::hypot(wayInTool.x, wayInTool.y) > kAxial * Length(wayInTool) ? std::atan2(wayInTool.y, wayInTool.x) : 0;
    // Turns the frame about the tool's own axis until X points where the tool goes. Angle 0 is
    // then straight ahead, and the start lies at negative x, which GetHeightWhenPassed relies on.
    const Frame turn{{}, MATH::Quaternion<float>::FromAxisAngle(direction * kDegrees, {0, 0, 1})};
    m_fromTool = end * turn;
    m_toTool = m_fromTool.Inverse();
    const auto& rotation = m_toTool.rotation;
    // The stock's axes as the tool sees them, so that NailChanged can place a nail by adding
    // multiples of them.
    m_axes = {rotation.Rotate({1, 0, 0}), rotation.Rotate({0, 1, 0}), rotation.Rotate({0, 0, 1})};
    m_startInTool = m_toTool.Transform(start.position);
    // A rotation vector that leads the axis from the end back to the start; the logarithm of a
    // quaternion holds half the angle, hence the 2. Spin about the axis is left out, as it doesn't
    // change a surface of revolution.
    m_turnBack =
        MATH::Quaternion<float>::FromVectorToVector({0, 0, 1}, m_toTool.rotation.Rotate(start.GetAxis())).Log() * 2;
    // Must be reset before GetMotion is called, which would otherwise return the old value.
    // Without rotation all points move alike, so one result serves for the whole segment.
    m_commonMotion.reset();
    if (start.rotation == end.rotation)
        m_commonMotion = GetMotion({});
}

void qdvEngagementTracking::NailChanged(
    std::uint32_t i, std::uint32_t j, const NailDirection& nails, const qdvNailChange& change, const qdvNailChange&)
{
    using enum qdvNailChangeKind;
    // Relies on IntervalSplit being the last kind that takes material.
    if (!m_surface || change.kind > IntervalSplit) // a check takes nothing
        return;

    const auto [axisI, axisJ, direction] = nails.GetAxisOrder();
    const float heightOffset = nails.GetHeightOffset();
    const float length = std::abs(change.to - change.from);
    // The point of the nail's line at coordinate 0 along its direction, already in the tool's
    // frame.
    const Vector foot = m_toTool.position +
                        m_axes[axisI] * m_scalings[axisI].GetCoordinate(static_cast<std::int32_t>(i)) +
                        m_axes[axisJ] * m_scalings[axisJ].GetCoordinate(static_cast<std::int32_t>(j));
    const Vector from = foot + m_axes[direction] * (heightOffset + change.from);
    const Vector to = foot + m_axes[direction] * (heightOffset + change.to);
    if (m_isSlicing)
    {
        const NailVolumes::Nail measure = m_stock->GetNailVolumes().GetNail(direction, i, j);
        // Summed as double, because short pieces at great heights would lose digits in float.
        const auto getPlace = [&](float height, const qdvVertexData& data)
        { return measure.GetPlace(static_cast<double>(heightOffset) + height, data.normal); };
        // Less than nothing where a cut turns the surface; the next cuts of the nail make up for it.
        const double taken = getPlace(change.to, *change.toData) - getPlace(change.from, *change.fromData);
        // A change may run up or down, and the sign makes both count alike: with an area of 0.01,
        // places 2 to 5 and 5 to 2 each add 0.03.
        m_removedVolume += measure.area * (change.from < change.to ? taken : -taken);
    }
    // The depth is told to the host with the slices; otherwise it only decides about the walls, so
    // it needn't grow once they are ruled out.
    if (float& depth = m_measured.back().second.depth; m_isSlicing || NeedsWalls(depth))
        depth = std::max({depth, GetHeightWhenPassed(from), GetHeightWhenPassed(to)});

    // A change within the rounding error of its heights says nothing about where the tool is.
    if (!m_touchesAtEnd || length <= Math::Epsilon() * std::max(std::abs(change.from), std::abs(change.to)))
        return;
    const auto touch = [&](const Vector& point)
    {
        const auto contact = m_surface->surface.Touch(point, GetMotion(point));
        if (contact)
        {
            AddContact(*contact);
            AddToSlices(*contact, length);
        }
        m_drawing.AddNailPoint(m_fromTool, point, direction, contact);
    };
    // Just the ends that the cut has left in the stock lie on the tool: the start of the change
    // for a lowered nail, the other end for a moved point, and both for a split.
    if (change.kind == NailLowered || change.kind == IntervalSplit)
        touch(from);
    if (change.kind == PointMoves || change.kind == IntervalSplit)
        touch(to);
}

/// Upright nails have no points on upright walls, and of low ones level nails tell little.
bool qdvEngagementTracking::NeedsWalls(float depth) const
{
    constexpr float kFewNails = 4;
    // With a spacing of 0.5, walls are searched down to a depth of 2, and beyond that only when
    // there are no level nails.
    return depth <= kFewNails * m_spacing || !m_stock->HasLevelNails();
}

/// When a move took something, its tool touches the walls that stand beside it at the end.
void qdvEngagementTracking::SearchWalls()
{
    // The nearest nail can be half the diagonal of a cell away, 0.71 spacings, so a place 0.75
    // outside the tool finds one that the tool hasn't cut.
    constexpr float kBeyondNearestNail = 0.75f;
    const auto findMaterial = [&](const qdvToolSurface::Line& line) -> std::pair<float, float>
    {
        constexpr std::pair<float, float> kNone{1, 0};
        // A wall that the tool slides along or leaves behind isn't touched. The middle stands for
        // the line, since the motion can change along it when the tool turns.
        if (!qdvToolSurface::IsMovingOut(line.normal, GetMotion(line.GetPoint((line.start + line.end) / 2.0f))))
            return kNone;
        const Vector start = line.GetPoint(line.start);
        const Vector end = line.GetPoint(line.end);
        const Vector beyond = line.normal * (kBeyondNearestNail * m_spacing);
        const auto found =
            FindMaterialOnWay(*m_stock, m_fromTool.Transform(start + beyond), m_fromTool.Transform(end + beyond));
        const auto [from, to] = found;
        if (!(from < to))
            return kNone;
        AddContact(line.GetContact(from));
        AddContact(line.GetContact(to));
        // Samples about one finest spacing apart, so that no slice along the wall is left out.
        // Shares 0.25 to 0.75 of a line of length 4 give 5 samples at a spacing of 0.5, the first
        // at share 0.3.
        const int count = m_isSlicing ? 1 + static_cast<int>((to - from) * Length(end - start) / m_finestSpacing) : 0;
        // No nail was cut here, so the largest length keeps the minimum lengths from dropping the
        // wall.
        for (int i = 0; i < count; ++i)
            AddToSlices(
                line.GetContact(from + (to - from) * (static_cast<float>(i) + 0.5f) / static_cast<float>(count)),
                std::numeric_limits<float>::max());
        return found;
    };
    // With one motion for all points a line can be judged as a whole; when the tool turns, the
    // last argument falls to the finest spacing.
    m_surface->surface.TouchWalls(
        findMaterial, m_axes[2], m_measured.back().second.depth, m_commonMotion ? kFarAway : m_finestSpacing);
}

/// Above the tip when that was beside the point, on its way from the start to the end.
float qdvEngagementTracking::GetHeightWhenPassed(const Vector& point) const
{
    // The share of the way to go back until the tip is beside the point; points ahead are measured
    // at the end. The test of the start also avoids dividing by 0 on a plunge.
    const float back = point.x < 0 && m_startInTool.x < 0 ? std::min(point.x / m_startInTool.x, 1.0f) : 0;
    const Vector up{0, 0, 1};
    // Without a turn, a start at (-10, 0, 5) and a point at (-4, 0, 3) give a share of 0.4, a tip
    // at height 2 and so a height of 1. The axis is tilted back by the same share, to first order.
    return Dot(point - m_startInTool * back, up + Cross(m_turnBack, up) * back);
}

/// Of a point of the tool at the end, in its frame; none when it stood still.
qdvEngagementTracking::Vector qdvEngagementTracking::GetMotion(const Vector& point) const
{
    if (m_commonMotion)
        return *m_commonMotion;
    constexpr float kStandsStill = 1e-3f;
    // At the start the point was at its present place plus m_startInTool plus the turn, so its way
    // to the end is the negative of both. Ways that are tiny against the grid count as standing
    // still.
    const Vector way = -m_startInTool - Cross(m_turnBack, point);
    return Length(way) > kStandsStill * m_spacing ? Normalized(way) : Vector();
}

void qdvEngagementTracking::AddContact(const qdvToolSurface::Contact& contact)
{
    SurfaceContact& result = m_measured.back().first;
    // Both limits run over all flutes of the move, and EndMove takes their distance as the width:
    // contacts at -2 and 5 give 7.
    m_rightmost = std::min(m_rightmost, contact.left);
    m_leftmost = std::max(m_leftmost, contact.left);
    result.depth = std::max(result.depth, contact.height);
}

void qdvEngagementTracking::AddToSlices(const qdvToolSurface::Contact& contact, float cutLength)
{
    if (!m_isSlicing || cutLength < m_minimumLength)
        return;
    const float thickness = GetThickness();
    // Counted from the left side of the motion over the front: a contact straight ahead comes to
    // 90 degrees, one on the right to 180.
    const float angle = kQuarterTurn - contact.angle;
    // The angle that one cell of the grid covers at this radius, 0.028 for a spacing of 0.1 at
    // radius 5. The lower limit avoids dividing by 0 on the axis, where the width exceeds a full
    // turn and fills the ring.
    const float width = GetResolution(m_spacing) / std::max(contact.radius, m_spacing / 10);
    if (contact.height <= m_surface->bottomHeight)
    {
        // In the innermost ring a short cut would fill much of the turn at once, so it has a limit
        // of its own.
        if (contact.radius < thickness && cutLength < m_minimumBottomLength)
            return;
        // Keeps a contact on the rim in the last ring: radius 5 with a thickness of 1 gives ring 4
        // instead of opening ring 5.
        constexpr float kWithinRim = 0.999f;
        GetSlice(m_rings, contact.radius * kWithinRim, thickness).Add(angle, width);
    }
    // Low contacts further in belong to the bottom and would fill the lowest slices all round.
    // With a corner radius of 4.9 and a spacing of 0.1, one at radius 3 counts at height 0.3 but
    // not at 0.05.
    if (contact.radius >= m_surface->cornerRadius || contact.height >= 2 * m_spacing)
        GetSlice(m_slices, contact.height, thickness).Add(angle, width);
}

void qdvEngagementTracking::FinishToolElement()
{
    if (!m_surface)
        return;
    // Waits for the last nail of the element, when the depth is known, and precedes GetTouched, so
    // that touched walls are part of the area.
    if (const float depth = m_measured.back().second.depth; m_touchesAtEnd && depth > 0 && NeedsWalls(depth))
        SearchWalls();
    SurfaceContact& contact = m_measured.back().first;
    m_angles.clear();
    contact.area += m_surface->surface.GetTouched(m_angles);
    m_drawing.AddSurface(m_fromTool, m_surface->surface.GetProfile(), m_angles);
    // The area adds up over all flutes, but the angles are those of element 0, whose profile
    // Report hands out.
    if (m_elementId.elementIndex == 0)
        contact.angles = m_angles;
    m_surface = nullptr;
}

void qdvEngagementTracking::EndMove()
{
    // Must come before the width is taken, since the search for walls can still widen the limits.
    FinishToolElement();
    auto& [surface, sliced] = m_measured.back();
    surface.width = std::max(m_leftmost - m_rightmost, 0.0f);
    // A rapid move reports no contact, though its volume and slices are kept.
    if (m_isRapid)
        surface = {};
    // Single nails may add negative volumes, so a tiny sum can end below 0.
    sliced.volume = static_cast<float>(std::max(m_removedVolume, 0.0));
    sliced.byHeight = TakeAngles(m_slices);
    sliced.byRadius = TakeAngles(m_rings);
}
} // namespace Verifier
