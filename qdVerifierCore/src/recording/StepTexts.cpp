/*
 * Builds the readable texts of replay steps from frames, points, cuts and moves. Most texts go
 * through FormatStep, whose AddToText overloads spread a point over three placeholders but take a
 * frame as one finished text from GetFrameDebugText. A circular cut extends the text of a plain
 * cut, and a move picks its own wording by calling back into MoveText.
 */
#include "qdVerifierCore/src/recording/StepTexts.h"

#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"

#include <boost/spirit/include/karma.hpp>

namespace Verifier
{
namespace
{
/// The normal needn't be of length 1, and shows it.
float GetRadius(const StepFrame& frame, const StepPoint& center, const StepPoint& normal)
{
    const StepPoint way = frame.position - center;
    // Takes away the part of the way that runs along the normal and measures the rest. A way of
    // (3,4,5) with normal (0,0,1) leaves (3,4,0), so the radius is 5; with normal (0,0,2) it
    // leaves (3,4,-15), about 15.8.
    return Length(way - normal * Dot(way, normal));
}

class MoveText : public VerifierUtil::qdMoveVisitor
{
public:
    explicit MoveText(misc::qdstring& text) : m_text(text) {}

    void Visit(const VerifierUtil::qdThreadMove& move) const override
    {
        m_text = FormatStep("thread(%s, %s, startSpindleAngle=%f, endSpindleAngle=%f)", move.GetStartFrame(),
            move.GetEndFrame(), move.GetStartSpindleAngle(), move.GetEndSpindleAngle());
    }
    void Visit(const VerifierUtil::qdCircularSweepMove& move) const override
    {
        m_text = FormatStep("circular(%s, angle=%f, center=(%f/%f/%f), normal=(%f/%f/%f))", move.GetStartFrame(),
            move.GetAngle(), move.GetCenter(), move.GetNormal());
    }
    void Visit(const VerifierUtil::qdCircularMove& move) const override
    {
        m_text = FormatStep("circular(%s, %s, center=(%f/%f/%f), normal=(%f/%f/%f))", move.GetStartFrame(),
            move.GetEndFrame(), move.GetCenter(), move.GetNormal());
    }
    void Visit(const VerifierUtil::qdLinearMove& move) const override
    {
        m_text = FormatStep("linear(%s, %s)", move.GetStartFrame(), move.GetEndFrame());
    }
    void Visit(const VerifierUtil::qdMove&) const override { m_text = L"Move without specific type!"; }

private:
    // Belongs to the caller and must outlive the visitor. Being a reference, it can be written by
    // the const Visit methods.
    misc::qdstring& m_text;
};
} // namespace

std::string ToShortText(float value)
{
    std::string text;
    boost::spirit::karma::generate(std::back_inserter(text), boost::spirit::karma::float_, value);
    return text;
}

misc::qdstring GetFrameDebugText(const StepFrame& frame)
{
    const auto [x, y, z] = frame.position;
    const auto [axisX, axisY, axisZ] = frame.GetAxis();
    return std::string("(") + ToShortText(x) + "/" + ToShortText(y) + "/" + ToShortText(z) + "),(" +
           ToShortText(axisX) + "/" + ToShortText(axisY) + "/" + ToShortText(axisZ) + ")(" +
           ToShortText(frame.GetRollAngleDegrees()) + ")";
}

misc::qdstring GetPointDebugText(const StepPoint& point)
{
    return FormatStep("(%f/%f/%f)", point);
}

misc::qdstring GetCutDebugText(const StepFrame& start, const StepFrame& end)
{
    // The length is the straight distance between both ends, for arcs too: a half circle of radius
    // 5 shows 10.
    return FormatStep("from %s to %s, length=%f", start, end, Length(end.position - start.position));
}

misc::qdstring GetCircularCutDebugText(
    const StepFrame& start, const StepFrame& end, const StepPoint& center, const StepPoint& normal)
{
    return GetCutDebugText(start, end) +
           FormatStep(", center (%1.9f/%1.9f/%1.9f), normal (%1.9f/%1.9f/%1.9f), radius(%f,%f)", center, normal,
               GetRadius(start, center, normal), GetRadius(end, center, normal));
}

misc::qdstring GetMoveDebugText(const VerifierUtil::qdMove& move)
{
    misc::qdstring text;
    move.Accept(MoveText(text));
    return text;
}
} // namespace Verifier
