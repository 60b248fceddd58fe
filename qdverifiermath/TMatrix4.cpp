#include "qdverifiermath/TMatrix4.h"

#include "qdverifiermath/qdvReal.h"

#include <cmath>

namespace Verifier::math
{
namespace
{
/// The 2 x 2 minors of two rows, by their columns: 01, 02, 03, 12, 13, 23.
template <class T>
std::array<T, 6> GetMinors(const std::array<T, 4>& a, const std::array<T, 4>& b)
{
    const auto minor = [&](int i, int j) { return a[i] * b[j] - a[j] * b[i]; };
    return {minor(0, 1), minor(0, 2), minor(0, 3), minor(1, 2), minor(1, 3), minor(2, 3)};
}

/// A row of the adjugate's transpose, up to the sign: the cofactors of the row that stands beside `row`, where the
/// minors are those of the other two rows.
template <class T>
std::array<T, 4> GetCofactors(const std::array<T, 4>& row, const std::array<T, 6>& m)
{
    return {row[1] * m[5] - row[2] * m[4] + row[3] * m[3], -row[0] * m[5] + row[2] * m[2] - row[3] * m[1],
        row[0] * m[4] - row[1] * m[2] + row[3] * m[0], -row[0] * m[3] + row[1] * m[1] - row[2] * m[0]};
}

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
    const std::array<T, 6> upper = GetMinors(rows[0], rows[1]);
    const std::array<T, 6> lower = GetMinors(rows[2], rows[3]);
    const T determinant = upper[0] * lower[5] - upper[1] * lower[4] + upper[2] * lower[3] + upper[3] * lower[2] -
                          upper[4] * lower[1] + upper[5] * lower[0];
    if (!(std::abs(determinant) > Math::Epsilon<T>()))
        return false;

    TMatrix4 cofactors;
    cofactors[0] = GetCofactors(rows[1], lower);
    cofactors[1] = GetCofactors(rows[0], lower);
    cofactors[2] = GetCofactors(rows[3], upper);
    cofactors[3] = GetCofactors(rows[2], upper);
    for (int row = 0; row < 4; ++row)
        Scale(cofactors[row], (row % 2 ? -1 : 1) / determinant);
    inverse = cofactors.GetTransposed();
    return true;
}

template <class T>
bool TMatrix4<T>::InverseGaussJordan(TMatrix4& inverse) const
{
    TMatrix4 rest = *this;
    TMatrix4 result;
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
    inverse = result;
    return true;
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
