#pragma once

#include "tools/qdToolFamilyVisitor.h"

namespace cadcam
{
/// Answers what family a tool belongs to.
class QD_API qdToolKindQuery
{
public:
    explicit qdToolKindQuery(const qdTool& tool);

    qdToolClass GetToolClass() const { return m_toolClass; }
    bool IsTypedTool() const { return m_isTyped; }

private:
    qdToolClass m_toolClass = qdToolClass::Generic;
    bool m_isTyped = false;
};

/// True for lasers too.
QD_API bool IsWireTool(const qdTool& tool);
} // namespace cadcam
