/*
 * Answers point queries against a fixed set of contours. The constructor splits them so that no
 * arc turns back and puts the boxes of the pieces into a tree; GetLocation fetches only pieces
 * near the point or to its right and counts crossings. The tree reports indices into m_pieces, so
 * both must keep the same order.
 */
#include "geometry2d/intersect/qd2dPointLocator.h"

#include "geometry2d/measure/GetXAtHeight.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/split/qd2dQuadrantSplit.h"

#include <algorithm>
#include <limits>

namespace cadcam
{
namespace
{
std::vector<qd2dContour<double>::Element> GetPieces(const std::vector<qd2dContour<double>>& contours)
{
    std::vector<qd2dContour<double>::Element> pieces;
    for (const qd2dContour<double>& contour : contours)
        std::ranges::copy(SplitContour(contour).GetElements(), std::back_inserter(pieces));
    return pieces;
}

/// Of two pieces that meet at the ray's height only the lower one counts.
bool CrossesRightRay(const qd2dGeometry<double>& piece, const qdTPoint2d<double>& point)
{
    const auto [low, high] = std::minmax({piece.GetStartPoint().y, piece.GetEndPoint().y});
    // Flat pieces fail the height test, so GetXAtHeight is asked only for heights the piece
    // reaches.
    return low < point.y && point.y <= high && GetXAtHeight(piece, point.y) > point.x;
}
} // namespace

// The tree is built from m_pieces, which therefore has to stay declared before it.
qd2dPointLocator::qd2dPointLocator(const std::vector<qd2dContour<double>>& boundary)
    : m_pieces(GetPieces(boundary)), m_tree(GetBoundingBoxes(m_pieces))
{
}

qd2dLocation qd2dPointLocator::GetLocation(const qdTPoint2d<double>& point, double tolerance) const
{
    const qdTPoint2d<double> margin{tolerance, tolerance};
    // As far right as numbers go, since the ray is endless; on the other sides the tolerance is
    // enough to find pieces the point touches.
    const qdTPoint2d<double> farRight{std::numeric_limits<double>::max(), point.y + tolerance};
    bool isOnBoundary = false;
    bool isInside = false;
    m_tree.FindOverlapping({point - margin, farRight},
        [&](std::size_t i)
        {
            const qd2dGeometry<double>& piece = *m_pieces[i];
            isOnBoundary |= qdMinSquaredDistance::Calculate(point, piece) <= tolerance * tolerance;
            isInside ^= CrossesRightRay(piece, point);
        });
    // On the boundary the parity means nothing, so the distance decides first.
    return isOnBoundary ? qd2dLocation::OnBoundary : isInside ? qd2dLocation::Inside : qd2dLocation::Outside;
}
} // namespace cadcam
