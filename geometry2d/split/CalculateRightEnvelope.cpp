#include "geometry2d/split/CalculateRightEnvelope.h"

#include "geometry2d/booleans/TraceBorder.h"
#include "geometry2d/fitting/qd2dArcMerger.h"
#include "geometry2d/measure/GetXAtHeight.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"
#include "geometry2d/split/qdSplitGeometries.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using Element = Contour::Element;
using Elements = std::vector<Element>;

double GetRise(const Element& piece)
{
    return piece->GetEndPoint().y - piece->GetStartPoint().y;
}

bool IsRising(const Element& piece)
{
    return GetRise(piece) > kRounding;
}

/// What lies left of a rising piece, counter-clockwise round each part of it, from its lowest place on the left.
std::vector<Contour> TraceShadows(const Elements& rising, const qd2dBoundingBox<double>& box)
{
    constexpr double kTolerance = 1e-10;
    const double left = box.GetMinX() - 1;
    Elements lines = rising;
    const auto addLine = [&lines](const Point& start, const Point& end)
    { lines.push_back(misc::MakeAutoPointer<qd2dLine<double>>(start, end)); };
    addLine({left, box.GetMaxY()}, {left, box.GetMinY()});
    for (const Element& piece : rising)
        for (const Point& end : {piece->GetStartPoint(), piece->GetEndPoint()})
            addLine({left, end.y}, end);

    const Elements pieces = qdSplitGeometries::Split(lines, kTolerance);
    const auto isInside = [&](const Point& point)
    {
        const auto isLeftOf = [&point](const Element& piece)
        {
            return IsRising(piece) && piece->GetStartPoint().y < point.y && point.y <= piece->GetEndPoint().y &&
                   GetXAtHeight(*piece, point.y) > point.x;
        };
        return point.x > left && std::ranges::any_of(pieces, isLeftOf);
    };
    return TraceBorder(pieces, isInside, kTolerance);
}

void PrependLevelParts(Elements level, Contour& envelope)
{
    const auto leadsToStart = [&](const Element& part)
    { return IsSamePoint(part->GetEndPoint(), envelope.GetStartPoint()); };
    for (auto part = std::ranges::find_if(level, leadsToStart); part != level.end();
         part = std::ranges::find_if(level, leadsToStart))
    {
        envelope.GetElements().push_front(*part);
        level.erase(part);
    }
}
} // namespace

Contour CalculateRightEnvelope(const Contour& contour)
{
    Elements rising;
    Elements level;
    const Contour parts = qd2dGeometryYMonotoneSplitter<double>::Split(contour);
    for (const Element& part : parts.GetElements())
        if (IsRising(part))
            rising.push_back(part);
        else if (GetRise(part) >= -kRounding && part->GetLength() > kRounding)
            level.push_back(part);
    if (rising.empty())
        return {};

    std::vector<Contour> shadows = TraceShadows(rising, contour.GetBoundingBox());
    std::ranges::sort(shadows, {}, [](const Contour& shadow) { return shadow.GetStartPoint().y; });
    Contour envelope;
    for (Contour& shadow : shadows)
    {
        auto& border = shadow.GetElements();
        border.erase(border.begin(), std::ranges::find_if(border, IsRising));
        while (!IsRising(border.back()))
            border.pop_back();
        envelope.AddGeometries(shadow);
    }
    PrependLevelParts(level, envelope);
    return qd2dArcMerger::MergeContourArcs(envelope, true);
}
} // namespace cadcam
