#pragma once

#include "qdVerifierCore/src/tooltraces/qdvThreadToolTrace.h"

#include <vector>

namespace Verifier
{
class qdvGeneralLinearToolTrace;

/// A thread given by its pitch instead of the angles of the spindle.
class qdvOldThreadToolTrace final : public qdvThreadToolTrace
{
public:
    qdvOldThreadToolTrace() : qdvOldThreadToolTrace({}, {}, 0, 0, VerifierUtil::X_AXIS, false) {}

    /// The offset is the way already gone before the move, measured like the pitch. With marks the tool only touches
    /// the stock once a pitch instead of following the thread.
    qdvOldThreadToolTrace(
        const Frame& start, const Frame& end, float pitch, float offset, Axis spindleAxis, bool marks);

    const Frame& GetOldStartFrame() const { return m_start; }
    const Frame& GetOldEndFrame() const { return m_end; }
    float GetPitch() const { return m_pitch; }
    float GetOffset() const { return m_offset; }
    bool HasMarks() const { return m_marks; }

    /// Below 1e-6 a pitch means that the spindle stands still.
    bool HasPitch() const;

    /// The end, turned about the spindle to where the start is.
    Frame GetEndInStartHalfPlane() const;

    float ComputeTipTranslationLength() const;

    /// Appends straight pieces that follow the trace.
    void AppendLinearPieces(std::vector<qdvGeneralLinearToolTrace>& pieces) const;

    void Accept(qdvToolTraceVisitor& visitor) const override { visitor.Visit(*this); }

private:
    void ComputeThreadFrames();
    Frame TurnAboutTurningAxis(const Frame& frame, float angle) const;
    void AppendMarks(std::vector<qdvGeneralLinearToolTrace>& pieces) const;
    void AppendQuarterTurns(std::vector<qdvGeneralLinearToolTrace>& pieces) const;

    Frame m_start;
    Frame m_end;
    float m_pitch;
    float m_offset;
    bool m_marks;
};
} // namespace Verifier
