/*
 * Downcasts a solid after a visitor has confirmed its class.
 */
#include "tools/parts/qdCasting2SolidDefinitionChecker.h"

#include "foundation/qdException.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"

#include <string>

namespace cadcam
{
void qdCasting2SolidDefinitionChecker<double>::Refuse(const char* kind, const char* prefix)
{
    const std::string text =
        std::string(prefix) + "Illegal conversion of " + kind + "& to qdRevolvedSolidDefinition& type object";
    misc::ThrowException(text.c_str());
}

const qdRevolvedSolidDefinition<double>& CastToRevolvedSolidDefinition(const qdSolidDefinition<double>& solid)
{
    qdCasting2SolidDefinitionChecker<double> checker;
    // Must come before the cast: `static_cast` checks nothing at run time, and the exception from
    // `Refuse` is what keeps other classes from reaching it.
    solid.AcceptVisitor(checker);
    return static_cast<const qdRevolvedSolidDefinition<double>&>(solid);
}
} // namespace cadcam
