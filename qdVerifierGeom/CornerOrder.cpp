/*
 * Lists the corners of a 2D or 3D box in a chosen order, by turning each corner's index into bits
 * that pick min or max per axis.
 */
#include "qdVerifierGeom/CornerOrder.h"

#include "qdverifiermath/TVector2.h"
#include "qdverifiermath/TVector3.h"

namespace Verifier::geom
{
namespace
{
/// On which axes corner k has the upper value: bit 0 for x, bit 1 for y, bit 2 for z.
int GetUpperAxes(int k, int dimensions, CornerOrder order)
{
    switch (order)
    {
    case CornerOrder::TwoQuads:
        // Goes round each quad: x is upper for k = 1 and 2, y for 2 and 3; k from 4 on repeats
        // this at upper z.
        return (k & 6) | ((k ^ k >> 1) & 1);
    case CornerOrder::LastAxisFastest:
        // Reverses the bits: k = 1 becomes 4 in 3D, which is upper z, and 2 in 2D, which is upper
        // y.
        return dimensions == 2 ? (k & 1) << 1 | k >> 1 : (k & 1) << 2 | (k & 2) | k >> 2;
    default:
        return k;
    }
}
} // namespace

template <class Vector>
bool ListCorners(const Vector& min, const Vector& max, CornerOrder order, std::span<Vector> corners)
{
    if (order < CornerOrder::TwoQuads || order > CornerOrder::FirstAxisFastest)
    {
        math::Check(false, "false");
        return false;
    }
    // Any size but 4 is taken as 3D.
    const int dimensions = corners.size() == 4 ? 2 : 3;
    for (int k = 0; k < static_cast<int>(corners.size()); ++k)
        for (int axis = 0; axis < dimensions; ++axis)
            corners[k][axis] = (GetUpperAxes(k, dimensions, order) >> axis & 1 ? max : min)[axis];
    return true;
}

template <class Vector>
using Lister = bool(const Vector&, const Vector&, CornerOrder, std::span<Vector>);

// The template is defined in this source file, so other files can link only these four instances.
template Lister<math::TVector2<float>> ListCorners;
template Lister<math::TVector2<double>> ListCorners;
template Lister<math::TVector3<float>> ListCorners;
template Lister<math::TVector3<double>> ListCorners;
} // namespace Verifier::geom
