#pragma once

#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/Declarations.h"

namespace cadcam
{
#define QD_TOOL_KIND(kind, family, isTyped) class kind;
#include "tools/ToolKinds.inc"

/// Tells the kinds of tools apart. A visitor overrides the kinds that it handles; all others end in `Default`.
class QD_API qdToolVisitor
{
public:
    virtual ~qdToolVisitor() = default;

#define QD_TOOL_KIND(kind, family, isTyped)                                                                            \
    virtual void Visit(const kind&)                                                                                    \
    {                                                                                                                  \
        Default();                                                                                                     \
    }
#include "tools/ToolKinds.inc"

    /// For tools that name no kind of their own.
    virtual void Visit(const qdTool&)
    {
        Default();
    }

    virtual void Default()
    {
        throw qdcadcamException(Error::ToolKindNotHandled);
    }
};
} // namespace cadcam
