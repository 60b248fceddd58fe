/*
 * Inverts, transposes and multiplies 4x4 matrices. Both inversions end in `Invert`, which divides
 * the transposed cofactors by the determinant; they differ only in how small a determinant they
 * accept. Multiplication borrows the product of `qdMatrix`. The templates are instantiated at the
 * end, so another element type needs its lines there.
 */
#include "qdverifiermath/TMatrix4.h"

#include "qdverifiermath/qdMatrix.h"
#include "qdverifiermath/qdvReal.h"

#include <bit>
#include <cmath>

namespace Verifier::math
{
namespace
{
/// The determinant of what remains without the row and the column, with its sign. In double, where small numbers keep
/// their digits.
template <class T>
double GetCofactor(const TMatrix4<T>& matrix, int row, int column)
{
    std::array<cadcam::qdTPoint3d<double>, 3> rest;
    for (int i = 0; i < 3; ++i)
    {
        // The remaining rows and columns are taken cyclically: leaving out row 1 gives 2, 3, 0.
        // Sorting such a cycle of three is an even permutation, so the sign depends on row +
        // column alone.
        const std::array<T, 4>& other = matrix[(row + 1 + i) % 4];
        rest[i] = {other[(column + 1) % 4], other[(column + 2) % 4], other[(column + 3) % 4]};
    }
    const double determinant = Dot(rest[0], Cross(rest[1], rest[2]));
    return (row + column) % 2 ? -determinant : determinant;
}

/// False, with `inverse` untouched, when the determinant is no larger than the smallest one.
template <class T>
bool Invert(const TMatrix4<T>& matrix, T smallestDeterminant, TMatrix4<T>& inverse)
{
    double determinant = 0;
    TMatrix4<double> cofactors;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            cofactors[column][row] = GetCofactor(matrix, row, column);
    for (int column = 0; column < 4; ++column)
        determinant += matrix[0][column] * cofactors[column][0];
    // Written this way round, the test also refuses a determinant that is not a number.
    if (!(std::abs(determinant) > smallestDeterminant))
        return false;
    // The matrix has been read completely by now, so `inverse` may be the matrix itself.
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            inverse[row][column] = static_cast<T>(cofactors[row][column] / determinant);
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
    // In float, a uniform scaling by 0.001 is refused: its determinant 1e-9 lies below 1e-6.
    return Invert(*this, Math::Epsilon<T>(), inverse);
}

template <class T>
bool TMatrix4<T>::InverseGaussJordan(TMatrix4& inverse) const
{
    return Invert(*this, T(0), inverse);
}

template <class T>
TMatrix4<T> operator*(const TMatrix4<T>& a, const TMatrix4<T>& b)
{
    using Matrix = cadcam::qdMatrix<T, 4, 4>;
    // Both types hold 16 values row after row, so the bits can be taken over as they are.
    return std::bit_cast<TMatrix4<T>>(std::bit_cast<Matrix>(a) * std::bit_cast<Matrix>(b));
}

template struct TMatrix4<float>;
template struct TMatrix4<double>;
template TMatrix4<float> operator*(const TMatrix4<float>&, const TMatrix4<float>&);
template TMatrix4<double> operator*(const TMatrix4<double>&, const TMatrix4<double>&);
} // namespace Verifier::math
