#pragma once

namespace Verifier
{
class qdvGeneralLinearToolTrace;
class qdvHelixToolTrace;
class qdvOldThreadToolTrace;
class qdvRevolvedLinearToolTrace;
class qdvSweepHelixToolTrace;
class qdvThreadToolTrace;
class qdvTwoPointHelixToolTrace;

/// Tells the kinds of traces apart. An old thread trace is a thread trace too, so never ask for the type instead.
/// `VisitToolTrace` does the same with a function a kind.
class qdvToolTraceVisitor
{
public:
    virtual void Visit(const qdvThreadToolTrace& trace) = 0;
    virtual void Visit(const qdvSweepHelixToolTrace& trace) = 0;
    virtual void Visit(const qdvTwoPointHelixToolTrace& trace) = 0;
    virtual void Visit(const qdvOldThreadToolTrace& trace) = 0;
    virtual void Visit(const qdvRevolvedLinearToolTrace& trace) = 0;
    virtual void Visit(const qdvGeneralLinearToolTrace& trace) = 0;
    virtual void Visit(const qdvHelixToolTrace& trace) = 0; ///< a helix of neither kind above: an error everywhere

protected:
    ~qdvToolTraceVisitor() = default;
};
} // namespace Verifier
