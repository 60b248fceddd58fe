#pragma once

#include "qdVerifierCore/SolidIntersection/src/MoveSteps.h"
#include "qdVerifierCore/SolidIntersection/src/ScannedNails.h"
#include "qdVerifierCore/SolidIntersection/src/StepChain.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <span>
#include <vector>

namespace Verifier
{
class NailVolumes;

/// Removes what a convex solid of revolution sweeps, with its axis in any direction, from nails along Z.
///
/// 1. `MoveSteps` turns the segments of a move into straight steps.
/// 2. For each step a `qdvSolidSweep` computes, row by row, which interval of each nail the solid passes. Many steps
///    form a `StepChain`.
/// 3. A derived class removes these intervals from the nails, adds them, or only reports them.
///
/// A step consists of three parts: the solid at the start, at the end, and the movement between them. Where the next
/// move continues from the same position, it removes nearly all that the solid covers at the end of this one. Therefore
/// the end is cut later: together with the next move, or when `Flush` is called. It is cut at once in checks, when a
/// caller wants to hear of each changed nail, and when the options say so.
class qdvSolidIntersectorBase : public qdvSolidIntersectorInterface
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
    using Hits = std::span<const SI::qdvSolidSweep::Hit>;

    /// All material lies between the two heights, now and later.
    qdvSolidIntersectorBase(const qdvSolidIntersectorStaticOptions& options, SI::qdvConvexSolid solid,
        const Axis& firstAxis, const Axis& secondAxis, const SI::Range<float>& heights, Sides sides);

    /// Called before the rows of one movement are cut, with what is the same for all of them.
    virtual void BeginPass(const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) = 0;
    virtual void EndPass() = 0;

    /// Removes each hit from its nail, in all of the rows. Returns whether any nail changed, or would have in a check.
    virtual bool CutRows(const SI::RowsOfSlice& rows, double y, Hits hits, const SI::qdvSolidSweep& sweep) = 0;

    /// The volume that the nails in a stretch of a row have above an upright solid at the end of its movement. Only
    /// height fields know it.
    virtual double MeasureEnd(
        const SI::qdvSolidSweep&, std::int32_t /*row*/, const SI::Range<double>& /*stretch*/, const NailVolumes&) const
    {
        return 0;
    }

    /// Removes what all steps of a chain have hit, in all of the rows. Returns whether any nail changed.
    virtual bool CutChainRows(const SI::RowsOfSlice&, double /*y*/, const SI::StepChain&) { return false; }

    /// Tells the scan between which heights the nails of some rows have material, so that it can skip the others.
    virtual void SetMaterial(const SI::RowsOfSlice& rows, SI::qdvSolidSweep::Scan& scan) = 0;

    const SI::GridColumns& GetColumns() const { return m_nails.GetColumns(); }
    double GetColumn(std::int32_t column) const { return GetColumns().GetPlace(column); }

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

    bool Cut(const SI::qdvSolidSweep& sweep, std::uint32_t parts, const qdvMoveConstantVertexData& stamp,
        const IntersectorCallContext& context, const SI::qdvSolidSweep* next = nullptr);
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
    bool CutChain(const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context, End end);
    bool CutSteps(bool isJoined, bool isEndWaiting, const qdvMoveConstantVertexData& stamp,
        const IntersectorCallContext& context);

    SI::qdvConvexSolid m_solid;
    SI::ScannedNails m_nails;
    SI::MoveSteps m_steps;
    SI::qdvSolidSweep m_sweep;
    SI::qdvSolidSweep m_last; ///< the last step; its end may still have to be cut
    SI::StepChain m_chain;
    std::vector<SI::qdvSolidSweep::Hit> m_hits; ///< a member, so that its memory is allocated once

    End m_end = End::IsNone;
    cadcam::qdTPoint3d<float> m_lastPoint; ///< position of the tool at the end of the last step
    cadcam::qdTPoint3d<float> m_lastAxis;
    qdvMoveConstantVertexData m_lastStamp;
    /// Without pointers to the caller's objects, which may be gone when the end is cut.
    IntersectorCallContext m_lastContext;
};
} // namespace Verifier
