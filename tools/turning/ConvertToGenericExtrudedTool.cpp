/*
 * Turns a turning tool into one made of two plain extrusions, an insert and a holder. The public
 * function picks the path by the tool's dynamic type: a typed tool goes through Convert, a generic
 * one is copied. Convert checks its input, gets both outlines in one common plane, applies the
 * holder's hand to each and sweeps them to their depths.
 */
#include "tools/turning/ConvertToGenericExtrudedTool.h"

#include "foundation/Require.h"
#include "geometry2d/shaping/qd2dContourTransformationVisitor.h"
#include "qdverifiermath/Rounding.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdTypedExtrudedSolidDefinition.h"
#include "tools/turning/inserts/qdContourTurningTool.h"
#include "tools/turning/outlines/GetCuttingPartContour.h"
#include "tools/turning/outlines/GetHolderContour.h"
#include "tools/turning/qdTypedExtrudedTool.h"

namespace cadcam
{
namespace
{
using Contour = qd2dContour<double>;
using ExtrudedSolid = qdExtrudedSolidDefinition<double>;
using TypedSolid = qdTypedExtrudedSolidDefinition<double>;

/// A left-handed tool is turned by half a turn, a right-handed one mirrored besides.
Contour ApplyHolderHand(const Contour& contour, TypedSolid::Hand hand)
{
    // The point (2, 3) goes to (-2, -3) for a left hand and to (2, -3) otherwise.
    const double x = hand == TypedSolid::Hand::Left ? -1 : 1;
    return qd2dContourTransformationVisitor<double>::Transform(
        contour, qdMatrix<double, 3, 3>({x, 0, 0, 0, -1, 0, 0, 0, 1}));
}

/// The other inserts check their holders when they are made.
void CheckHolder(const qdTypedExtrudedTool& tool)
{
    if (!dynamic_cast<const qdContourTurningTool*>(&tool))
        return;
    try
    {
        // Called only for the exception it throws when the holder is of another kind; the result
        // is dropped.
        GetContourTurningSolidDefinition(tool);
    }
    catch (const misc::qdException& cause)
    {
        throw misc::qdException(
            0, L"An insert with an outline needs a holder with an outline: a qdContourTurningSolidDefinition", &cause);
    }
}

misc::qdAutoPointer<qdGenericExtrudedTool> Convert(const qdTypedExtrudedTool& tool, double profileTolerance)
{
    misc::Require(profileTolerance > kRounding, "cadcam::qdTypedExtrudedToGenericExtrudedConverter::Convert: "
                                                "Profile tolerance must be greater than zero.");

    // Comes before the outlines are built, so that a wrong holder is reported with the message
    // above.
    CheckHolder(tool);
    const TypedSolid& holder = GetTypedExtrudedSolidDefinition(tool.GetHolder().GetSolidDefinition());
    const auto extrude = [&](const Contour& contour, double depth, measures::qdMeasurable::Units units) {
        // The holder's hand applies to the insert as well, or the two would come apart. The sweep
        // is negative: a thickness of 4 gives {0, 0, -4}.
        return ExtrudedSolid({ApplyHolderHand(contour, holder.GetHand())}, profileTolerance, {0, 0, -depth}, 0, units);
    };
    const ExtrudedSolid insertSolid = extrude(GetCuttingPartContour(tool), tool.GetThickness(), tool.GetUnits());
    // The holder's solid keeps the holder's own units, while the insert's takes those of the tool.
    const ExtrudedSolid holderSolid = extrude(GetHolderContour(tool), holder.GetHeight(), holder.GetUnits());
    return misc::MakeAutoPointer<qdGenericExtrudedTool>(
        qdCuttingPartDefinition<double>(insertSolid), qdHolderDefinition<double>(holderSolid), tool.GetUnits());
}
} // namespace

misc::qdAutoPointer<qdGenericExtrudedTool> ConvertToGenericExtrudedTool(const qdTool& tool, double profileTolerance)
{
    if (const auto* insert = dynamic_cast<const qdTypedExtrudedTool*>(&tool))
        return Convert(*insert, profileTolerance);
    if (const auto* generic = dynamic_cast<const qdGenericExtrudedTool*>(&tool))
        return misc::MakeAutoPointer<qdGenericExtrudedTool>(*generic);
    misc::ThrowException("cadcam::TypedToGenericExtrudedConverter::Default: Unsupported tool type.");
}
} // namespace cadcam
