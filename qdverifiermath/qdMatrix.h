/*
 * Provides a matrix whose size is part of its type, so that a product of mismatched sizes doesn't
 * compile.
 */
#pragma once

#include <algorithm>
#include <array>

namespace cadcam
{
/// A small matrix, stored row by row and applied to columns. A new one is the identity.
template <class T, int Rows, int Columns>
class qdMatrix
{
public:
    constexpr qdMatrix()
    {
        // Relies on `m_values` starting as zeros. A matrix that isn't square gets ones as far as
        // its shorter side reaches.
        for (int i = 0; i < std::min(Rows, Columns); ++i)
            (*this)(i, i) = 1;
    }
    constexpr explicit qdMatrix(const std::array<T, Rows * Columns>& values) : m_values(values) {}

    // With four columns, (1, 2) is value 1 * 4 + 2 = 6. Indices are not checked here.
    constexpr T& operator()(int row, int column) { return m_values[row * Columns + column]; }
    constexpr const T& operator()(int row, int column) const { return m_values[row * Columns + column]; }

    const std::array<T, Rows * Columns>& GetValues() const { return m_values; }

    friend constexpr bool operator==(const qdMatrix&, const qdMatrix&) = default;

private:
    std::array<T, Rows * Columns> m_values{};
};

// Applied to a column, the product acts as b first and then a.
template <class T, int Rows, int Inner, int Columns>
constexpr qdMatrix<T, Rows, Columns> operator*(const qdMatrix<T, Rows, Inner>& a, const qdMatrix<T, Inner, Columns>& b)
{
    qdMatrix<T, Rows, Columns> product;
    for (int row = 0; row < Rows; ++row)
        for (int column = 0; column < Columns; ++column)
        {
            // Summed apart, because `product` starts as the identity and its ones must not be
            // added in.
            T sum = 0;
            for (int i = 0; i < Inner; ++i)
                sum += a(row, i) * b(i, column);
            product(row, column) = sum;
        }
    return product;
}
} // namespace cadcam
