#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

#include <algorithm>

namespace cadcam
{
/// The piece that the length reaches, and the parameter along it. At a joint that is the piece before.
template <class Iterator, class T>
std::pair<Iterator, T> FindPiece(Iterator piece, Iterator end, T length, auto getLength)
{
    std::pair<Iterator, T> last{piece, 0};
    for (; piece != end; ++piece)
    {
        const T pieceLength = getLength(*piece);
        if (pieceLength == 0)
            continue;
        last = {piece, std::clamp<T>(length / pieceLength, 0, 1)};
        if (length <= pieceLength)
            break;
        length -= pieceLength;
    }
    return last;
}

/// Calls `visit(piece, parameter)` with the line, arc or point that holds a place of a curve, and the place's parameter
/// along that: from 0 at the start to 1 at the end, as for the whole curve. Pieces without length hold a place only
/// when there are no others; what is empty comes itself.
template <class T>
void VisitPlace(const qd2dGeometry<T>& geometry, T parameter, const auto& visit)
{
    misc::Visit(
        geometry, &qd2dGeometry<T>::AcceptVisitor,
        [&](const qd2dPolyLine<T>& polyLine)
        {
            if (polyLine.GetPoints().size() < 2)
                return visit(polyLine, parameter);
            const auto [line, along] = FindPiece(polyLine.BeginLines(), polyLine.EndLines(),
                parameter * polyLine.GetLength(), [](const qd2dLine<T>& each) { return each.GetLength(); });
            visit(*line, along);
        },
        [&](const qd2dContour<T>& contour)
        {
            if (contour.IsEmpty())
                return visit(contour, parameter);
            const auto& elements = contour.GetElements();
            const auto [element, along] = FindPiece(elements.begin(), elements.end(), parameter * contour.GetLength(),
                [](const auto& each) { return each->GetLength(); });
            VisitPlace<T>(**element, along, visit);
        },
        [&](const auto& piece) { visit(piece, parameter); });
}
} // namespace cadcam
