/*
 * Finds the border of an area among loose pieces and links it into contours. Each piece is probed
 * on both sides of its middle; if just one side is inside, a copy goes into a store sorted by
 * start point, directed so that the area is on its left. Contours are then taken out of the store
 * one by one until it is empty.
 */
#include "geometry2d/booleans/TraceBorder.h"

#include "geometry2d/measure/qd2dGeometryTangentCalc.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/qd2dVectorAngles.h"
#include "geometry2d/qdGeometryCopy.h"

#include <algorithm>
#include <map>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using Element = Contour::Element;
using TangentCalc = qd2dGeometryTangentCalc<double>;

Point GetMiddle(const Element& piece)
{
    return qdGeometryEvaluator::GetPointFromParameter(*piece, 0.5);
}

/// Pieces of a border, by the points where they start.
class Border
{
public:
    bool IsEmpty() const { return m_pieces.empty(); }

    /// Pieces that several curves share come several times, but are there once.
    void Add(const Element& piece, double tolerance)
    {
        // Keys compare coordinates exactly, so pieces only connect if the splitting gave their
        // common ends identical values.
        const auto [first, last] = m_pieces.equal_range(ToKey(piece->GetStartPoint()));
        // The middles are compared too, because a line and an arc can share both ends. Coinciding
        // pieces that ran in opposite directions match as well, since they have been directed
        // alike by now.
        const auto isSame = [&](const auto& other)
        {
            return other.second->GetEndPoint() == piece->GetEndPoint() &&
                   Length(GetMiddle(other.second) - GetMiddle(piece)) <= tolerance;
        };
        if (std::none_of(first, last, isSame))
            m_pieces.emplace_hint(last, ToKey(piece->GetStartPoint()), piece);
    }

    /// Where several go on, areas that touch are parted by turning as far to the left as possible.
    Contour TakeContour()
    {
        Contour contour;
        // The store must not be empty. Its first key has the smallest x and, among equals, the
        // smallest y: of (0, 5), (0, 2) and (1, 0) it is (0, 2).
        auto next = m_pieces.begin();
        const Point start = next->second->GetStartPoint();
        while (next != m_pieces.end())
        {
            // The piece has to be added before it is erased, as erasing invalidates `next`.
            contour.AddGeometry(next->second);
            m_pieces.erase(next);
            if (contour.GetEndPoint() == start)
                break;
            const Point direction = TangentCalc::GetEndDirection(*contour.GetElements().back());
            const auto [first, last] = m_pieces.equal_range(ToKey(contour.GetEndPoint()));
            // Left turns are positive. Coming along (1, 0), a piece that leaves along (0, 1) wins
            // over one along (0, -1).
            const auto getTurn = [&](const auto& piece)
            { return GetSignedAngle(direction, TangentCalc::GetStartDirection(*piece.second)); };
            // Without a continuation the loop ends and the contour is returned open, so callers
            // have to check for that. Every pass uses up a piece, so tracing ends in any case.
            next = first == last ? m_pieces.end()
                                 : std::max_element(first, last,
                                       [&](const auto& a, const auto& b) { return getTurn(a) < getTurn(b); });
        }
        return contour;
    }

private:
    using Key = std::pair<double, double>;

    static Key ToKey(const Point& point) { return {point.x, point.y}; }

    std::multimap<Key, Element> m_pieces;
};
} // namespace

std::vector<Contour> TraceBorder(
    const std::vector<Element>& pieces, const std::function<bool(const Point&)>& isInside, double tolerance)
{
    Border border;
    for (const Element& piece : pieces)
    {
        const Point along = Normalized(TangentCalc::CalculateDirection(*piece, 0.5));
        // The direction turned left by a quarter: (1, 0) gives (0, 1).
        const Point aside = Point{-along.y, along.x} * (tolerance / 4); // nearer than any other piece
        const bool isLeftInside = isInside(GetMiddle(piece) + aside);
        // With the same answer on both sides the piece lies within the area or outside it. An edge
        // shared by two adjoining squares drops out of their union this way.
        if (isLeftInside == isInside(GetMiddle(piece) - aside))
            continue;
        // A copy, because reversing must not change the caller's piece.
        const Element directed = qdGeometryCopy::Copy(*piece);
        if (!isLeftInside)
            directed->Reverse();
        border.Add(directed, tolerance);
    }
    std::vector<Contour> contours;
    while (!border.IsEmpty())
        contours.push_back(border.TakeContour());
    return contours;
}
} // namespace cadcam
