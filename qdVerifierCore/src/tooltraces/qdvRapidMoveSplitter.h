#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <optional>
#include <unordered_map>

namespace Verifier
{
/// Finds the first stretch of rapid travel after a cut: a machine still accelerates there, so it counts as a feed move.
/// The stretch goes on over rapid moves that follow each other.
class qdvRapidMoveSplitter
{
public:
    /// Elements that leave the material alone for a while have a chain of their own.
    struct ElementKey
    {
        qdvToolElementId m_elementId;
        bool m_noMaterial = false;

        friend auto operator<=>(const ElementKey&, const ElementKey&) = default;
    };
    struct KeyHasher
    {
        std::size_t operator()(const ElementKey& key) const
        {
            return std::hash<qdvToolElementId>()(key.m_elementId) + key.m_noMaterial;
        }
    };

    /// What goes on from move to move.
    struct State
    {
        /// Rapid moves without a gap since the last cut.
        struct Chain
        {
            float distance = 0; ///< travelled until now
            qdvToolTrace::Vector endPoint;
        };

        std::unordered_map<ElementKey, Chain, KeyHasher> chains;
        std::unordered_map<qdvToolElementId, qdvToolTrace::Vector> cutEnds;
    };
    const State& GetState() const { return m_state; }
    void SetState(State state) { m_state = std::move(state); }

    /// Returns the share of a rapid move that belongs to the stretch. The element was last seen somewhere, and reaches
    /// so far from the tip. Points nearer than the epsilon are the same. On a stock that turns about an axis, so are
    /// all points of a ring: a thread ends somewhere on it.
    float Split(const qdvToolElementId& id, const VerifierUtil::qdvToolElementBehavior& behavior,
        const qdvToolTrace::Frame& last, const qdvToolTrace& trace, float reach, float accelerationLength,
        float epsilon, std::optional<VerifierUtil::StockSpindleAxis> turningAxis);

    /// To be called after every feed move in which the element removed material.
    void RecordCutEnd(const qdvToolElementId& id, const qdvToolTrace& trace);

private:
    State m_state;
};
} // namespace Verifier
