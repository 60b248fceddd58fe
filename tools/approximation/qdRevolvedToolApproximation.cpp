#include "tools/approximation/qdRevolvedToolApproximation.h"

#include "foundation/qdException.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/shaping/qd2dTranslator.h"
#include "geometry2d/split/qd2dContourSplit.h"
#include "tools/approximation/qdRevolvedToolApproximationHelpers.h"
#include "tools/parts/qdArborDefinition.h"
#include "tools/parts/qdHolderDefinition.h"
#include "tools/parts/qdRevolvedSolidExtractor.h"
#include "tools/profiles/qdRevolvedProfileCleaning.h"
#include "tools/profiles/qdRevolvedProfileComposition.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"
#include "tools/qdToolCaster.h"
#include "tools/revolved/qdTypedRevolvedTool.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
constexpr double kEpsilon = 1e-12;
constexpr double kProfileTolerance = 1e-5;

bool IsRevolved(const qdToolPartDefinition<double>& part)
{
    return dynamic_cast<const qdRevolvedSolidDefinition<double>*>(&part.GetSolidDefinition());
}

qd2dContour<double> GetLifted(const qd2dContour<double>& contour, double height)
{
    return qd2dTranslator::Translate(contour, {0, height});
}
} // namespace

using Contour = qd2dContour<double>;
using Point = qdTPoint2d<double>;

qdRevolvedToolApproximation<double>::qdRevolvedToolApproximation(
    const qdTool& tool, double chordTolerance, double profileTolerance)
    : m_tool(tool), m_chordTolerance(chordTolerance), m_profileTolerance(profileTolerance)
{
    const double bottom = qdRevolvedToolApproximationHelpers::GetBottom(tool);
    if (IsRevolved(tool.GetArbor()))
        m_arborContour = ApproximatePartContour(tool.GetArbor(), bottom + tool.GetShoulderLength());
    if (IsRevolved(tool.GetHolder()))
        m_holderContour = ApproximatePartContour(tool.GetHolder(), bottom + tool.GetOverallLength());
}

Contour qdRevolvedToolApproximation<double>::GetProfile(std::uint32_t partMask) const
{
    Contour profile;
    BuildProfile(profile, partMask);
    qdRevolvedProfileNormalization::Normalize(profile, kProfileTolerance);
    return profile;
}

qd2dPolyLine<double> qdRevolvedToolApproximation<double>::GetProfilePolyline(
    std::uint32_t partMask, double chordTolerance) const
{
    return qd2dGeometryPolygonizer<double>::Polygonize(GetProfile(partMask), chordTolerance);
}

Contour qdRevolvedToolApproximation<double>::GetProfileOfLoweredParts(std::uint32_t partMask) const
{
    Contour profile;
    double topBelow = 0;
    for (const std::uint32_t part : {kCuttingPart, kNonCuttingPart, kArborPart, kHolderPart})
    {
        Contour contour;
        BuildProfile(contour, part);
        if (partMask & part)
            profile.AddGeometries(GetLifted(contour, -topBelow));
        topBelow = contour.IsEmpty() ? 0 : contour.GetBoundingBox().GetMaxY();
    }
    qdRevolvedProfileNormalization::Normalize(profile, kProfileTolerance);
    return profile;
}

void qdRevolvedToolApproximation<double>::BuildProfile(Contour& profile, std::uint32_t partMask) const
{
    if (partMask & kCuttingPart)
        AddToProfile(profile, GetFirstProfileDefinition());
    if (partMask & kNonCuttingPart)
        AddToProfile(profile, GetSecondProfileDefinition());
    if (partMask & kArborPart)
        AddToProfile(profile, m_arborContour);
    if (partMask & kHolderPart)
        AddToProfile(profile, m_holderContour);
}

double qdRevolvedToolApproximation<double>::GetReducedRadius(double diameter, const char* errorText) const
{
    const double radius = diameter / 2 - m_profileTolerance;
    if (!(radius > kEpsilon))
        misc::ThrowException(errorText);
    return radius;
}

Contour::Element qdRevolvedToolApproximation<double>::MakeLine(const Point& start, const Point& end)
{
    if (std::hypot(end.x - start.x, end.y - start.y) <= kEpsilon)
        return {};
    return misc::MakeAutoPointer<qd2dLine<double>>(start, end);
}

void qdRevolvedToolApproximation<double>::AddIfNotEmpty(Contour& contour, const Contour::Element& element)
{
    if (element)
        contour.AddGeometry(element);
}

Point qdRevolvedToolApproximation<double>::ExtendToFluteLength(Contour& contour, const Point& last) const
{
    const Point end{last.x, std::max(last.y, m_tool.GetFluteLength())};
    AddIfNotEmpty(contour, MakeLine(last, end));
    return end;
}

Contour qdRevolvedToolApproximation<double>::BuildShank(const Point& last) const
{
    const qdTypedRevolvedTool& tool = qdToolCaster::CastToTypedRevolvedTool(m_tool);
    Contour shank;
    Point end = last;
    if (tool.HasDistinctShoulder())
    {
        const auto& shoulder = tool.GetShoulderDefinition();
        const double radius = std::max(0.0, shoulder.GetShoulderDiameter() / 2 - m_profileTolerance);
        const Point top = ExtendToFluteLength(shank, last);
        end = {radius, std::max(top.y, shoulder.GetShoulderBaseLength())};
        AddIfNotEmpty(shank, MakeLine(top, end));
    }
    AddIfNotEmpty(shank, MakeLine(end, {end.x, std::max(end.y, m_tool.GetShoulderLength())}));
    qdRevolvedProfileNormalization::CleanProfile(shank, kProfileTolerance);
    return shank;
}

void qdRevolvedToolApproximation<double>::SplitProfile(
    const Contour& outline, Contour& cutting, Contour& nonCutting) const
{
    const double fluteLength = m_tool.GetFluteLength();
    const qd2dLine<double> cut({0, fluteLength}, {2 * outline.GetBoundingBox().GetWidth(), fluteLength});
    intersect::qd2dContourSplit<double> split(nonCutting, cutting, cut, intersect::ImpossibleSplitOption::AddToSecond);
    outline.AcceptVisitor(split);
}

Contour qdRevolvedToolApproximation<double>::ApproximatePartContour(
    const qdToolPartDefinition<double>& part, double height) const
{
    qdRevolvedSolidExtractor<double> extractor;
    part.GetSolidDefinition().AcceptVisitor(extractor);
    const Contour& profile = extractor.GetSolid().GetProfile();
    return GetLifted(
        qdRevolvedToolApproximationHelpers::ApproximateContour(profile, m_chordTolerance, m_profileTolerance), height);
}

void qdRevolvedToolApproximation<double>::AddToProfile(Contour& profile, const Contour& part)
{
    qdRevolvedProfileComposition::AddProfile(profile, part, kProfileTolerance);
}
} // namespace cadcam
