#pragma once

#include "qdVerifierCore/SolidIntersection/src/MoveSteps.h"
#include "qdVerifierCore/SolidIntersection/src/OpenEnd.h"
#include "qdVerifierCore/SolidIntersection/src/StepCutter.h"

namespace Verifier
{
/// Removes what a convex solid of revolution sweeps, with its axis in any direction, from nails along Z.
///
/// 1. `MoveSteps` turns the segments of a move into straight steps.
/// 2. `StepCutter` finds out, row by row, which interval of each nail the solid passes in a step, or in a `StepChain`.
/// 3. A derived class removes these intervals from the nails, adds them, or only reports them: it knows the board, and
///    overrides what `StepCutter` asks for.
/// 4. `OpenEnd` keeps what is left at the end of the last step. It is mostly cut with the next move.
class qdvSolidIntersectorBase : public qdvSolidIntersectorInterface, protected SI::StepCutter
{
public:
    /// If the tool turns and nobody wants to hear of single nails, all steps are cut together, see `StepChain`.
    qdvSolidIntersectionResult IntersectChain(std::span<const qdvRevolvedLinearToolTrace> segments,
        const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) override;
    bool Flush() override;
    void ForWaiting(std::int32_t column, std::int32_t row, const Take& take) const override;

protected:
    using Axis = SI::ScannedNails::Axis;
    using Sides = SI::ScannedNails::Sides;

    /// All material lies between the two heights, now and later.
    qdvSolidIntersectorBase(const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid,
        const Axis& firstAxis, const Axis& secondAxis, const SI::Range<float>& heights, Sides sides);

private:
    using End = SI::OpenEnd::State;

    bool CutOneByOne(const qdvRevolvedLinearToolTrace& segment, const qdvMoveConstantVertexData& stamp,
        const IntersectorCallContext& context, End end);
    bool CutTogether(const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context, End end);

    SI::qdvConvexSolid m_solid;
    SI::MoveSteps m_steps;
    SI::OpenEnd m_end; ///< of the last step
    SI::qdvSolidSweep m_sweep;
    SI::StepChain m_chain;
};
} // namespace Verifier
