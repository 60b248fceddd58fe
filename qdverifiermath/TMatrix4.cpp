#include "qdverifiermath/TMatrix4.h"

#include <cmath>

namespace Verifier::math
{
template <class T>
TMatrix4<T> TMatrix4<T>::GetTransposed() const
{
    TMatrix4 transposed;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            transposed[column][row] = rows[row][column];
    return transposed;
}

template <class T>
TMatrix4<T> operator*(const TMatrix4<T>& a, const TMatrix4<T>& b)
{
    TMatrix4<T> product;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            product[row][column] = a[row][0] * b[0][column] + a[row][1] * b[1][column] + a[row][2] * b[2][column] +
                                   a[row][3] * b[3][column];
    return product;
}

template struct TMatrix4<float>;
template struct TMatrix4<double>;
template TMatrix4<float> operator*(const TMatrix4<float>&, const TMatrix4<float>&);
template TMatrix4<double> operator*(const TMatrix4<double>&, const TMatrix4<double>&);
} // namespace Verifier::math
