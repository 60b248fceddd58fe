/*
 * Lets the host's move call back the Visit for its kind, which fills the creator's trace of that
 * kind and notes its address. Arcs are then tried out halfway, so that an impossible one fails
 * here and not when somebody follows the trace. The next move of the same kind overwrites the
 * trace returned before.
 */
#include "qdVerifierCore/src/tooltraces/ToolTraceCreator.h"

#include "foundation/qdException.h"
#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"

namespace Verifier::ToolTraceUtil
{
namespace
{
/// The way itself knows whether there is one.
const qdvToolTrace* CheckArc(const qdvToolTrace& trace)
try
{
    // The position itself isn't needed; working it out makes the trace throw when there is no such
    // arc.
    trace.GetPositionAt(0.5f);
    return &trace;
}
catch (const misc::qdException& cause)
{
    throw misc::qdException(0, L"An arc needs a normal, and a centre apart from its start and its end", &cause);
}
} // namespace

const qdvToolTrace& Creator::CreateFromMove(
    const VerifierUtil::qdMove& move, VerifierUtil::StockSpindleAxis spindleAxis)
{
    struct Filler final : VerifierUtil::qdMoveVisitor
    {
        Filler(Creator& creator, VerifierUtil::StockSpindleAxis spindleAxis)
            : creator(creator), spindleAxis(spindleAxis)
        {
        }

        void Visit(const VerifierUtil::qdThreadMove& move) const override
        {
            // The assignment yields the member, so the address stays valid after the temporary on
            // the right is gone.
            trace = &(creator.m_thread = {move.GetStartFrame(), move.GetEndFrame(), move.GetStartSpindleAngle(),
                          move.GetEndSpindleAngle(), spindleAxis});
        }
        void Visit(const VerifierUtil::qdCircularSweepMove& move) const override
        {
            trace = CheckArc(creator.m_sweepHelix = {move.GetStartFrame(), move.GetCenter(), move.GetNormal(),
                                 move.GetAngle(), move.GetHeight(), move.GetRadiusChange()});
        }
        void Visit(const VerifierUtil::qdCircularMove& move) const override
        {
            // A frame with the vector as its position lends its IsFinite to a plain vector.
            if (!(MATH::Frame<float>{move.GetCenter(), {}}.IsFinite() &&
                    MATH::Frame<float>{move.GetNormal(), {}}.IsFinite()))
                misc::ThrowException("The centre and the normal of an arc must be finite numbers!");
            trace = CheckArc(creator.m_twoPointHelix = {
                                 move.GetStartFrame(), move.GetCenter(), move.GetNormal(), move.GetEndFrame()});
        }
        void Visit(const VerifierUtil::qdLinearMove& move) const override
        {
            trace = &(creator.m_generalLinear = {move.GetStartFrame(), move.GetEndFrame()});
        }
        void Visit(const VerifierUtil::qdMove&) const override
        {
            misc::ThrowException(
                "Verifier::ToolTraceUtil::Creator::CreateFromMove: Unknown type with base qdMove found!");
        }

        Creator& creator;
        VerifierUtil::StockSpindleAxis spindleAxis;
        // Visit is const, yet it has to leave its result here.
        mutable const qdvToolTrace* trace = nullptr;
    };
    const Filler filler(*this, spindleAxis);
    move.Accept(filler);
    // Each Visit either sets the trace or throws, so it isn't null here.
    return *filler.trace;
}
} // namespace Verifier::ToolTraceUtil
