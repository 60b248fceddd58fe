#include "qdverifiermath/TMatrix3.h"

#include "qdverifiermath/qdvReal.h"

#include <cmath>

namespace Verifier::math
{
template <class T>
bool TMatrix3<T>::Inverse(TMatrix3& inverse) const
{
    // The cross products of the rows are the columns of the adjugate.
    const TMatrix3 adjugate = TMatrix3{Cross(row1, row2), Cross(row2, row0), Cross(row0, row1)}.GetTransposed();
    const T determinant = Dot(row0, Cross(row1, row2));
    if (!(std::abs(determinant) > Math::Epsilon<T>()))
        return false;
    inverse = {adjugate.row0 / determinant, adjugate.row1 / determinant, adjugate.row2 / determinant};
    return true;
}

template struct TMatrix3<float>;
template struct TMatrix3<double>;
} // namespace Verifier::math
