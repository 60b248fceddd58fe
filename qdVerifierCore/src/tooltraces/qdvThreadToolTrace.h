#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
/// A straight move of the machine while the stock turns about its spindle, whose axis goes through the origin. Relative
/// to the stock, which the engine keeps still, the tool goes along a helix.
class qdvThreadToolTrace : public qdvToolTrace
{
public:
    using Axis = VerifierUtil::StockSpindleAxis;

    /// Where the tool is at the two ends, seen from the machine and from the stock. Angles are radians.
    struct Data
    {
        Frame machineStart;
        Frame stockStart;
        Frame machineEnd;
        Frame stockEnd;
        Axis spindleAxis = VerifierUtil::X_AXIS;
        bool hasSpindleAngles = false; ///< else the angles follow from the frames
        double startSpindleAngle = 0;
        double endSpindleAngle = 0;
    };

    qdvThreadToolTrace() = default;

    /// Computes the frames of the machine from those of the stock. This and the rest throw for an axis that doesn't
    /// exist.
    explicit qdvThreadToolTrace(const Data& data) : m_data(data) { ComputeMachineFrames(); }

    /// What the host gives: frames of the machine and the angles of the spindle.
    qdvThreadToolTrace(const Frame& machineStart, const Frame& machineEnd, float startSpindleAngle,
        float endSpindleAngle, Axis spindleAxis);

    /// The spindle turns just as far as the frames of the stock need, by the shorter way.
    qdvThreadToolTrace(const Frame& stockStart, const Frame& stockEnd, Axis spindleAxis);

    const Data& GetData() const { return m_data; }

    /// Turns a frame about the spindle into the half plane between its axis and the positive axis after that.
    static Frame TurnIntoTurningPlane(const Frame& frame, Axis axis);

    /// How far the tip goes relative to the stock.
    float ComputeTipTranslationLength() const;

    /// The largest distance of the tip from the spindle's axis.
    float GetLargestRadius() const;

    Frame GetStartPosition() const override { return m_data.stockStart; }
    Frame GetEndPosition() const override { return m_data.stockEnd; }
    Frame GetPositionAt(float t) const override;
    void Accept(qdvToolTraceVisitor& visitor) const override { visitor.Visit(*this); }

protected:
    /// Throws for an axis that doesn't exist.
    static Vector GetAxisVector(Axis axis);

    /// Turned about the spindle.
    static Frame Turn(const Frame& frame, Axis axis, double radians);

    Data m_data;

private:
    void ComputeMachineFrames();
};
} // namespace Verifier
