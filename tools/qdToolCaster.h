#pragma once

#include "tools/qdToolFamilyVisitor.h"

namespace cadcam
{
class qdTypedRevolvedTool;

namespace qdToolCaster
{
/// Lets the 25 typed revolved kinds pass and throws `misc::qdException` for all others.
class QD_API qdCasting2TypedRevolvedChecker : public qdToolFamilyVisitor
{
public:
    using qdToolFamilyVisitor::Visit;
    void Visit(const qdTool&) override;
    void Default() override;

protected:
    void VisitFamily(qdToolClass toolClass, bool isTyped) override;
};

/// The same tool as its typed class; throws `misc::qdException` when it is of another.
QD_API const qdTypedRevolvedTool& CastToTypedRevolvedTool(const qdTool& tool);
} // namespace qdToolCaster
} // namespace cadcam
