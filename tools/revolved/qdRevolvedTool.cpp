/*
 * Rejects revolved tools whose holder or arbor has a bad profile. The constructor runs the same
 * two static checks that are open to callers, each pairing its part with a validation class and
 * thus with errors of its own.
 */
#include "tools/revolved/qdRevolvedTool.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/qdToolChecks.h"
#include "tools/revolved/qdToolPartProfileValidation.h"

namespace cadcam
{
namespace
{
/// Only revolved solids have a profile to check.
void ValidateProfile(const qdSolidDefinition<double>& solid, const qdToolPartProfileValidation& validation)
{
    if (const auto* revolved = dynamic_cast<const qdRevolvedSolidDefinition<double>*>(&solid))
        validation.Validate(revolved->GetProfile());
}
} // namespace

qdRevolvedTool::qdRevolvedTool(
    const qdHolderDefinition<double>& holder, const qdArborDefinition<double>& arbor, Units units)
    : qdToolFamily(holder, arbor, units)
{
    // The holder goes first, so its error is the one reported when both parts are bad.
    CheckTool(Error::InvalidRevolvedTool,
        [&]
        {
            ValidateHolder(holder);
            ValidateArbor(arbor);
        });
}

void qdRevolvedTool::ValidateHolder(const qdHolderDefinition<double>& holder)
{
    ValidateProfile(holder.GetSolidDefinition(), qdHolderValidation());
}

void qdRevolvedTool::ValidateArbor(const qdArborDefinition<double>& arbor)
{
    ValidateProfile(arbor.GetSolidDefinition(), qdArborValidation());
}
} // namespace cadcam
