#pragma once

#include "qdVerifierCore/src/tooltraces/qdvThreadToolTrace.h"

namespace Verifier
{
/// A thread given by its pitch instead of the angles of the spindle.
class qdvOldThreadToolTrace final : public qdvThreadToolTrace
{
public:
    qdvOldThreadToolTrace() = default;

    /// The end counts as if it were turned about the spindle to where the start is. The offset is the way already gone
    /// before the move. With marks the tool doesn't follow the thread but touches the turning stock once a pitch, and
    /// the offset is the way to the first mark.
    qdvOldThreadToolTrace(
        const Frame& start, const Frame& end, float pitch, float offset, Axis spindleAxis, bool marks);

    const Frame& GetOldStartFrame() const { return m_data.machineStart; }
    const Frame& GetOldEndFrame() const { return m_end; }
    float GetPitch() const { return m_pitch; }
    float GetOffset() const { return m_offset; }
    bool HasMarks() const { return m_marks; }

    /// Without a pitch the spindle stands still.
    bool HasPitch() const;

    void Accept(qdvToolTraceVisitor& visitor) const override { visitor.Visit(*this); }

private:
    Frame GetEndInStartHalfPlane() const;
    void ComputeThreadFrames();

    Frame m_end;
    float m_pitch = 0;
    float m_offset = 0;
    bool m_marks = false;
};
} // namespace Verifier
