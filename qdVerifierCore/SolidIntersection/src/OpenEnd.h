#pragma once

#include "qdVerifierCore/SolidIntersection/src/StepCutter.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"

#include <optional>

namespace Verifier::SI
{
/// The position in which the last step left the solid, and what is still to be cut there.
///
/// Where the next movement continues from the same position, it removes nearly all that the solid covers at the end of
/// this one. Therefore the end is cut later: together with the next movement, or when `Flush` is called. It is cut at
/// once in checks, when a caller wants to hear of each changed nail, and when the options say so.
class OpenEnd
{
public:
    /// What becomes of the end of a step. The next one needn't cut the same position again.
    enum class State
    {
        IsNone, ///< nothing can go on from there: it was only looked at, or the caller may have changed the nails since
        IsCut,
        WaitsForStep, ///< is cut together with the next step of the same call
        WaitsForMove  ///< is cut with the next call, or by `Flush`
    };
    static bool IsWaiting(State state) { return state == State::WaitsForStep || state == State::WaitsForMove; }

    /// The cutter and the solid must outlive this.
    OpenEnd(StepCutter& cutter, const qdvConvexSolid& solid, const qdvSolidIntersectorStaticOptions& options);

    /// What shall become of the end of this segment.
    State Choose(const qdvRevolvedLinearToolTrace& segment, const qdvMoveConstantVertexData& stamp,
        const IntersectorCallContext& context) const;
    void Set(qdvSolidSweep& step, const qdvMoveConstantVertexData& stamp, State state); ///< takes the step
    /// Keeps what the next call needs to go on from there.
    void Leave(const qdvRevolvedLinearToolTrace& segment, const IntersectorCallContext& context);

    bool IsStartOf(const qdvRevolvedLinearToolTrace& segment) const
    {
        return segment.GetStartPoint() == m_point && segment.GetStartAxis() == m_axis;
    }
    /// Whether a step starts exactly there, so that this position has to be cut only once.
    bool IsStartOf(const qdvSolidSweep& step) const;
    /// Whether the removed volumes must be counted separately: the last step and the next belong to different moves,
    /// and at least one of these is measured.
    bool IsCountedApart(const qdvMoveConstantVertexData& next) const
    {
        return m_stamp.move != next.move && (m_stamp.removed || next.removed);
    }

    /// Cuts what waits, but for what the next step removes. Returns whether any nail changed.
    bool Cut(const IntersectorCallContext& context, const qdvSolidSweep* next = nullptr);
    /// The same before a step of this segment is cut. Returns whether anything changed that belongs to the present
    /// move.
    bool CutBefore(const qdvSolidSweep& next, const qdvRevolvedLinearToolTrace& segment,
        const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);
    bool Flush();

    // What waits for the next call: whether it removes anything, and what it removes from a nail.
    bool WillCut();
    std::optional<Range<float>> FindWaiting(double x, double y) const;

private:
    bool CanMeasure(const qdvRevolvedLinearToolTrace& segment) const;
    void Count(const qdvMoveConstantVertexData& next, const IntersectorCallContext& context);

    StepCutter& m_cutter;
    const qdvConvexSolid& m_solid;
    bool m_mayWait;

    State m_state = State::IsNone;
    qdvSolidSweep m_step;
    qdvMoveConstantVertexData m_stamp;
    cadcam::qdTPoint3d<float> m_point; ///< position of the tool
    cadcam::qdTPoint3d<float> m_axis;
    /// Without pointers to the caller's objects, which may be gone when the end is cut.
    IntersectorCallContext m_context;
};
} // namespace Verifier::SI
