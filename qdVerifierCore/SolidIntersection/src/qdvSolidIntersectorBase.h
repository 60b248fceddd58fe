#pragma once

#include "qdVerifierCore/SolidIntersection/src/MoveSteps.h"
#include "qdVerifierCore/SolidIntersection/src/StepCutter.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"

namespace Verifier
{
/// Removes what a convex solid of revolution sweeps, with its axis in any direction, from nails along Z.
///
/// 1. `MoveSteps` turns the segments of a move into straight steps.
/// 2. `StepCutter` finds out, row by row, which interval of each nail the solid passes in a step, or in a `StepChain`.
/// 3. A derived class removes these intervals from the nails, adds them, or only reports them.
///
/// A step consists of three parts: the solid at the start, at the end, and the movement between them. Where the next
/// move continues from the same position, it removes nearly all that the solid covers at the end of this one. Therefore
/// the end is cut later: together with the next move, or when `Flush` is called. It is cut at once in checks, when a
/// caller wants to hear of each changed nail, and when the options say so.
class qdvSolidIntersectorBase : public qdvSolidIntersectorInterface, protected SI::StepCutter
{
public:
    /// If the tool turns and nobody wants to hear of single nails, all steps are scanned together, row by row. Each
    /// nail is then changed about once, however many steps reach it.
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
    using Vector = SI::StraightStep::Vector;

    /// What became of the end of the last step. The next one needn't cut the same position again.
    enum class End
    {
        IsNone, ///< nothing can go on from there: it was only looked at, or the caller may have changed the nails since
        IsCut,
        WaitsForStep, ///< is cut together with the next step of the same call
        WaitsForMove  ///< is cut with the next call, or by `Flush`
    };
    static bool IsWaiting(End end) { return end == End::WaitsForStep || end == End::WaitsForMove; }

    End ChooseEnd(const qdvRevolvedLinearToolTrace& segment, const qdvMoveConstantVertexData& stamp,
        const IntersectorCallContext& context) const;
    bool CutOneByOne(const qdvRevolvedLinearToolTrace& segment, const qdvMoveConstantVertexData& stamp,
        const IntersectorCallContext& context, End end);
    bool CutLastEnd(const qdvRevolvedLinearToolTrace& segment, const qdvMoveConstantVertexData& stamp,
        const IntersectorCallContext& context);
    void KeepLast(SI::qdvSolidSweep& sweep, const qdvMoveConstantVertexData& stamp, End end); ///< takes the sweep

    void FlushUnlessGoingOn(const qdvRevolvedLinearToolTrace& segment, const IntersectorCallContext& context);
    bool IsCountedApart(const qdvMoveConstantVertexData& next) const;
    /// Whether the volume at the end can be measured for its own move, though the next one removes it.
    bool CanCountEnd(const qdvRevolvedLinearToolTrace& segment) const;
    void CountEnd(const qdvMoveConstantVertexData& next, const IntersectorCallContext& context);
    bool MeetsMaterialAtEnd(); ///< whether the end that is cut later will remove anything

    bool GoesOn(const SI::qdvSolidSweep& sweep) const;
    bool SlidesOnFlat(const qdvRevolvedLinearToolTrace& segment) const;

    /// Prepares the scan of all steps together. Returns false where they must be cut one by one.
    bool MakeChain(const IntersectorCallContext& context);
    bool CutTogether(const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context, End end);

    SI::qdvConvexSolid m_solid;
    SI::MoveSteps m_steps;
    SI::qdvSolidSweep m_sweep;
    SI::qdvSolidSweep m_last; ///< the last step; its end may still have to be cut
    SI::StepChain m_chain;

    End m_end = End::IsNone;
    cadcam::qdTPoint3d<float> m_lastPoint; ///< position of the tool at the end of the last step
    cadcam::qdTPoint3d<float> m_lastAxis;
    qdvMoveConstantVertexData m_lastStamp;
    /// Without pointers to the caller's objects, which may be gone when the end is cut.
    IntersectorCallContext m_lastContext;
};
} // namespace Verifier
