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
    // Bits of the state: what the move did when it was simulated.
    static constexpr std::uint32_t kTouched = 1 << 0; ///< material, so that it may have changed the stock
    static constexpr std::uint32_t kCollided = 1 << 1;
    static constexpr std::uint32_t kTooClose = 1 << 2; ///< came within the safety distance
    static constexpr std::uint32_t kAdded = 1 << 9;
    static constexpr std::uint32_t kTurned = 1 << 10;
    static constexpr std::uint32_t kGround = 1 << 11;
    static constexpr std::uint32_t kInSteps = 1 << 16; ///< the axis turned, and the tool went in straight steps
    static constexpr std::uint32_t kWithMesh = 1 << 17;

    qdvToolMove() = default; ///< for loading, which sets the trace

    /// Copies the trace.
    qdvToolMove(const qdvToolTrace& trace, const qdvAdditionalMoveParameters& parameters, std::uint32_t state = 0);

    /// Throws for a move that wasn't loaded.
    const qdvToolTrace& GetTrace() const;
    void SetTrace(std::unique_ptr<qdvToolTrace> trace) { m_trace = std::move(trace); }

    const qdvAdditionalMoveParameters& GetParameters() const { return m_parameters; }
    void SetParameters(const qdvAdditionalMoveParameters& parameters) { m_parameters = parameters; }

    /// The packed flags of the result.
    std::uint32_t GetState() const { return m_state; }
    void SetState(std::uint32_t state) { m_state = state; }
    bool HasCollided() const { return m_state & kCollided; }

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
