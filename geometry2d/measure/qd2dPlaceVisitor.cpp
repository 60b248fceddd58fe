/*
 * Narrows a place on a polyline or contour down to the piece that holds it, then visits that
 * piece. m_parameter is rewritten on the way from the share of the whole to the share of the
 * piece, so a visitor that has been used on such a curve no longer holds its original parameter.
 */
#include "geometry2d/measure/qd2dPlaceVisitor.h"

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

#include <algorithm>

namespace cadcam
{
namespace
{
/// The piece that the length reaches, and the parameter along it. At a joint that is the piece before.
template <class Iterator, class T>
std::pair<Iterator, T> FindPiece(Iterator piece, Iterator end, T length, auto getLength)
{
    std::pair<Iterator, T> last{piece, 0};
    for (; piece != end; ++piece)
    {
        const T pieceLength = getLength(*piece);
        // Avoids dividing by zero. If every piece is skipped, the first one remains with parameter
        // 0.
        if (pieceLength == 0)
            continue;
        // Pieces of 2 and 6 with length 5: the first leaves 3, the second gives 0.5.
        last = {piece, std::clamp<T>(length / pieceLength, 0, 1)};
        if (length <= pieceLength)
            break;
        length -= pieceLength;
    }
    return last;
}
} // namespace

template <class T>
void qd2dPlaceVisitor<T>::Visit(const qd2dPolyLine<T>& polyLine)
{
    if (polyLine.GetPoints().size() < 2)
        return;
    const auto getLength = [](const qd2dLine<T>& line) { return line.GetLength(); };
    const auto [line, parameter] =
        FindPiece(polyLine.BeginLines(), polyLine.EndLines(), m_parameter * polyLine.GetLength(), getLength);
    m_parameter = parameter;
    this->Visit(*line);
}

template <class T>
void qd2dPlaceVisitor<T>::Visit(const qd2dContour<T>& contour)
{
    if (contour.IsEmpty())
        return;
    const auto& elements = contour.GetElements();
    const auto getLength = [](const auto& element) { return element->GetLength(); };
    const auto [element, parameter] =
        FindPiece(elements.begin(), elements.end(), m_parameter * contour.GetLength(), getLength);
    // Set before the visit, since a nested contour starts from it.
    m_parameter = parameter;
    (*element)->AcceptVisitor(*this);
}

template class qd2dPlaceVisitor<float>;
template class qd2dPlaceVisitor<double>;
} // namespace cadcam
