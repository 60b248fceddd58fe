/*
 * Tells which share of a rapid move still belongs to the stretch after a cut. RecordCutEnd notes
 * where a cut ended; Split starts a chain of rapid moves there and extends it as long as each move
 * begins where the last one ended. The chain sums up the travelled length, which is compared with
 * the acceleration length. Moves that join neither a chain nor a cut end get 0.
 */
#include "qdVerifierCore/src/tooltraces/qdvRapidMoveSplitter.h"

#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvThreadToolTrace.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

#include <algorithm>

namespace Verifier
{
namespace
{
/// Of the way of the tip, or of what turns about it so far away.
float GetLength(const qdvToolTrace& trace, float reach)
{
    // The turn counts as the chord between the unit axes times the reach: 90 degrees on the spot
    // with a reach of 100 give about 141.
    const auto turn = trace.GetEndPosition().GetAxis() - trace.GetStartPosition().GetAxis();
    return std::max(ToolTraceUtil::ComputeTipTranslationLength(trace), Length(turn) * reach);
}
} // namespace

float qdvRapidMoveSplitter::Split(const qdvToolElementId& id, const VerifierUtil::qdvToolElementBehavior& behavior,
    const qdvToolTrace::Frame& last, const qdvToolTrace& trace, float reach, float accelerationLength, float epsilon,
    std::optional<VerifierUtil::StockSpindleAxis> turningAxis)
{
    using Frame = qdvToolTrace::Frame;
    // On a turning stock, points are compared after being turned into one common plane, so the
    // angle about the spindle doesn't matter.
    const auto place = [&](const Frame& frame)
    { return turningAxis ? qdvThreadToolTrace::TurnIntoTurningPlane(frame, *turningAxis) : frame; };
    const Frame start = place(trace.GetStartPosition());
    const auto startsAt = [&](const qdvToolTrace::Vector& point) {
        return Length(place({point, {}}).position - start.position) <= epsilon;
    };

    const ElementKey key{id, !behavior.RemovesMaterial && !behavior.AddMaterial};
    auto chain = m_state.chains.find(key);
    if (chain == m_state.chains.end() || !startsAt(chain->second.endPoint))
    {
        const auto cutEnd = m_state.cutEnds.find(id);
        if (cutEnd == m_state.cutEnds.end() || !startsAt(cutEnd->second))
        {
            // A chain that was broken off must not be taken up again later.
            if (chain != m_state.chains.end())
                m_state.chains.erase(chain);
            return 0;
        }
        // Overwrites a broken chain too, so the distance starts at 0 again.
        chain = m_state.chains.insert_or_assign(key, State::Chain()).first;
    }

    State::Chain& split = chain->second;
    if (startsAt(last.position)) // it may have turned on the spot
        split.distance += GetLength(qdvGeneralLinearToolTrace(place(last), start), reach);
    const float length = GetLength(trace, reach);
    // Taken before this move is added, so it is what earlier moves left over.
    const float stretch = accelerationLength - split.distance;
    split.distance += length;
    split.endPoint = trace.GetEndPosition().position;

    if (stretch <= 0)
        return 0;
    // With 5 to accelerate, 3 travelled and a length of 8, the share is 2 / 8 = 0.25. A remainder
    // within the epsilon isn't split off, and a move of length 0 returns 1 before the division.
    return stretch + epsilon >= length ? 1 : stretch / length;
}

void qdvRapidMoveSplitter::RecordCutEnd(const qdvToolElementId& id, const qdvToolTrace& trace)
{
    m_state.cutEnds[id] = trace.GetEndPosition().position;
    for (const bool noMaterial : {false, true}) // what led to the cut doesn't go on behind it
        m_state.chains.erase({id, noMaterial});
}
} // namespace Verifier
