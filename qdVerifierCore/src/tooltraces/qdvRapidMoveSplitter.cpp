#include "qdVerifierCore/src/tooltraces/qdvRapidMoveSplitter.h"

#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTraceShrinking.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

#include <algorithm>

namespace Verifier
{
namespace
{
const qdvToolTrace& CloneShrunk(qdvToolTraceCloner& cloner, const qdvToolTrace& trace, float start, float end)
{
    qdvToolTrace& part = cloner.CloneAsMember(trace);
    qdvToolTraceShrinking::Shrink(part, start, end);
    return part;
}

/// Of the way of the tip, or of what turns about it so far away.
float GetLength(const qdvToolTrace& trace, float reach)
{
    const auto turn = trace.GetEndPosition().GetAxis() - trace.GetStartPosition().GetAxis();
    return std::max(ToolTraceUtil::ComputeTipTranslationLength(trace), Length(turn) * reach);
}
} // namespace

qdvRapidMoveSplitter& qdvRapidMoveSplitter::operator=(const qdvRapidMoveSplitter& other)
{
    m_state = other.m_state;
    return *this;
}

qdvRapidMoveSplitter::Parts qdvRapidMoveSplitter::Split(const qdvToolElementId& id,
    const VerifierUtil::qdvToolElementBehavior& behavior, const qdvToolTrace& trace, float reach,
    float accelerationLength, float epsilon)
{
    const Point start = trace.GetStartPosition().position;
    const auto startsAt = [&](const Point& point) { return Dot(point - start, point - start) <= epsilon * epsilon; };

    const ElementKey key{id, !behavior.RemovesMaterial && !behavior.AddMaterial};
    auto chain = m_state.chains.find(key);
    if (chain == m_state.chains.end() || !startsAt(chain->second.endPoint))
    {
        const auto cutEnd = m_state.cutEnds.find(id);
        if (cutEnd == m_state.cutEnds.end() || !startsAt(cutEnd->second))
        {
            if (chain != m_state.chains.end())
                m_state.chains.erase(chain);
            return {nullptr, &trace};
        }
        chain = m_state.chains.insert_or_assign(key, State::Chain()).first;
    }

    State::Chain& split = chain->second;
    const float length = GetLength(trace, reach);
    const float stretch = accelerationLength - split.distance;
    split.distance += length;
    split.endPoint = trace.GetEndPosition().position;

    if (stretch <= 0)
        return {nullptr, &trace};
    if (stretch + epsilon >= length)
        return {&trace, nullptr};
    const float share = stretch / length;
    return {&CloneShrunk(m_firstPartCloner, trace, 0, share), &CloneShrunk(m_secondPartCloner, trace, share, 1), share};
}

void qdvRapidMoveSplitter::RecordCutEnd(const qdvToolElementId& id, const qdvToolTrace& trace)
{
    m_state.cutEnds[id] = trace.GetEndPosition().position;
    for (const bool noMaterial : {false, true}) // what led to the cut doesn't go on behind it
        m_state.chains.erase({id, noMaterial});
}
} // namespace Verifier
