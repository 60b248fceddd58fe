/*
 * Builds, checks, copies and measures a tool body kept as a list of part pointers, ordered from
 * the tip up. Heights aren't stored: GetPositionedParts adds them up from the parts' boxes on each
 * call, and the measures and the lists by kind start from it. IsCuttingPart decides the kind for
 * the other functions and throws for parts that don't belong in a shaft.
 */
#include "tools/revolved/qdToolShaft.h"

#include "qdverifiermath/qdcadcamError.h"
#include "tools/parts/qdCasting2SolidDefinitionChecker.h"
#include "tools/parts/qdRevolvedSolidExtractor.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdTool.h"
#include "tools/qdToolChecks.h"
#include "tools/revolved/qdToolPartProfileValidation.h"

#include <algorithm>

namespace cadcam::qdToolShaft
{
namespace
{
using Part = qdToolPartDefinition<double>;
using CuttingPart = qdCuttingPartDefinition<double>;
using NonCuttingPart = qdNonCuttingPartDefinition<double>;

void Validate(const Part& part)
{
    // Asked first, so that a part of a wrong kind throws before its solid is visited.
    const bool isCutting = IsCuttingPart(part);
    qdRevolvedSolidExtractor<double> extractor;
    part.GetSolidDefinition().AcceptVisitor(extractor);
    const auto& profile = extractor.GetSolid().GetProfile();
    if (isCutting)
        qdCuttingPartValidation().Validate(profile);
    else
        qdNonCuttingPartValidation().Validate(profile);
}

std::list<PositionedPart> GetPartsOfKind(const Shaft& shaft, bool isCutting)
{
    auto parts = GetPositionedParts(shaft);
    // Filtering follows positioning because the parts left out still lift those above them: with
    // heights 10, 20 and 5 in the order cutting, non-cutting, cutting, the cutting parts stay at 0
    // and 30.
    parts.remove_if([&](const PositionedPart& part) { return IsCuttingPart(*part.part) != isCutting; });
    return parts;
}
} // namespace

bool IsCuttingPart(const Part& part)
{
    CheckToolValue(!dynamic_cast<const qdHolderDefinition<double>*>(&part), Error::HolderInShaft);
    CheckToolValue(!dynamic_cast<const qdArborDefinition<double>*>(&part), Error::ArborInShaft);
    const bool isCutting = dynamic_cast<const CuttingPart*>(&part);
    CheckToolValue(isCutting || dynamic_cast<const NonCuttingPart*>(&part), Error::UnknownToolPart);
    return isCutting;
}

Shaft CopyValidated(const Shaft& shaft)
{
    for (const auto& part : shaft)
        Validate(*part);
    return shaft;
}

Shaft Clone(const Shaft& shaft)
{
    Shaft clone;
    for (const auto& part : shaft)
    {
        // The casts need no test of their own, since IsCuttingPart has proved the kind or thrown.
        if (IsCuttingPart(*part))
            clone.push_back(misc::MakeAutoPointer<CuttingPart>(static_cast<const CuttingPart&>(*part)));
        else
            clone.push_back(misc::MakeAutoPointer<NonCuttingPart>(static_cast<const NonCuttingPart&>(*part)));
    }
    return clone;
}

Shaft MakeShaft(const CuttingPart& cuttingPart, const NonCuttingPart& nonCuttingPart)
{
    return CopyValidated(
        {misc::MakeAutoPointer<CuttingPart>(cuttingPart), misc::MakeAutoPointer<NonCuttingPart>(nonCuttingPart)});
}

std::list<PositionedPart> GetPositionedParts(const Shaft& shaft)
{
    std::list<PositionedPart> parts;
    double top = 0;
    for (const auto& part : shaft)
    {
        parts.push_back({part, top});
        const auto box = part->GetSolidDefinition().GetBoundingBox();
        // The next part stands on the top of this profile, whatever lies below its 0: z from -1 to
        // 10 lifts it by 10, not 11. A part without a box lifts nothing.
        if (box.IsInitialized())
            top += box.GetMaximum().z;
    }
    return parts;
}

std::list<PositionedPart> GetCuttingParts(const Shaft& shaft)
{
    return GetPartsOfKind(shaft, true);
}

std::list<PositionedPart> GetNonCuttingParts(const Shaft& shaft)
{
    return GetPartsOfKind(shaft, false);
}

Measures Measure(const Shaft& shaft)
{
    Measures measures;
    for (const auto& [part, height] : GetPositionedParts(shaft))
    {
        const bool isCutting = IsCuttingPart(*part);
        const auto& solid = part->GetSolidDefinition();
        const auto box = solid.GetBoundingBox();
        // An empty part adds nothing, though its kind was checked.
        if (!box.IsInitialized())
            continue;

        const qdTPoint3d<double> up{0, 0, height};
        (isCutting ? measures.cuttingBox : measures.nonCuttingBox)
            .Extend({box.GetMinimum() + up, box.GetMaximum() + up});
        // Only cutting parts count, so a wider shank leaves the tool diameter alone.
        if (isCutting)
            measures.maxCuttingDiameter =
                std::max(measures.maxCuttingDiameter, 2 * CastToRevolvedSolidDefinition(solid).GetMaxRadius());
    }

    auto box = measures.cuttingBox;
    box.Extend(measures.nonCuttingBox);
    if (box.IsInitialized())
        measures.bottom = box.GetMinimum().z;
    return measures;
}

// Changes the parts themselves although the list is const, so everyone who shares them sees it;
// qdGenericRevolvedTool::Scale passes a clone.
void SetUnits(const Shaft& shaft, measures::qdMeasurable::Units units, bool keepValues)
{
    for (const auto& part : shaft)
        part->SetUnits(units, keepValues);
}
} // namespace cadcam::qdToolShaft
