/*
 * Holds the outline of a revolved tool as four contours, for cutting part, shaft, arbor and
 * holder, and joins them on request. The shaft parts of a generic tool are offset and joined one
 * by one, while any other tool is drawn whole and then split at its flute length. The constructor
 * does all this work; the later methods only read the stored parts and pick them by mask.
 */
#include "tools/approximation/qdRevolvedToolApproximation.h"

#include "geometry2d/qd2dLine.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/shaping/qd2dTranslator.h"
#include "geometry2d/split/qd2dContourSplit.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/approximation/DrawRevolvedTool.h"
#include "tools/approximation/qdRevolvedToolApproximationHelpers.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"
#include "tools/revolved/qdGenericRevolvedTool.h"

#include <string>

namespace cadcam
{
namespace
{
using Contour = qd2dContour<double>;

void AddToProfile(Contour& profile, const Contour& part)
{
    using namespace qdRevolvedProfileNormalization;
    AddProfile(profile, part, kProfileTolerance);
}

/// The profile of a part that starts at the height; empty when the part isn't revolved.
Contour ApproximatePart(
    const qdToolPartDefinition<double>& part, double height, double chordTolerance, double profileTolerance)
{
    const auto* solid = dynamic_cast<const qdRevolvedSolidDefinition<double>*>(&part.GetSolidDefinition());
    if (!solid)
        return {};
    return qd2dTranslator::Translate(
        qdRevolvedToolApproximationHelpers::ApproximateContour(solid->GetProfile(), chordTolerance, profileTolerance),
        {0, height});
}

Contour JoinShaftParts(const qdGenericRevolvedTool::PositionedParts& parts, const char* kind, double chordTolerance,
    double profileTolerance)
{
    Contour joined;
    int number = 0;
    for (const auto& [part, height] : parts)
    {
        ++number;
        try
        {
            AddToProfile(joined, ApproximatePart(*part, height, chordTolerance, profileTolerance));
        }
        catch (const qdcadcamException& failure)
        {
            // This also covers a part whose own offset profile falls apart. If the second cutting
            // part fails, the message names "Shaft: CuttingPart: 2"; errors with another code pass
            // through unchanged.
            if (failure.GetCode() != Error::ContoursNotConnected)
                throw;
            const std::string place = std::string("Shaft: ") + kind + ": " + std::to_string(number);
            throw misc::qdException(Error::ContoursNotConnected,
                misc::qdstring(("Could not connect passed contours (" + place + ")").c_str()));
        }
    }
    return joined;
}

/// Shares an outline out at the flute length. What lies along that height belongs to the cutting part.
void Split(const Contour& outline, double fluteLength, Contour& cutting, Contour& nonCutting)
{
    // Twice the width carries the cut past the outermost point: an outline that reaches from the
    // axis to x = 10 is cut from 0 to 20.
    const qd2dLine<double> cut({0, fluteLength}, {2 * outline.GetBoundingBox().GetWidth(), fluteLength});
    intersect::qd2dContourSplit<double> split(nonCutting, cutting, cut, intersect::ImpossibleSplitOption::AddToSecond);
    outline.AcceptVisitor(split);
}
} // namespace

qdRevolvedToolApproximation<double>::qdRevolvedToolApproximation(
    const qdRevolvedTool& tool, double chordTolerance, double profileTolerance)
{
    // These names must follow the bit order of the mask, because BuildProfile finds a part by its
    // index.
    auto& [cutting, nonCutting, arbor, holder] = m_parts;
    if (const auto* genericTool = dynamic_cast<const qdGenericRevolvedTool*>(&tool))
    {
        cutting = JoinShaftParts(genericTool->GetCuttingParts(), "CuttingPart", chordTolerance, profileTolerance);
        nonCutting =
            JoinShaftParts(genericTool->GetNonCuttingParts(), "NonCuttingPart", chordTolerance, profileTolerance);
    }
    else
        Split(DrawRevolvedTool(tool, profileTolerance), tool.GetFluteLength(), cutting, nonCutting);

    // Arbor and holder are placed from this height, not from 0: with a bottom of -2 and a shoulder
    // length of 30, the arbor starts at 28.
    const double bottom = qdRevolvedToolApproximationHelpers::GetBottom(tool);
    arbor = ApproximatePart(tool.GetArbor(), bottom + tool.GetShoulderLength(), chordTolerance, profileTolerance);
    holder = ApproximatePart(tool.GetHolder(), bottom + tool.GetOverallLength(), chordTolerance, profileTolerance);
}

Contour qdRevolvedToolApproximation<double>::GetProfile(std::uint32_t partMask) const
{
    Contour profile;
    BuildProfile(profile, partMask);
    return profile;
}

qd2dPolyLine<double> qdRevolvedToolApproximation<double>::GetProfilePolyline(
    std::uint32_t partMask, double chordTolerance) const
{
    // Arcs that the constructor kept become lines here, so this chord tolerance is independent of
    // the one given there.
    return qd2dGeometryPolygonizer<double>::Polygonize(GetProfile(partMask), chordTolerance);
}

Contour qdRevolvedToolApproximation<double>::GetProfileOfLoweredParts(std::uint32_t partMask) const
{
    Contour profile;
    double topBelow = 0;
    for (const std::uint32_t part : {kCuttingPart, kNonCuttingPart, kArborPart, kHolderPart})
    {
        const Contour contour = GetProfile(part);
        if (partMask & part)
            AddToProfile(profile, qd2dTranslator::Translate(contour, {0, -topBelow}));
        // Taken from the unmoved part, even if the mask leaves it out: with a cutting part up to
        // 20 and a shaft from 20 to 50, the shaft alone comes out from 0 to 30. An empty part has
        // no box to ask and counts as 0.
        topBelow = contour.IsEmpty() ? 0 : contour.GetBoundingBox().GetMaxY();
    }
    return profile;
}

void qdRevolvedToolApproximation<double>::BuildProfile(Contour& profile, std::uint32_t partMask) const
{
    // Bit i selects m_parts[i], so a mask of 5 joins parts 0 and 2. The profile isn't cleared
    // first; GetProfile passes in an empty one.
    for (std::size_t i = 0; i < m_parts.size(); ++i)
        if (partMask >> i & 1)
            AddToProfile(profile, m_parts[i]);
}
} // namespace cadcam
