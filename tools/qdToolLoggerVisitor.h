#pragma once

#include "foundation/streams/qdTxtOutput.h"
#include "tools/qdToolVisitor.h"

#include <initializer_list>

namespace cadcam
{
class qdInscribedCircleTurningTool;
class qdRevolvedTool;

/// Writes the visited tool in readable text: its class, its parameters, and the shapes of holder and arbor. Generic
/// tools and saws throw `misc::qdException`.
class QD_API qdToolLoggerVisitor : public qdToolVisitor
{
public:
    explicit qdToolLoggerVisitor(const misc::qdTxtOutput& output) : m_output(output) {}

#define QD_TOOL_KIND(kind, family, isTyped) void Visit(const kind& tool) override;
#include "tools/ToolKinds.inc"
    void Visit(const qdTool& tool) override;
    void Default() override;

private:
    /// A labelled value as text.
    struct Line;
    using Lines = std::initializer_list<Line>;

    void LogClass(const char* name, Lines lines);
    void LogLines(Lines lines);

    /// All three add lengths, then holder and arbor.
    void LogUnknown(const char* name, const qdTool& tool);
    void LogRevolved(const char* name, const qdRevolvedTool& tool, Lines lines = {});
    void LogRevolvedWide(const char* name, const qdRevolvedTool& tool, Lines lines); ///< with longer labels

    void LogRegularInsert(const char* name, const qdInscribedCircleTurningTool& tool);
    void LogHolderAndArbor(const qdTool& tool);

    misc::qdTxtOutput m_output;
};
} // namespace cadcam
