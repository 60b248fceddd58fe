#include "qdVerifierCore/src/simulation/ToolElementPasses.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/intersection/LinearSegment.h"
#include "qdVerifierCore/src/intersection/RevolvedMilling.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTraceCloner.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTraceShrinking.h"
#include "qdVerifierCore/src/workpiece/ShowAdditiveBox.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"
#include "tools/qdGenericTool.h"

namespace Verifier::qdvMoveSimulation
{
namespace
{
using Results = qdvToolMoveSimulationResults;
using VerifierUtil::qdvMaterialMode;

/// The part of a movement between two times; 0 is its start, 1 its end.
qdvMoveIntersection::LinearizedToolTrace GetStretch(
    const qdvMoveIntersection::LinearizedToolTrace& way, float start, float end)
{
    qdvMoveIntersection::LinearizedToolTrace stretch{{}, way.deviation, way.interval};
    stretch.interval.Restrict(start, end);
    const std::size_t count = way.segments.size();
    const float from = start * static_cast<float>(count);
    const float to = end * static_cast<float>(count);
    std::size_t i = std::min(static_cast<std::size_t>(from), count - 1);
    do
    {
        const auto getFrame = [&](float time)
        { return way.segments[i].GetPositionAt(std::clamp(time - static_cast<float>(i), 0.f, 1.f)); };
        stretch.segments.emplace_back(getFrame(from), getFrame(to));
    } while (++i < count && static_cast<float>(i) < to);
    return stretch;
}

/// The space in which a slice can have nails.
geom::TAlignedBox3<float> GetSpaceOfSlice(qdvWorkpiece& stock, const qdvFieldInterleaving& slice)
{
    geom::TAlignedBox3<float> space;
    for (const qdvBoard* const board : stock.GetBoards())
    {
        if (!slice.HasBoard(board->GetDirection()))
            continue;
        geom::TAlignedBox3<float> ofBoard = stock.GetStockBox();
        const qdvBoard::Scaling& rows = board->GetSecondAxis();
        const std::uint32_t across = (board->GetDirection() + 2) % 3; // from row to row
        if (slice.GetFirstRow() > 0)
            ofBoard.min[across] = rows.GetLine(slice.GetFirstRow());
        if (slice.GetEndRow() < rows.count)
            ofBoard.max[across] = rows.GetLine(slice.GetEndRow());
        space.Extend(ofBoard);
    }
    return space.Grown(stock.GetPrecision()); // the outermost nails may stand outside
}
} // namespace

ToolElementPasses::ToolElementPasses(const MoveContext& context, const qdvToolElement& element, Results& results)
    : m_context(context),
      m_batch(context.parameters.batch),
      m_element(element),
      m_behavior(GetToolElementBehavior(context.behavior, element.GetType())),
      m_isRapid(context.move.GetParameters().isRapid),
      m_cuts(m_behavior.GetMode(m_isRapid) == qdvMaterialMode::Cut),
      m_adds(m_behavior.GetMode(m_isRapid) == qdvMaterialMode::Add),
      m_key{element.GetId(), !m_behavior.RemovesMaterial && !m_behavior.AddMaterial},
      m_start(context.trace.GetStartPosition()),
      m_end(context.segments.segments.back().GetEndPosition()),
      m_results(results)
{
    const auto& frames = context.structures.lastElementFrames;
    if (const auto last = frames.find(m_key); last != frames.end())
        m_start = last->second;
}

void ToolElementPasses::Announce() const
{
    constexpr const char* kParts[] = {"Cutting", "Shaft", "Arbor", "Holder"};
    if (qdDebugSettings::GetDebugMoveIntersection())
        LogLine() << "Simulate tool element " << kParts[ToIndex(m_element.GetType())]
                  << " (uniqueId=" << m_element.GetId().toolIndex << "-" << m_element.GetId().elementIndex
                  << ") from tool with uniqueId=" << m_context.tool.GetIndex();
    for (qdvAbstractNailCallback* callback : m_batch.callbacks->GetAllCallbacks())
        callback->BeginToolElement(
            m_element.GetId().elementIndex, static_cast<std::int32_t>(m_element.GetType()), m_behavior);
}

void ToolElementPasses::Check()
{
    Announce();
    if (m_batch.skipsCollisionChecks)
        return;
    if (m_behavior.IsSafetyDistanceChecked)
        CheckSafetyDistance();
    m_isCollisionChecked = m_behavior.MustNotTouch(m_isRapid);
    if (m_isCollisionChecked)
        CheckCollisions();
}

void ToolElementPasses::Change()
{
    if (m_cuts || m_adds)
    {
        Announce();
        const bool isCutDone = m_cuts && m_isCollisionChecked && CutChecked();
        if (!isCutDone)
            Cut();
    }
    m_context.structures.lastElementFrames[m_key] = m_end;
    if (m_cuts && !m_isRapid)
        m_context.structures.rapidMoveSplitter.RecordCutEnd(m_element.GetId(), m_context.trace);
    if (m_adds) // rapid moves that start at the end of the last cut may now hit the new material
        m_context.structures.rapidMoveSplitter = {};
    FollowAddedMaterial();
}

/// Remembers the material that the element has added. The next rapid move may start in it, but not come back to it.
void ToolElementPasses::FollowAddedMaterial()
{
    auto& added = m_context.structures.addedMaterial;
    if (m_adds)
        added[m_element.GetId()] = {m_context.segments};
    else if (const auto last = added.find(m_element.GetId());
             last != added.end() &&
             !(m_isRapid && last->second.Holds(m_end, m_batch.toolData->GetToolElementData(m_element.GetId()).box)))
        added.erase(last);
}

/// Whether another element is behind this one on the whole move, so that it can't have cut anything before. This one
/// may be enlarged by an offset.
bool ToolElementPasses::IsFollowedBy(const qdvToolElement& other, float offset) const
{
    const auto& segments = m_context.segments.segments;
    if (m_context.spindle.mode != qdvMoveMode::Milling || segments.size() > 1 ||
        segments.front().GetStartPosition().rotation != segments.front().GetEndPosition().rotation)
        return false;
    const auto way = segments.front().GetStartPosition().rotation.Conjugated().Rotate(segments.front().GetMoveVector());
    const cadcam::qd3dBoundingBox<float>& box = m_batch.toolData->GetToolElementData(m_element.GetId()).box;
    const cadcam::qd3dBoundingBox<float>& behind = m_batch.toolData->GetToolElementData(other.GetId()).box;
    float lead = 0;
    for (int axis = 0; axis < 3; ++axis)
        lead += way[axis] * (way[axis] > 0 ? box.GetMinimum()[axis] - behind.GetMaximum()[axis]
                                           : box.GetMaximum()[axis] - behind.GetMinimum()[axis]);
    const float length = Length(way);
    // Neighbouring parts may overlap by less than nails can show.
    return length > 0 && lead >= (std::max(offset, 0.f) - m_batch.workpiece->GetNailTolerance()) * length;
}

bool ToolElementPasses::CutsBeside(const qdvToolElement& other) const
{
    return &other != &m_element &&
           GetToolElementBehavior(m_context.behavior, other.GetType()).GetMode(m_isRapid) == qdvMaterialMode::Cut;
}

/// What other elements cut before this one arrives. Null if no other element cuts and this one doesn't start in
/// material that it has added.
const SI::EarlierCuts* ToolElementPasses::FindEarlierCuts(float offset)
{
    const float precision = m_batch.workpiece->GetPrecision();
    const double contourTolerance = m_batch.settings.contourTolerance * precision;
    const auto& addedMaterial = m_context.structures.addedMaterial;
    if (const auto added = addedMaterial.find(m_element.GetId());
        added != addedMaterial.end() && m_isRapid && !m_behavior.RemovesMaterial &&
        added->second.Holds(
            m_context.trace.GetStartPosition(), m_batch.toolData->GetToolElementData(m_element.GetId()).box))
        return &m_earlierCuts.emplace(added->second.LeaveOut(
            m_element, offset, m_context.segments, *m_batch.toolData, precision, contourTolerance));

    const DelayedCuts& delayedCuts = m_context.structures.delayedCuts;
    SI::EarlierCuts::Cutters cutters;
    for (const qdvToolElement* element : m_context.elements)
        if (CutsBeside(*element) && !(delayedCuts.IsEmpty() && IsFollowedBy(*element, offset)))
            cutters.elements.push_back(element);
    if (cutters.elements.empty())
        return nullptr;
    Segments way = delayedCuts.GetWholeWay(m_context.tool, m_context.segments);
    const std::size_t countBefore = way.segments.size() - m_context.segments.segments.size();
    return &m_earlierCuts.emplace(m_element, offset, std::move(cutters), std::move(way), countBefore, *m_batch.toolData,
        precision, contourTolerance);
}

ToolElementPasses::PassParameters ToolElementPasses::MakePass(qdvNailCallbackKind kind) const
{
    const qdvTimeTrackedParameters& tracked = m_context.parameters.tracked;
    const qdvToolElementType part = m_element.GetType();

    PassParameters pass{
        .settings = m_batch.settings,
        .workpiece = m_batch.workpiece,
        .toolElement = &m_element,
        .toolData = m_batch.toolData,
        .spindle = m_context.spindle,
        .cuttingTolerance = tracked.cuttingTolerance,
        .stampingAngle = m_context.stampingAngle,
        .snapDistance = m_batch.epsilon,
        .wirePlane = tracked.wirePlane,
        .interleaving = m_context.slice,
        .behavior = m_context.behavior,
        .previousFrame = m_start,
        .callbacks = &m_batch.callbacks->GetCallbacks(kind, part),
    };
    pass.moveInfo.move = m_context.move.GetParameters().moveNumber;
    if (tracked.noCutHistory)
        pass.moveInfo.tool = m_context.tool.GetIndex();
    if (m_context.move.GetParameters().IsVolumeTrackingEnabled())
        pass.moveInfo.removed = m_batch.removedVolumes;
    pass.moveInfo.part = static_cast<std::uint32_t>(part);
    pass.moveInfo.isMarked = m_cuts && m_behavior.IsCollisionChecked;
    pass.moveInfo.keepsMarks = m_batch.keepsCollisionMarks;
    pass.needsExactEnd =
        m_cuts && (m_behavior.IsCollisionChecked || tracked.collisionTolerances.m_rapidAcceleration == 0);
    const int forced = part == qdvToolElementType::Flute ? m_batch.settings.forceSimulateHoles : -1;
    pass.simulatesHoles = forced < 0 ? m_behavior.SimulateHoles : forced > 0;
    return pass;
}

ToolElementPasses::Result ToolElementPasses::Intersect(float start, float end, const PassParameters& pass)
{
    std::unique_ptr<qdvToolTrace> part;
    Segments segmentsOfPart;
    if (start > 0 || end < 1)
    {
        part = qdvToolTraceCloner::CloneUnsafe(m_context.trace);
        qdvToolTraceShrinking::Shrink(*part, start, end);
        segmentsOfPart = GetStretch(m_context.segments, start, end);
    }
    if (pass.offset < 0 && m_lead != Frame::Vector{})
    {
        if (!part)
            segmentsOfPart = m_context.segments;
        qdvGeneralLinearToolTrace& way = segmentsOfPart.segments.front();
        Frame from = way.GetStartPosition();
        Frame to = way.GetEndPosition();
        if (pass.cutting)
            from.position -= m_lead;
        if (pass.cutting || Dot(m_lead, to.GetAxis()) < 0)
            to.position += m_lead;
        way = {from, to};
        part = std::make_unique<qdvGeneralLinearToolTrace>(way);
    }
    const qdvToolTrace& trace = part ? *part : m_context.trace;
    return m_batch.onlyTravels
               ? Result()
               : qdvMoveIntersection::IntersectMove(trace, part ? segmentsOfPart : m_context.segments, pass);
}

void ToolElementPasses::CheckSafetyDistance()
{
    if (qdDebugSettings::GetDebugMoveIntersection())
        LogLine() << "Simulate safety";
    PassParameters pass = MakePass(qdvNailCallbackKind::Check);
    pass.offset = m_context.parameters.tracked.safetyDistances.GetForToolElement(m_element.GetType());
    Look(pass, Results::TooClose);
}

void ToolElementPasses::CheckCollisions()
{
    const qdvTimeTrackedParameters& tracked = m_context.parameters.tracked;
    if (m_isRapid)
    {
        const bool isWire = m_batch.toolData->GetWireDiameter(m_element.GetToolIndex()) > 0;
        const float reach = isWire ? m_batch.workpiece->GetMaxExtent()
                                   : m_batch.toolData->GetToolElementData(m_element.GetId()).boundingRadius;
        const qdvMoveSpindle& spindle = m_context.spindle;
        m_endOfCut = m_context.structures.rapidMoveSplitter.Split(m_element.GetId(), m_behavior, m_start,
            m_context.trace, reach, tracked.collisionTolerances.m_rapidAcceleration, m_batch.epsilon,
            spindle.mode == qdvMoveMode::Turning ? std::optional(spindle.stockAxis) : std::nullopt);
    }
    if (m_endOfCut > 0 && m_cuts) // cut as in a normal move
    {
        PassParameters pass = MakePass(qdvNailCallbackKind::Cut);
        pass.cutting = true;
        pass.closedCaps = true;
        AddCutResult(Intersect(0, m_endOfCut, pass));
    }
    if (m_endOfCut == 1)
        return;
    if (qdDebugSettings::GetDebugMoveIntersection())
        LogLine() << "Simulate collision";
    PassParameters pass = MakePass(qdvNailCallbackKind::Check);
    if (m_cuts) // callbacks are told when the part cuts, not here
        pass.callbacks = &qdvMoveIntersection::kNoCallbacks;
    pass.offset = GetOffset();
    m_lead = FindLead();
    m_forgives = m_cuts && m_batch.workpiece->GetNailTolerance() <= -pass.offset;
    if (m_isRapid) // first look whether there is any material at all: mostly there is none
        m_isFree = !MeetsAnything(pass) || MeetsOnlyFilms(pass) || MayMeetForgottenFilms(pass);
    if (!m_isFree || !pass.callbacks->empty())
        Look(pass, Results::Collided);
}

bool ToolElementPasses::MeetsAnything(PassParameters pass)
{
    if (!m_cuts && IsFarAway(pass.offset))
        return false;
    pass.callbacks = &qdvMoveIntersection::kNoCallbacks;
    pass.closedCaps = pass.stopAtFirstHit = true;
    pass.seesAll = m_cuts;
    return Intersect(m_endOfCut, 1, pass).flags & Result::Touched;
}

/// Whether all that the element meets was left by arcs. If so, the pass ignores it from now on.
bool ToolElementPasses::MeetsOnlyFilms(PassParameters& pass)
{
    PassParameters deep = pass;
    deep.offset = std::min(pass.offset, -FilmsOfArcs::GetThickest(*m_batch.workpiece));
    const Frame::Vector lead = std::exchange(m_lead, {});
    const bool isDeep = MeetsAnything(deep);
    m_lead = lead;
    if (isDeep)
        return false;
    m_filmsOfArcs.emplace(m_context.parameters.list, m_context.move.GetParameters().moveNumber, *m_batch.workpiece);
    PassParameters shallow = pass;
    shallow.films = &*m_filmsOfArcs;
    if (MeetsAnything(shallow))
        return false;
    pass.films = shallow.films;
    return true;
}

/// Without the history of cuts, arcs of earlier calls are forgotten. A plunge may then go as deep into any face as the
/// films that they leave, but no deeper than into walls.
bool ToolElementPasses::MayMeetForgottenFilms(const PassParameters& pass)
{
    if (!m_context.parameters.tracked.noCutHistory || m_lead == Frame::Vector{})
        return false;
    const Frame::Vector lead = std::exchange(m_lead, FindLead(FilmsOfArcs::GetThickest(*m_batch.workpiece)));
    if (!MeetsAnything(pass))
        return true;
    m_lead = lead;
    return false;
}

/// By how much the element shrinks before it is checked: zero or negative.
float ToolElementPasses::GetOffset() const
{
    return -std::max(GetTolerance(m_context.parameters.tracked.collisionTolerances), GetErrorOfTurns());
}

float ToolElementPasses::GetTolerance(const qdvCollisionHandling::Tolerances& tolerances) const
{
    return -qdvCollisionHandling::ComputeToolElementOffsetForCollision(
        m_element.GetType(), m_context.tool.GetToolDefinition(), m_isRapid, m_context.segments, tolerances);
}

/// On rapid moves along its axis an element may touch the walls of a hole as on feed moves, but a plunge may not run
/// into a face. So the element, which is smaller by the tolerance for walls, goes farther, until its tip is as deep as
/// with the tolerance for faces. What it has hit is removed as far at both ends of the move, or the next plunge would
/// hit the rest. Films of this thickness may also be in front of it.
ToolElementPasses::Frame::Vector ToolElementPasses::FindLead(float film) const
{
    const auto way = m_context.segments.segments.front().GetMoveVector();
    if (!m_isRapid || way == Frame::Vector{})
        return {};
    qdvCollisionHandling::Tolerances ofFaces = m_context.parameters.tracked.collisionTolerances;
    const float ofWalls = GetTolerance(ofFaces);
    ofFaces.m_parts = {};
    ofFaces.m_rapid = std::max(ofFaces.m_rapid, std::min(film, ofWalls));
    const auto getRise = [&](float tolerance)
    {
        const qdvToolElementId& id = m_element.GetId();
        return Dot(way, m_start.GetAxis()) < 0 && m_batch.toolData->HasToolElementProfileData(id)
                   ? m_batch.toolData->GetToolElementProfileData(id).GetRiseOfTip(tolerance)
                   : tolerance;
    };
    return Normalized(way) * (getRise(ofWalls) - getRise(GetTolerance(ofFaces)));
}

/// The error of the sweep when the tool turns. A tool that returns to where it came from must not collide with what
/// this error has left.
float ToolElementPasses::GetErrorOfTurns() const
{
    const auto& data = m_batch.toolData->GetToolElementData(m_element.GetId());
    if (!m_cuts || !data.box.IsInitialized()) // wires have none
        return 0;
    constexpr float kLargest = 0.1f; // as a share of the distance between nails, or of the tool if it is thinner
    const auto size = data.box.GetSize();
    const float finest = std::min({m_batch.workpiece->GetMinNailDistance(), size.x, size.y, size.z});
    float turned = 0;
    for (const qdvGeneralLinearToolTrace& segment : m_context.segments.segments)
        turned +=
            data.boundingRadius * Length(segment.GetEndPosition().GetAxis() - segment.GetStartPosition().GetAxis());
    return std::min(kLargest * finest, turned);
}

/// Whether the element surely passes beside all nails of the slice: mostly so for holders, and wherever other threads
/// have the nails.
bool ToolElementPasses::IsFarAway(float offset) const
{
    const qdvToolElementId& id = m_element.GetId();
    if (m_context.spindle.mode != qdvMoveMode::Milling || !m_batch.toolData->HasToolElementProfileData(id))
        return false;
    geom::TAlignedBox3<float> swept;
    for (const qdvGeneralLinearToolTrace& piece : m_context.segments.segments)
        swept.Extend(qdvMoveIntersection::GetSweptBox(qdvRevolvedLinearToolTrace(piece),
            m_batch.toolData->GetToolElementProfileData(id), offset, m_context.segments.deviation));
    return !swept.Overlaps(GetSpaceOfSlice(*m_batch.workpiece, m_context.slice));
}

/// Adds the flag to the results if the element meets material. If no callback wants single nails, this is skipped when
/// an earlier stretch of the move has set the flag already.
void ToolElementPasses::Look(PassParameters& pass, qdvToolMove::Effect flag)
{
    pass.collisionCheck = true;
    pass.stopAtFirstHit = !qdvMoveIntersection::AnyCallbackNeedsNails(*pass.callbacks);
    if (pass.stopAtFirstHit && m_results.partFlags[ToIndex(m_element.GetType())] & flag)
        return;
    if (pass.callbacks->empty() && IsFarAway(pass.offset))
        return;
    pass.earlierCuts = FindEarlierCuts(pass.offset);
    Result result = Intersect(m_endOfCut, 1, pass);
    while (m_batch.settings.safeCollisionChecking && result.flags & Result::Touched && HealStock(result))
        result = Intersect(m_endOfCut, 1, pass);
    m_results.AddFlags(m_element.GetType(), result.GetManner() | (result.flags & Result::Touched ? flag : 0u));
}

/// Removes the material that counts as a collision. Returns whether nothing else is to be cut.
bool ToolElementPasses::CutChecked()
{
    if (m_endOfCut == 1)
        return true;

    PassParameters pass = MakePass(qdvNailCallbackKind::CheckedCut);
    pass.cutting = true;
    pass.collisionCheck = true;
    pass.offset = GetOffset();
    pass.meetsNothing = m_isFree;
    AddCutResult(Intersect(m_endOfCut, 1, pass));

    // Now the rest, which the tolerance forgives. If it stayed, the next move would hit it again, or remove it and
    // count as the one that made the surface. But a rapid move must not cut material that it only touches. And if the
    // history of cuts isn't kept, nails don't tell whether this move has cut them, maybe in an earlier stretch.
    m_touches = m_isRapid && !m_forgives;
    m_hasHit = !m_context.parameters.tracked.noCutHistory &&
               m_results.partFlags[ToIndex(m_element.GetType())] & Results::Removed;
    return !m_batch.settings.cutWithFullCollisionElement;
}

/// Repairs nails around a collision. Returns whether any were wrong, so that the collision must be checked again.
bool ToolElementPasses::HealStock(const Result& hit)
{
    geom::TAlignedBox3<float> box = hit.changedBox;
    box.Extend(hit.turnedSpace.box);
    box = box.Grown(m_batch.workpiece->GetPrecision()); // up to the next nails
    // Otherwise boards would differ where one has cut the end of a movement and another hasn't.
    m_batch.workpiece->FlushChanges();
    if (m_batch.workpiece->Heal(box) == 0)
        return false;
    m_results.changedBox.Extend(box);
    return true;
}

void ToolElementPasses::Cut()
{
    PassParameters pass = MakePass(qdvNailCallbackKind::Cut);
    pass.cutting = m_cuts;
    pass.additive = m_adds;
    pass.closedCaps = !HasOpenCaps();

    DelayedCuts& delayedCuts = m_context.structures.delayedCuts;
    const bool waits = m_forgives && m_batch.settings.delayCollisionCuts;
    if (waits)
    {
        delayedCuts.AddCut(m_context.move, m_context.trace, m_context.segments, pass);
        m_results.AddFlags(m_element.GetType(), Results::Delayed);
        pass.closedCaps = true; // removes what was reported at once, or the next move would hit the rest of it
    }
    else if (m_adds) // otherwise a cut that was left for later would remove the new material
        delayedCuts.PerformAll(m_results, m_context.slice);
    pass.moveInfo.completes = m_touches || waits;
    pass.meetsNothing = pass.moveInfo.completes && !m_hasHit;
    const Result result = Intersect(0, 1, pass);
    AddCutResult(result);
    if (m_adds && m_context.slice.GetDivisionNumber() == 0)
    {
        ShowAdditiveBox("additive move bbs", result.changedBox, L"Tool sweep volume");
        geom::TAlignedBox3<float> added = m_batch.workpiece->GetWorkspace();
        added.Intersect(result.changedBox);
        ShowAdditiveBox("additive move bbs", added, L"Added tool swept volume");
    }
}

void ToolElementPasses::AddCutResult(const Result& result)
{
    std::uint32_t flags = result.GetManner();
    if (result.flags & Result::Touched)
        flags |= Results::Touched | (m_adds ? Results::Added : Results::Removed);
    m_results.AddFlags(m_element.GetType(), flags);
    m_results.changedBox.Extend(result.changedBox);
    m_results.turnedSpace.Extend(result.turnedSpace);
}

/// Whether the end of the move may be cut together with the next move, which is faster. Not if callbacks want to hear
/// of all that the move cuts, nor if several elements leave their ends while volumes are measured, which would count
/// twice. Without a history of cuts, the move's data would be gone by then.
bool ToolElementPasses::HasOpenCaps() const
{
    return !m_isRapid && m_batch.settings.openCaps && !m_context.parameters.tracked.forceCorrectMaterialRemoval &&
           !(m_context.move.GetParameters().IsVolumeTrackingEnabled() &&
               (m_context.parameters.tracked.noCutHistory ||
                   std::ranges::any_of(
                       m_context.elements, [this](const qdvToolElement* element) { return CutsBeside(*element); }))) &&
           !qdvMoveIntersection::AnyCallbackNeedsNails(m_batch.callbacks->GetAllCallbacks());
}
} // namespace Verifier::qdvMoveSimulation
