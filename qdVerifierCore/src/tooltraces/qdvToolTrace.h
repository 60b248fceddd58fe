#pragma once

#include "foundation/Visitor.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/Frame.h"

namespace Verifier
{
class qdvHelixToolTrace;
class qdvOldThreadToolTrace;
class qdvSweepHelixToolTrace;
class qdvThreadToolTrace;
class qdvTwoPointHelixToolTrace;

/// Tells the kinds of traces apart. An old thread trace is a thread trace too, so never ask for the type instead.
/// `VisitToolTrace` does the same with a function a kind. A plain helix trace is of none of the kinds: an error
/// everywhere.
using qdvToolTraceVisitor = misc::Visitor<const qdvThreadToolTrace, const qdvSweepHelixToolTrace,
    const qdvTwoPointHelixToolTrace, const qdvOldThreadToolTrace, const qdvRevolvedLinearToolTrace,
    const qdvGeneralLinearToolTrace, const qdvHelixToolTrace>;

/// How the tool goes during one move, relative to the stock. Traces are values; they never check their data, but a
/// degenerate helix throws when it is asked for a position on the way.
class qdvToolTrace
{
public:
    using Frame = MATH::Frame<float>;
    using Vector = cadcam::qdTPoint3d<float>;

    virtual ~qdvToolTrace() = default;

    virtual Frame GetStartPosition() const = 0;
    virtual Frame GetEndPosition() const = 0;

    /// From the start at t = 0 to the end at t = 1.
    virtual Frame GetPositionAt(float t) const = 0;

    virtual void Accept(qdvToolTraceVisitor& visitor) const = 0;

    /// From the start of the tip to its end.
    Vector GetMoveVector() const { return GetEndPosition().position - GetStartPosition().position; }
};
} // namespace Verifier
