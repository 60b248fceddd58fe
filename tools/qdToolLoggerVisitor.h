#pragma once

#include "foundation/streams/qdTxtOutput.h"
#include "tools/qdToolVisitor.h"

namespace cadcam
{
/// Writes the visited tool in readable text: its class, its parameters, and the shapes of holder and arbor. Generic
/// tools and saws throw `misc::qdException`.
class QD_API qdToolLoggerVisitor : public qdToolVisitor
{
public:
    explicit qdToolLoggerVisitor(const misc::qdTxtOutput& output) : m_output(output) {}

#define QD_TOOL_KIND(kind, family, isTyped) void Visit(const kind& tool) override;
#include "tools/ToolKinds.inc"
    void Visit(const qdTool& tool) override
    {
        Log("qdTool", tool);
    }
    void Default() override;

private:
    template <class Kind>
    void Log(const char* name, const Kind& tool);

    misc::qdTxtOutput m_output;
};
} // namespace cadcam
