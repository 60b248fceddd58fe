#pragma once

#include "tools/qdToolVisitor.h"

namespace cadcam
{
/// For visitors that must know every kind of tool: one that forgets a kind doesn't compile.
class EveryKindVisitor : public qdToolVisitor
{
public:
#define QD_TOOL_KIND(kind, family, isTyped) void Visit(const kind&) override = 0;
#include "tools/ToolKinds.inc"
    void Visit(const qdTool&) override = 0;
};

/// The same for turning inserts given by their dimensions.
class EveryInsertVisitor : public qdToolVisitor
{
public:
    using qdToolVisitor::Visit;
#define QD_TOOL_KIND(kind, family, isTyped)
#define QD_TYPED_INSERT(kind) void Visit(const kind&) override = 0;
#include "tools/ToolKinds.inc"
};
} // namespace cadcam
