#include "geometry2d/split/qd2dConvexDecomposition.h"

#include "foundation/qdNotBuiltYet.h"

namespace cadcam
{
template <class T>
bool IsConvex(const qd2dPolyLine<T>& polygon)
{
    const auto& points = polygon.GetPoints();
    const std::size_t count = points.size();
    if (count < 4)
        return true;

    const std::size_t corners = polygon.IsClosed() ? count - 1 : count;
    T firstTurn = 0;
    for (std::size_t i = 0; i < corners; ++i)
    {
        const auto& corner = points[i];
        const T turn = Cross(points[(i + 1) % corners] - corner, points[(i + corners - 1) % corners] - corner);
        if (turn == 0)
            continue;
        if (firstTurn == 0)
            firstTurn = turn;
        else if ((turn > 0) != (firstTurn > 0))
            return false;
    }
    return true;
}

void qd2dConvexDecomposition::Decompose(const qd2dPolyLine<double>&, std::vector<qd2dPolyLine<double>>&)
{
    QD_NOT_BUILT_YET("the convex pieces of a polygon");
}

template bool IsConvex(const qd2dPolyLine<float>&);
template bool IsConvex(const qd2dPolyLine<double>&);
} // namespace cadcam
