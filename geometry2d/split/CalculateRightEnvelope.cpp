#include "geometry2d/split/CalculateRightEnvelope.h"

#include "geometry2d/intersect/qd2dIntersections.h"
#include "geometry2d/intersect/qdBoundingBoxesTree.h"
#include "geometry2d/measure/GetXAtHeight.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/split/GetSubGeometry.h"
#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using Elements = std::vector<Contour::Element>;

constexpr double kSameHeight = 1e-12;

/// Parts of a contour that go up, and others that stay level.
struct Parts
{
    Elements rising;
    Elements level;
};

Parts CollectParts(const Contour& contour)
{
    Parts parts;
    const Contour pieces = qd2dGeometryYMonotoneSplitter<double>::Split(contour);
    for (const auto& piece : pieces.GetElements())
    {
        const double rise = piece->GetEndPoint().y - piece->GetStartPoint().y;
        if (rise > kSameHeight)
            parts.rising.push_back(piece);
        else if (rise >= -kSameHeight && piece->GetLength() > kSameHeight)
            parts.level.push_back(piece);
    }
    return parts;
}

/// Between two of these heights no piece starts, ends or crosses another.
std::vector<double> CollectHeights(const Elements& pieces)
{
    std::vector<double> heights;
    for (const auto& piece : pieces)
    {
        heights.push_back(piece->GetStartPoint().y);
        heights.push_back(piece->GetEndPoint().y);
    }
    VisitOverlappingPairs(GetBoundingBoxes(pieces), 0,
        [&](std::size_t i, std::size_t j)
        {
            for (const auto& crossing : IntersectGeometries(*pieces[i], *pieces[j]))
                heights.push_back(crossing.m_point.y);
        });
    std::ranges::sort(heights);
    const auto isSame = [](double a, double b) { return b - a <= kSameHeight; };
    heights.erase(std::unique(heights.begin(), heights.end(), isSame), heights.end());
    return heights;
}

const qd2dGeometry<double>* FindRightmost(const Elements& pieces, double height)
{
    const qd2dGeometry<double>* rightmost = nullptr;
    double rightmostX = 0;
    for (const auto& piece : pieces)
    {
        if (!(piece->GetStartPoint().y < height && height < piece->GetEndPoint().y))
            continue;
        const double x = GetXAtHeight(*piece, height);
        if (!rightmost || x > rightmostX)
        {
            rightmost = piece.Get();
            rightmostX = x;
        }
    }
    return rightmost;
}

qd2dPlace FindPlace(const qd2dGeometry<double>& piece, double height)
{
    if (std::abs(height - piece.GetStartPoint().y) <= kSameHeight)
        return {0, piece.GetStartPoint()};
    if (std::abs(height - piece.GetEndPoint().y) <= kSameHeight)
        return {1, piece.GetEndPoint()};
    const Point point{GetXAtHeight(piece, height), height};
    return {qdMinSquaredDistance::CalculateFoot(point, piece).parameter, point};
}

/// Bridges a jump aside with a level line.
void Append(const Contour::Element& piece, Contour& envelope)
{
    if (!envelope.IsEmpty())
    {
        const Point end = envelope.GetEndPoint();
        const Point start = piece->GetStartPoint();
        if (std::abs(end.y - start.y) <= kSameHeight && std::abs(end.x - start.x) > kSameHeight)
            envelope.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(end, start));
    }
    envelope.AddGeometry(piece);
}

void PrependLevelParts(Elements level, Contour& envelope)
{
    const auto leadsToStart = [&](const Contour::Element& part)
    { return IsSamePoint(part->GetEndPoint(), envelope.GetStartPoint()); };
    for (auto part = std::ranges::find_if(level, leadsToStart); part != level.end();
         part = std::ranges::find_if(level, leadsToStart))
    {
        envelope.GetElements().push_front(*part);
        level.erase(part);
    }
}
} // namespace

qd2dContour<double> CalculateRightEnvelope(const qd2dContour<double>& contour)
{
    const Parts parts = CollectParts(contour);
    const std::vector<double> heights = CollectHeights(parts.rising);
    Contour envelope;
    for (std::size_t i = 1, next; i < heights.size(); i = next)
    {
        const auto findAbove = [&](std::size_t k)
        { return FindRightmost(parts.rising, (heights[k - 1] + heights[k]) / 2); };
        const auto* piece = findAbove(i);
        next = i + 1;
        while (piece && next < heights.size() && findAbove(next) == piece)
            ++next;
        if (piece)
            Append(GetSubGeometry(*piece, FindPlace(*piece, heights[i - 1]), FindPlace(*piece, heights[next - 1])),
                envelope);
    }
    if (!envelope.IsEmpty())
        PrependLevelParts(parts.level, envelope);
    return envelope;
}
} // namespace cadcam
