#include "tools/profiles/qdRevolvedProfileCleaning.h"

#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include "geometry2d/split/qd2dContourContinuousSplitter.h"
#include "tools/profiles/qdProfileElements.h"
#include "tools/profiles/qdRevolvedProfileSegments.h"

#include <algorithm>
#include <cmath>

namespace cadcam::qdRevolvedProfileNormalization
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using Elements = Contour::Elements;

constexpr double kRepairTolerance = 1e-5;

double GetDiagonal(const Contour& profile)
{
    const auto box = profile.GetBoundingBox();
    return std::hypot(box.GetWidth(), box.GetHeight());
}

/// A level line that leads away from the axis and back again ends the profile's widest place, unless the profile
/// reaches as far at that height without it.
bool IsOuterEdge(const Elements& elements, Elements::const_iterator line, double tolerance)
{
    const Point start = (*line)->GetStartPoint();
    const Point end = (*line)->GetEndPoint();
    if (std::abs(end.y - start.y) > tolerance || end.x <= start.x + tolerance)
        return false;

    const auto reachesEnd = [&](const Contour::Element& element)
    {
        const auto box = element->GetBoundingBox();
        return element != *line && element != *std::next(line) && box.GetMinY() <= end.y + tolerance &&
               end.y <= box.GetMaxY() + tolerance && box.GetMaxX() >= end.x - tolerance;
    };
    return std::ranges::none_of(elements, reachesEnd);
}

bool DoElementsOverlap(const Contour::Element& a, const Contour::Element& b, double tolerance)
{
    const auto* lineA = dynamic_cast<const qd2dLine<double>*>(a.Get());
    const auto* lineB = dynamic_cast<const qd2dLine<double>*>(b.Get());
    return lineA && lineB && LinesOverlap(*lineA, *lineB, tolerance);
}

/// Replaces an element and the one after it by the line that bridges them, if any, and returns where to look for the
/// next spike. When the rest isn't allowed, the two stay.
template <class IsAllowed>
Elements::iterator RemoveSpike(
    Elements& elements, Elements::iterator first, double tolerance, const IsAllowed& isAllowed)
{
    const auto second = std::next(first);
    const auto after = std::next(second);
    Elements spike;
    spike.splice(spike.end(), elements, first, after);

    const Point start = spike.front()->GetStartPoint();
    const Point end = spike.back()->GetEndPoint();
    const bool hasBridge = !ArePointsWithin(start, end, tolerance);
    const auto joint = hasBridge ? elements.insert(after, MakeProfileLine(start, end)) : after;
    if (isAllowed())
        return hasBridge || joint == elements.begin() ? joint : std::prev(joint);

    if (hasBridge)
        elements.erase(joint);
    elements.splice(after, spike);
    return second;
}

/// Among starts that are equally near to the axis, the height decides.
template <class IsPreferred>
Elements::const_iterator FindLeftStart(const Contour& contour, double tolerance, const IsPreferred& isPreferred)
{
    const Elements& elements = contour.GetElements();
    auto best = elements.begin();
    for (auto element = elements.begin(); element != elements.end(); ++element)
    {
        const Point start = (*element)->GetStartPoint();
        const Point bestStart = (*best)->GetStartPoint();
        const double step = start.x - bestStart.x;
        if (step < -tolerance || (std::abs(step) <= tolerance && isPreferred(start.y, bestStart.y)))
            best = element;
    }
    return best;
}

Elements::const_iterator FindUpperStartElement(const Contour& contour, double tolerance)
{
    return FindLeftStart(contour, tolerance, [tolerance](double y, double bestY) { return y >= bestY - tolerance; });
}

template <class FindStart>
bool RotateToStart(Contour& contour, double tolerance, const FindStart& findStart)
{
    if (contour.IsEmpty() || !IsClosedWithin(contour, tolerance))
        return false;
    Elements& elements = contour.GetElements();
    elements.splice(elements.end(), elements, elements.begin(), findStart(contour, tolerance));
    return true;
}
} // namespace

void CleanProfile(Contour& profile, double tolerance, qdSpikes spikes)
{
    if (ContainsNestedGeometry(profile))
        profile = qd2dContourFlattener<double>::Flatten(profile);
    if (HasDegeneratedSegments(profile, tolerance))
        CloseGapsInPlace(profile, tolerance);
    RemoveOverlappingLines(profile, tolerance, spikes);
    profile = MergeSegments(profile, tolerance);

    const auto isShort = [tolerance](const Contour::Element& element) { return element->GetLength() <= tolerance; };
    if (std::ranges::any_of(profile.GetElements(), isShort))
        CloseGapsInPlace(profile, tolerance);
}

void RemoveOverlappingLines(Contour& profile, double tolerance, qdSpikes spikes)
{
    constexpr double kAllowedLoss = 2e-5;
    if (ContainsNestedGeometry(profile))
        profile = qd2dContourFlattener<double>::Flatten(profile);
    Elements& elements = profile.GetElements();
    if (elements.size() < 2)
        return;

    const bool wasContinuous = profile.IsValid(0);
    const double smallestDiagonal = GetDiagonal(profile) - kAllowedLoss;
    const bool removesAll = spikes == qdSpikes::RemoveAll;
    const auto isSpike = [&](Elements::const_iterator line)
    {
        return DoElementsOverlap(*line, *std::next(line), tolerance) &&
               (removesAll || !IsOuterEdge(elements, line, tolerance));
    };
    const auto isAllowed = [&]
    { return removesAll || (!elements.empty() && GetDiagonal(profile) >= smallestDiagonal); };

    for (auto line = elements.begin(); line != elements.end() && std::next(line) != elements.end();)
        line = isSpike(line) ? RemoveSpike(elements, line, tolerance, isAllowed) : std::next(line);

    if (wasContinuous && !profile.IsValid(0))
        CloseGapsInPlace(profile, std::max(tolerance, kRepairTolerance));
}

bool LinesOverlap(const qd2dLine<double>& a, const qd2dLine<double>& b, double tolerance)
{
    const auto isNear = [tolerance](const Point& point, const qd2dLine<double>& line)
    { return qdMinSquaredDistance::CalculateToLine(point, line).squaredDistance < tolerance * tolerance; };
    const auto liesOn = [&isNear](const qd2dLine<double>& line, const qd2dLine<double>& other)
    { return isNear(line.GetStartPoint(), other) && isNear(line.GetEndPoint(), other); };
    if (!liesOn(b, a) && !liesOn(a, b))
        return false;

    const auto box = a.GetBoundingBox();
    const auto isBeside = [&](const Point& point)
    {
        return (point.x >= box.GetMinX() - tolerance && point.x <= box.GetMaxX() + tolerance) ||
               (point.y >= box.GetMinY() - tolerance && point.y <= box.GetMaxY() + tolerance);
    };
    return isBeside(b.GetStartPoint()) || isBeside(b.GetEndPoint());
}

void CloseGapsInPlace(Contour& profile, double tolerance)
{
    profile = qd2dContourGapCloser::CloseGaps(profile, tolerance, true);
}

std::vector<Contour> SplitIntoParts(const Contour& profile, double tolerance)
{
    Contour cleaned = profile;
    CleanProfile(cleaned, tolerance);
    std::vector<Contour> parts;
    if (!cleaned.IsEmpty())
        for (const auto& piece : qd2dContourContinuousSplitter<double>::Split(cleaned, tolerance))
            parts.push_back(std::move(*piece));
    return parts;
}

bool RotateToLowerLeftStart(Contour& contour, double tolerance)
{
    return RotateToStart(contour, tolerance, FindStartElement);
}

bool RotateToUpperLeftStart(Contour& contour, double tolerance)
{
    return RotateToStart(contour, tolerance, FindUpperStartElement);
}

void StartAtAxis(Contour& profile, double tolerance)
{
    RotateToLowerLeftStart(profile, tolerance);
    auto& elements = profile.GetElements();
    while (!elements.empty() && IsLineOnAxis(*elements.front(), tolerance))
        elements.pop_front();
    while (!elements.empty() && IsLineOnAxis(*elements.back(), tolerance))
        elements.pop_back();
}

Elements::const_iterator FindStartElement(const Contour& contour, double tolerance)
{
    return FindLeftStart(contour, tolerance, [tolerance](double y, double bestY) { return y <= bestY + tolerance; });
}
} // namespace cadcam::qdRevolvedProfileNormalization
