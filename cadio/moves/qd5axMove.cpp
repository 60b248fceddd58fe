/*
 * Blends two five-axis moves: the base class takes the weights for its part, and auxiliary data
 * results only if both moves have it.
 */
#include "cadio/moves/qd5axMove.h"

namespace cadcam
{
qd5axMove::qd5axMove(double firstWeight, const qd5axMove& first, double secondWeight, const qd5axMove& second)
    : qdCNCMove(firstWeight, first, secondWeight, second)
{
    if (!first.auxiliaryData || !second.auxiliaryData)
        return;
    const AuxiliaryData& a = *first.auxiliaryData;
    const AuxiliaryData& b = *second.auxiliaryData;
    // Identifiers can't be weighted, so different ones become 0.
    auxiliaryData = {.point = firstWeight * a.point + secondWeight * b.point,
        .direction = firstWeight * a.direction + secondWeight * b.direction,
        .identifier = a.identifier == b.identifier ? a.identifier : 0};
}
} // namespace cadcam
