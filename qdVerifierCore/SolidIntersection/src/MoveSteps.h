#pragma once

#include "qdVerifierCore/SolidIntersection/src/ScannedNails.h"
#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <span>
#include <vector>

namespace Verifier::SI
{
/// The straight steps of which a move of a solid consists, and which of its sides can meet material in them.
class MoveSteps
{
public:
    /// The solid and the nails must outlive the steps.
    MoveSteps(const qdvConvexSolid& solid, const ScannedNails& nails) : m_solid(solid), m_nails(nails) {}

    /// Replaces the steps by those of successive segments of one move.
    void Divide(std::span<const qdvRevolvedLinearToolTrace> segments, const qdvSolidIntersectorStaticOptions& options,
        const IntersectorCallContext& context);
    std::span<const StraightStep> Get() const { return m_steps; }

    /// Sets a sweep to one of the steps, without the sides of the solid that can't meet material in it.
    void SetStep(qdvSolidSweep& sweep, const StraightStep& step, const IntersectorCallContext& context) const;

    /// Logs how many steps the last turning moves took, if `PrintSolidStampingStats` is set.
    void LogCounts();

private:
    bool HasUpperSide(const StraightStep& step, const IntersectorCallContext& context) const;
    bool HasUpperEnd(const StraightStep& step, const IntersectorCallContext& context) const;

    const qdvConvexSolid& m_solid;
    const ScannedNails& m_nails;
    std::vector<StraightStep> m_steps;
    std::vector<std::size_t> m_counts; ///< of turning moves
};
} // namespace Verifier::SI
