#include "qdverifiermath/TMatrix4.h"

#include "qdverifiermath/qdvReal.h"

#include <cmath>

namespace Verifier::math
{
namespace
{
template <class T>
void Scale(std::array<T, 4>& row, T factor)
{
    for (T& element : row)
        element *= factor;
}

template <class T>
void SubtractMultiple(std::array<T, 4>& row, const std::array<T, 4>& other, T factor)
{
    for (int i = 0; i < 4; ++i)
        row[i] -= other[i] * factor;
}

/// False, with `inverse` untouched, when the determinant is no larger than the smallest one or there is no inverse.
template <class T>
bool Invert(const TMatrix4<T>& matrix, T smallestDeterminant, TMatrix4<T>& inverse)
{
    TMatrix4<T> rest = matrix;
    TMatrix4<T> result;
    T determinant = 1; // up to its sign
    for (int column = 0; column < 4; ++column)
    {
        int pivot = column;
        for (int row = column + 1; row < 4; ++row)
            if (std::abs(rest[row][column]) > std::abs(rest[pivot][column]))
                pivot = row;
        if (!(std::abs(rest[pivot][column]) > 0))
            return false;
        std::swap(rest[column], rest[pivot]);
        std::swap(result[column], result[pivot]);

        determinant *= rest[column][column];
        const T factor = 1 / rest[column][column];
        Scale(rest[column], factor);
        Scale(result[column], factor);
        for (int row = 0; row < 4; ++row)
            if (row != column)
            {
                const T multiple = rest[row][column];
                SubtractMultiple(rest[row], rest[column], multiple);
                SubtractMultiple(result[row], result[column], multiple);
            }
    }
    if (!(std::abs(determinant) > smallestDeterminant))
        return false;
    inverse = result;
    return true;
}
} // namespace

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
bool TMatrix4<T>::Inverse(TMatrix4& inverse) const
{
    return Invert(*this, Math::Epsilon<T>(), inverse);
}

template <class T>
bool TMatrix4<T>::InverseGaussJordan(TMatrix4& inverse) const
{
    return Invert(*this, T(-1), inverse);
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
