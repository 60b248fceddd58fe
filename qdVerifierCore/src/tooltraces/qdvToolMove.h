#pragma once

#include "foundation/RefCounter.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalMoveParameters.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"

#include <boost/smart_ptr/intrusive_ptr.hpp>

#include <memory>

namespace Verifier
{
/// A move of the engine's list: the way of the tool, and the options that were in force when the host handed it in.
/// Several lists share a move through `boost::intrusive_ptr`; only its results change after it was made.
class qdvToolMove : public lang::RefCounter
{
public:
    /// What it did when it was simulated.
    enum Effect : std::uint32_t
    {
        Touched = 1 << 0, ///< material, so that it may have changed the stock
        Collided = 1 << 1,
        TooClose = 1 << 2, ///< came within the safety distance
        Removed = 1 << 3,
        Delayed = 1 << 4, ///< the cut waits among the delayed ones
        Added = 1 << 9,

        // How it did that.
        Turned = 1 << 10,   ///< the stock turned
        Ground = 1 << 11,   ///< a wheel followed a thread
        InSteps = 1 << 16,  ///< a tool whose axis turned went in straight steps
        WithMesh = 1 << 17, ///< a part of the tool was swept as a mesh

        // Only in logs, of moves that wait for their results.
        OutsideStock = 1 << 18, ///< it can't reach the stock
        ToolNumber = 1 << 19    ///< all higher bits count the tool among those that were active with it
    };

    qdvToolMove() = default; ///< for loading, which sets the trace

    /// Copies the trace.
    qdvToolMove(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters, std::uint32_t state = 0,
        double removedVolume = -1);

    /// Throws for a move that wasn't loaded.
    const qdvToolTrace& GetTrace() const;
    void SetTrace(std::unique_ptr<qdvToolTrace> trace) { m_trace = std::move(trace); }

    const qdvAdditionalMoveParameters& GetParameters() const { return m_parameters; }
    void SetParameters(const qdvAdditionalMoveParameters& parameters) { m_parameters = parameters; }

    /// The effects that it keeps.
    std::uint32_t GetState() const { return m_state; }
    void SetState(std::uint32_t state) { m_state = state; }
    bool HasCollided() const { return m_state & Collided; }

    /// -1 while it isn't known.
    double GetRemovedVolume() const { return m_removedVolume; }
    void SetRemovedVolume(double volume) const { m_removedVolume = volume; }
    void AddRemovedVolume(double volume) { m_removedVolume += volume; }

    /// Moves and traces in the move cache lie in its files.
    static void operator delete(qdvToolMove* move, std::destroying_delete_t);

private:
    friend class MoveCache;

    std::unique_ptr<qdvToolTrace> m_trace;
    qdvAdditionalMoveParameters m_parameters;
    std::uint32_t m_state = 0;
    mutable double m_removedVolume = -1;
    boost::intrusive_ptr<lang::RefCounter> m_file; ///< none for a move on the heap
};
} // namespace Verifier
