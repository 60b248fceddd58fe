#pragma once

#include "tools/qdToolVisitor.h"

#include <cstdint>

namespace cadcam
{
enum class qdToolClass : std::uint32_t
{
    Revolved = 0,
    Extruded = 1, ///< turning inserts among them
    Wire = 2,     ///< and laser
    Sawing = 3,
    OpticDiamond = 4,
    SpeedShape = 5,
    Generic = 20
};

/// For visitors that ask for the family of a tool, and whether it is typed: given by the dimensions of its kind, not by
/// free profiles or parts.
class QD_API qdToolFamilyVisitor : public qdToolVisitor
{
public:
#define QD_TOOL_KIND(kind, family, isTyped)                                                                            \
    void Visit(const kind&) override                                                                                   \
    {                                                                                                                  \
        VisitFamily(qdToolClass::family, isTyped);                                                                     \
    }
#include "tools/ToolKinds.inc"
    void Visit(const qdTool& tool) override
    {
        qdToolVisitor::Visit(tool);
    }

protected:
    virtual void VisitFamily(qdToolClass toolClass, bool isTyped) = 0;
};
} // namespace cadcam
