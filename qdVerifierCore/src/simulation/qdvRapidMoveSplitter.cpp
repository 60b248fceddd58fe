/*
 * Splits a tool element's move into a first part, within the acceleration length after a cut, and
 * the rest. Moves that join end to start form a chain, which begins only where the last recorded
 * cut of the element ended and sums up the length gone so far. So RecordCutEnd must be called for
 * a cut before Split gets the move after it. A null part means that the move has none of that
 * kind.
 */
#include "qdVerifierCore/src/simulation/qdvRapidMoveSplitter.h"

#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTraceShrinking.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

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
} // namespace

qdvRapidMoveSplitter& qdvRapidMoveSplitter::operator=(const qdvRapidMoveSplitter& other)
{
    m_splits = other.m_splits;
    m_cutEnds = other.m_cutEnds;
    return *this;
}

qdvRapidMoveSplitter::Parts qdvRapidMoveSplitter::Split(const qdvToolElementId& id,
    const VerifierUtil::qdvToolElementBehavior& behavior, const qdvToolTrace& trace, float accelerationLength,
    float epsilon)
{
    const Point start = trace.GetStartPosition().position;
    const auto startsAt = [&](const Point& point) { return Dot(point - start, point - start) <= epsilon * epsilon; };

    const ElementKey key{id, !behavior.RemovesMaterial && !behavior.AddMaterial};
    auto chain = m_splits.find(key);
    if (chain == m_splits.end() || !startsAt(chain->second.m_endPoint))
    {
        const auto cutEnd = m_cutEnds.find(id);
        if (cutEnd == m_cutEnds.end() || !startsAt(cutEnd->second))
        {
            if (chain != m_splits.end())
                m_splits.erase(chain);
            return {nullptr, &trace};
        }
        chain = m_splits.insert_or_assign(key, RapidMoveSplit()).first;
    }

    RapidMoveSplit& split = chain->second;
    const float length = ToolTraceUtil::ComputeTipTranslationLength(trace);
    // With an acceleration length of 5, a chain of 3 so far and a move of 4, the stretch is 2 and
    // the share 0.5.
    const float stretch = accelerationLength - split.m_distance;
    split.m_distance += length;
    split.m_endPoint = trace.GetEndPosition().position;

    if (stretch <= 0)
        return {nullptr, &trace};
    // A rest of at most epsilon isn't split off, and a move of length 0 ends here, before the
    // division.
    if (stretch + epsilon >= length)
        return {&trace, nullptr};
    const float share = stretch / length;
    return {&CloneShrunk(m_firstPartCloner, trace, 0, share), &CloneShrunk(m_secondPartCloner, trace, share, 1)};
}

void qdvRapidMoveSplitter::RecordCutEnd(const qdvToolElementId& id, const qdvToolTrace& trace)
{
    m_cutEnds[id] = trace.GetEndPosition().position;
}
} // namespace Verifier
