#pragma once

#include "foundation/qdExport.h"

namespace cadcam
{
class qdTool;

#define QD_TOOL_KIND(kind, family, isTyped) class kind;
#include "tools/ToolKinds.inc"

/// Tells the kinds of tools apart. A visitor overrides the kinds that it handles; all others end in `Default`.
class QD_API qdToolVisitor
{
public:
    virtual ~qdToolVisitor() = default;

#define QD_TOOL_KIND(kind, family, isTyped)                                                                            \
    virtual void Visit(const kind&) { Default(); }
#include "tools/ToolKinds.inc"

    /// For tools that name no kind of their own.
    virtual void Visit(const qdTool&) { Default(); }

    /// Throws `qdcadcamException` 2020.
    virtual void Default();
};
} // namespace cadcam
