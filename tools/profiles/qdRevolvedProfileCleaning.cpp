/*
 * Turns a profile into a plain chain of elements and chooses where a closed one starts. In the
 * clean-up, flattening comes first because the spike search compares neighbours in the top list
 * only. For the start, one search serves both the lowest and the highest place by means of a sign,
 * and one rotation takes either search as a function pointer.
 */
#include "tools/profiles/qdRevolvedProfileCleaning.h"

#include "geometry2d/qd2dLine.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <cmath>

namespace cadcam::qdRevolvedProfileNormalization
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;

// Merges two neighbouring lines if the second runs back: (0, 0) to (10, 0) and on to (4, 0)
// becomes (0, 0) to (4, 0). The last element isn't compared with the first.
void RemoveSpikes(Contour& contour, double tolerance)
{
    auto& elements = contour.GetElements();
    for (auto line = elements.begin(); line != elements.end() && std::next(line) != elements.end();)
    {
        const auto back = std::next(line);
        const Point there = (*line)->GetEndPoint() - (*line)->GetStartPoint();
        const Point away = (*back)->GetEndPoint() - (*back)->GetStartPoint();
        // The cross product divided by the length of the first line is the distance of the second
        // one's end from it, so the tolerance is a length here.
        const bool runsBack = IsLine(**line) && IsLine(**back) && Dot(there, away) < 0 &&
                              std::abs(Cross(there, away)) <= tolerance * Length(there);
        if (!runsBack)
        {
            ++line;
            continue;
        }
        *line = misc::MakeAutoPointer<qd2dLine<double>>((*line)->GetStartPoint(), (*back)->GetEndPoint());
        elements.erase(back);
        // The merged line may run back over the one before it, so the check goes back a step.
        if (line != elements.begin())
            --line;
    }
}

ProfilePlace FindLeftmost(const Contour& contour, double tolerance, int upwards)
{
    const auto& elements = contour.GetElements();
    auto best = elements.begin();
    for (auto element = elements.begin(); element != elements.end(); ++element)
    {
        const Point step = (*element)->GetStartPoint() - (*best)->GetStartPoint();
        // Compares with the best so far: if `upwards` is -1, a start at (0, 0) replaces one at (0,
        // 5), since -1 * -5 = 5. Allowing for the tolerance lets the later one win a tie.
        if (step.x < -tolerance || (std::abs(step.x) <= tolerance && upwards * step.y >= -tolerance))
            best = element;
    }
    return best;
}

bool RotateTo(Contour& contour, double tolerance, ProfilePlace (*find)(const Contour&, double))
{
    // Emptiness is tested first because `IsClosedWithinTolerance` throws for an empty contour.
    // Rotating an open one would put its distant ends next to each other inside the chain.
    if (contour.IsEmpty() || !IsClosedWithinTolerance(contour, tolerance))
        return false;
    auto& elements = contour.GetElements();
    elements.splice(elements.end(), elements, elements.begin(), find(contour, tolerance));
    return true;
}
} // namespace

void CleanUpProfile(Contour& contour, double tolerance, bool removesSpikes)
{
    contour = qd2dContourFlattener<double>::Flatten(contour);
    if (removesSpikes)
        RemoveSpikes(contour, tolerance);
    contour = qd2dContourGapCloser::CloseGaps(contour, tolerance, true);
    qdParallelSegmentsEliminator::Eliminate(contour, tolerance);
}

bool IsClosedWithinTolerance(const Contour& contour, double tolerance)
{
    if (contour.IsEmpty())
        throw qdcadcamException(Error::EmptyContour);
    return contour.IsValid(tolerance) && Length(contour.GetEndPoint() - contour.GetStartPoint()) <= tolerance;
}

ProfilePlace FindStartElement(const Contour& contour, double tolerance)
{
    return FindLeftmost(contour, tolerance, -1);
}

ProfilePlace FindUpperStartElement(const Contour& contour, double tolerance)
{
    return FindLeftmost(contour, tolerance, 1);
}

bool RotateToStartElement(Contour& contour, double tolerance)
{
    return RotateTo(contour, tolerance, FindStartElement);
}

bool RotateToUpperStartElement(Contour& contour, double tolerance)
{
    return RotateTo(contour, tolerance, FindUpperStartElement);
}
} // namespace cadcam::qdRevolvedProfileNormalization
