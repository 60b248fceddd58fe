/*
 * Searches a move for the time at which its tool first touches material that it must keep away
 * from, going from coarse to fine. The move is divided into about as many pieces as its straight
 * conversion has, and each piece is probed as a straight line; a piece with a hit is divided again
 * until it is short enough. A probe runs the normal move intersection for each tool element in its
 * collision check mode. The stock must be prepared before the first probe, because the probes read
 * the tool memory stored with it.
 */
#include "qdVerifierCore/src/simulation/qdvCollisionTime.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/SolidIntersection/src/EarlierCuts.h"
#include "qdVerifierCore/src/intersection/ShowSweeps.h"
#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

namespace Verifier::qdvCollisionTime
{
namespace
{
/// A stretch of the move.
struct Interval
{
    // Both are times of the move, from 0 to 1. If they are equal, the tool stands still.
    float start;
    float end;
};

// Keeps references to its arguments, so it must not outlive the call that creates it.
class FirstCollisionFinder
{
public:
    FirstCollisionFinder(qdvWorkpiece& workpiece, const qdvTool& tool, const qdvAdditionalToolData& toolData,
        const qdvToolTrace& trace, const SearchParameters& parameters)
        : m_workpiece(workpiece), m_tool(tool), m_toolData(toolData), m_trace(trace), m_parameters(parameters)
    {
    }

    /// Divides the move into `count` pieces, and searches them in their order.
    std::optional<float> Find(float count) const
    {
        // Tests the tool standing at its start position, so that a collision that exists before
        // the move gives exactly 0.
        if (Collides({0, 0}))
            return 0.0f;
        // The precision is a length, but the search works with times. With a precision of 0.01 and
        // a tip path of 50, the step is 0.0002.
        const float length = ToolTraceUtil::ComputeTipTranslationLength(m_trace);
        return FindWithin({0, 1}, count, length > 0 ? m_parameters.precision / length : 0); // 0 if the tool only turns
    }

private:
    /// Whether the tool touches something on the straight line from one end of the interval to the other.
    bool Collides(const Interval& interval) const
    {
        const qdvGeneralLinearToolTrace probe(
            m_trace.GetPositionAt(interval.start), m_trace.GetPositionAt(interval.end));
        // The probe passes as exact, with a deviation of 0. Where it leaves an arc, the finer
        // search corrects the result.
        const qdvMoveIntersection::LinearizedToolTrace segments{{probe}, 0};
        return std::ranges::any_of(
            m_tool.GetElements(), [&](const qdvToolElement& element) { return Collides(element, segments); });
    }

    /// Divides an interval into `count` pieces, and searches the first one with a collision more finely. A piece of an
    /// arc is checked as a straight line, so the finer search may find that there is no collision, and goes on with the
    /// next piece.
    std::optional<float> FindWithin(const Interval& interval, float count, float step, int depth = 0) const
    {
        // Ends the search if the step is 0, where no piece is ever shorter than the step.
        constexpr int kDeepest = 10;
        constexpr float kMostPieces = 5;
        const float whole = interval.end - interval.start;
        for (float i = 0; i < count; ++i)
        {
            // The end of a piece is computed just as the start of the next one, so there are no
            // gaps between them. A count of 4 on the whole move gives 0 to 0.25, 0.25 to 0.5, and
            // so on.
            const Interval piece{interval.start + i / count * whole, interval.start + (i + 1) / count * whole};
            if (!Collides(piece))
                continue;
            const float length = piece.end - piece.start;
            // Returns the start of the piece, so the time is rather too early than too late. A
            // first piece that is already shorter than the step is searched once more as a single
            // piece, and returned from there.
            if (depth == kDeepest || (depth > 0 && length < step))
                return piece.start;
            // Adding 1 makes the new pieces shorter than the step if the limit of 5 allows it. For
            // a step of 0.015, a piece of length 1 is divided into lengths of 0.2, then 0.04, and
            // then into 3 pieces of 0.0133, which end the search.
            const float pieces = step > 0 ? std::min(std::floor(length / step) + 1, kMostPieces) : kMostPieces;
            if (const std::optional<float> time = FindWithin(piece, pieces, step, depth + 1))
                return time;
        }
        return std::nullopt;
    }

    // Without a safety distance, the first touch must be confirmed: either the element still hits
    // when it is made smaller by the thickest film, or it hits at full size with the films taken
    // into account. With a safety distance, one touch of the enlarged element is enough.
    bool Collides(const qdvToolElement& element, const qdvMoveIntersection::LinearizedToolTrace& segments) const
    {
        const float distance = m_parameters.safetyDistances.GetForToolElement(element.GetType());
        if (!Touches(element, distance, segments))
            return false;
        if (distance > 0)
            return true;
        return Touches(element, -FilmsOfArcs::GetThickest(m_workpiece), segments) ||
               Touches(element, 0, segments, &m_filmsOfArcs);
    }

    /// Whether an element meets material when it is enlarged by an offset, or smaller if that is negative.
    bool Touches(const qdvToolElement& element, float offset, const qdvMoveIntersection::LinearizedToolTrace& segments,
        const FilmsOfArcs* films = nullptr) const
    {
        // Elements that are neither forbidden to touch in this kind of move nor checked for safety
        // distances can't collide, and neither can empty ones.
        const qdvAdditionalMoveParameters& move = m_parameters.moveParameters;
        const VerifierUtil::qdvToolBehavior& ofTool = m_toolData.GetToolBehaviors().GetLast(m_tool.GetIndex());
        const auto& behavior = GetToolElementBehavior(ofTool, element.GetType());
        const bool isChecked = behavior.MustNotTouch(move.isRapid) || behavior.IsSafetyDistanceChecked;
        if (!isChecked || m_toolData.IsEmpty(element.GetId()))
            return false;

        qdvMoveIntersection::Parameters pass{.settings = m_settings};
        pass.workpiece = &m_workpiece;
        pass.toolElement = &element;
        pass.toolData = &m_toolData;
        // Uses the trace of the whole move, not the probe, so that all probes of a move get the
        // same spindle.
        pass.spindle =
            FindMoveSpindle(m_trace, move, m_tool, ofTool, m_workpiece, m_parameters.rotaryAxis, m_settings.eccentric);
        pass.behavior = ofTool;
        pass.cuttingTolerance = m_parameters.cuttingTolerance;
        pass.stampingAngle = m_settings.GetStampingAngle(1);
        pass.snapDistance = m_parameters.epsilon;
        pass.moveInfo.move = move.moveNumber;
        pass.collisionCheck = true;
        pass.closedCaps = true;
        pass.offset = offset;
        pass.previousFrame = segments.segments.front().GetStartPosition();
        // Only whether there is a hit matters here, not where or how many.
        pass.stopAtFirstHit = true;
        pass.films = films;

        const qdvToolMemory& tools = FindCommonStructures(m_workpiece)->GetStructures({});
        // Declared outside the condition because the pass keeps a pointer to it, which must be
        // valid until the intersection is done.
        std::optional<SI::EarlierCuts> earlierCuts;
        if (const auto added = tools.addedMaterial.find(element.GetId());
            added != tools.addedMaterial.end() && move.isRapid && tools.spindle == pass.spindle &&
            added->second.Holds(m_trace.GetStartPosition(), m_toolData.GetToolElementData(element.GetId()).box))
        {
            const float precision = m_workpiece.GetPrecision();
            pass.earlierCuts = &earlierCuts.emplace(added->second.LeaveOut(
                element, pass.offset, segments, m_toolData, precision, m_settings.contourTolerance * precision));
        }
        const qdvMoveIntersection::Result result =
            qdvMoveIntersection::IntersectMove(segments.segments.front(), segments, pass);
        return result.flags & qdvMoveIntersection::Result::Touched;
    }

    qdvWorkpiece& m_workpiece;
    const qdvTool& m_tool;
    const qdvAdditionalToolData& m_toolData;
    const qdvToolTrace& m_trace;
    const SearchParameters& m_parameters;
    const CutSettings m_settings;
    // Initialized from the parameters and the workpiece, so it must stay declared below them. It
    // is built once and used by all probes.
    const FilmsOfArcs m_filmsOfArcs{m_parameters.list, m_parameters.list.GetMoveList().GetCount(), m_workpiece};
};
} // namespace

float FindFirstCollisionTime(qdvWorkpiece& workpiece, const qdvTool& tool, const qdvAdditionalToolData& toolData,
    const qdvToolTrace& trace, const SearchParameters& parameters)
{
    // Comes before the stock is prepared, so a rejected move leaves it untouched.
    if (ToolTraceUtil::IsHelixThreadCut(trace))
        misc::ThrowException("Verifier::qdvCollisionTime::CreateInterpolator::Dispatcher::Visit: "
                             "Unsupported toolmove type!");

    PrepareStock(workpiece, 1);
    std::vector<qdvGeneralLinearToolTrace> pieces; // short enough to follow arcs
    ToolTraceUtil::ConvertToGeneralLinearToolTrace(
        trace, pieces, workpiece, toolData.GetToolData(tool.GetIndex()).reach);
    const FirstCollisionFinder finder(workpiece, tool, toolData, trace, parameters);
    // Only the number of pieces is used for the search; the positions come from the trace itself.
    const std::optional<float> time = finder.Find(static_cast<float>(pieces.size()));
    if (qdDebugSettings::GetDebugCollisionTimes())
        qdvMoveIntersection::ShowCollision(
            tool, pieces, time ? std::optional(trace.GetPositionAt(*time)) : std::nullopt);
    return time.value_or(kNever);
}
} // namespace Verifier::qdvCollisionTime
