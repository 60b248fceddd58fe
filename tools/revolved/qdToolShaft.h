#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdMeasurable.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "tools/parts/qdToolPartDefinitionVisitor.h"

#include <list>

/// The body of a revolved tool that is put together from cutting and non-cutting parts. They stand on each other from
/// the tip upwards; the profile of each starts at its own height 0.
namespace cadcam::qdToolShaft
{
using Shaft = std::list<misc::qdAutoPointer<qdToolPartDefinition<double>>>;

struct PositionedPart
{
    misc::qdAutoPointer<const qdToolPartDefinition<double>> part;
    double height; ///< at which the part's profile has its 0
};

/// What a shaft measures, in the tool's frame.
struct Measures
{
    qd3dBoundingBox<double> cuttingBox;
    qd3dBoundingBox<double> nonCuttingBox;
    double maxCuttingDiameter = 0;
    double bottom = 0; ///< the lowest point, 0 for an empty shaft
};

/// All throw a `qdcadcamException` for a part of another kind or with a bad profile.
QD_API bool IsCuttingPart(const qdToolPartDefinition<double>& part);
QD_API Shaft CopyValidated(const Shaft& shaft); ///< a list of the same parts
QD_API Shaft Clone(const Shaft& shaft);         ///< a list of copies
QD_API Shaft MakeShaft(
    const qdCuttingPartDefinition<double>& cuttingPart, const qdNonCuttingPartDefinition<double>& nonCuttingPart);

/// They refer to the parts of the shaft, not to copies.
QD_API std::list<PositionedPart> GetPositionedParts(const Shaft& shaft);
QD_API std::list<PositionedPart> GetCuttingParts(const Shaft& shaft);
QD_API std::list<PositionedPart> GetNonCuttingParts(const Shaft& shaft);

QD_API Measures Measure(const Shaft& shaft);

/// Converts all parts.
QD_API void SetUnits(const Shaft& shaft, measures::qdMeasurable::Units units, bool keepValues);
} // namespace cadcam::qdToolShaft
