#pragma once

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

/// Compares points on the nails of all boards with how far each is from what was cut, or how deep inside when negative.
/// Counts those that are there but shouldn't, or the other way round, by more than the tolerance.
template <class GetDistance>
int CountWrongPoints(const Verifier::qdvExtFieldWorkpiece& stock, double tolerance, const GetDistance& getDistance)
{
    constexpr std::int32_t kStep = 5;
    constexpr float kHeightStep = 2.3f;
    int wrong = 0;
    for (const Verifier::qdvListSurface& board : stock.GetSurfaces())
    {
        const auto order = board.GetNailDirection().GetAxisOrder();
        const float top = stock.GetStockBox().max[order[2]] - board.GetBase();
        for (std::int32_t j = 1; j + 1 < board.GetSecondAxis().count; j += kStep)
            for (std::int32_t i = 1; i + 1 < board.GetFirstAxis().count; i += kStep)
                for (float height = 0.7f; height < top; height += kHeightStep)
                {
                    const Verifier::qdvNail& nail = board.GetNail(i, j);
                    bool isThere = false;
                    for (std::size_t k = 0; k + 1 < nail.size(); k += 2)
                        isThere |= nail[k].height <= height && nail[k + 1].height >= height;
                    cadcam::qdTPoint3d<double> point;
                    point[order[0]] = board.GetFirstAxis().GetCoordinate(i);
                    point[order[1]] = board.GetSecondAxis().GetCoordinate(j);
                    point[order[2]] = height + board.GetBase();
                    const double distance = getDistance(point);
                    wrong += isThere ? distance < -tolerance : distance > tolerance;
                }
    }
    return wrong;
}
