/*
 * Casts a tool to the typed revolved class after a visitor has checked its kind. The check reports
 * failure only by throwing, so a visit that returns means that the tool has passed.
 */
#include "tools/qdToolCaster.h"

#include "foundation/qdException.h"
#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam::qdToolCaster
{
void qdCasting2TypedRevolvedChecker::Visit(const qdTool&)
{
    misc::ThrowException("cadcam::qdToolCaster::qdCasting2TypedRevolvedChecker::Visit: "
                         "Illegal casting of qdTool& to qdTypedRevolvedTool& type object");
}

void qdCasting2TypedRevolvedChecker::Default()
{
    misc::ThrowException("cadcam::qdToolCaster::qdCasting2TypedRevolvedChecker::Default: "
                         "qdCasting2TypedRevolvedChecker: illegal casting");
}

void qdCasting2TypedRevolvedChecker::VisitFamily(qdToolClass toolClass, bool isTyped)
{
    if (toolClass != qdToolClass::Revolved || !isTyped)
        Default();
}

const qdTypedRevolvedTool& CastToTypedRevolvedTool(const qdTool& tool)
{
    qdCasting2TypedRevolvedChecker checker;
    // Must come before the cast: `static_cast` tests nothing at run time, and a tool of another
    // kind leaves here by exception.
    tool.AcceptVisitor(checker);
    return static_cast<const qdTypedRevolvedTool&>(tool);
}
} // namespace cadcam::qdToolCaster
