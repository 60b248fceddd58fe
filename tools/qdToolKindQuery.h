#pragma once

#include "tools/Declarations.h"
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

/// A generic tool counts as revolved when its only cutting part is. False for a null pointer.
QD_API bool IsRevolvedTool(const qdTool* tool);

/// The wire that is the only cutting part of a generic tool; null for all other tools, wire tools included.
QD_API const qdWireSolidDefinition<double>* GetWireSolidDefinition(const qdTool* tool);
} // namespace cadcam
