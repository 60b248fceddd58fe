#pragma once

#include "qdverifiermath/TMatrix3.h"

#include <array>

namespace Verifier::math
{
/// Four rows of four; acts on column vectors, so the translation stands in the last column. The default is the
/// identity.
template <class T>
struct QD_API TMatrix4
{
    using Row = std::array<T, 4>;
    using Vector = cadcam::qdTPoint3d<T>;

    std::array<Row, 4> rows{Row{1, 0, 0, 0}, Row{0, 1, 0, 0}, Row{0, 0, 1, 0}, Row{0, 0, 0, 1}};

    constexpr Row& operator[](int n) { return rows[n]; }
    constexpr const Row& operator[](int n) const { return rows[n]; }

    /// Row after row.
    const T* GetData() const { return rows[0].data(); }

    constexpr Vector TransformPoint(const Vector& p) const
    {
        return TransformVector(p) + Vector{rows[0][3], rows[1][3], rows[2][3]};
    }

    /// Leaves the translation out.
    constexpr Vector TransformVector(const Vector& v) const
    {
        const auto product = [&v](const Row& row) { return row[0] * v.x + row[1] * v.y + row[2] * v.z; };
        return {product(rows[0]), product(rows[1]), product(rows[2])};
    }

    TMatrix4 GetTransposed() const;

    /// False, with `inverse` untouched, when the determinant is nearly 0.
    bool Inverse(TMatrix4& inverse) const;

    /// Fails only for a matrix that has no inverse at all: for projections, whose determinants are tiny.
    bool InverseGaussJordan(TMatrix4& inverse) const;

    friend constexpr bool operator==(const TMatrix4&, const TMatrix4&) = default;
};

template <class T>
QD_API TMatrix4<T> operator*(const TMatrix4<T>& a, const TMatrix4<T>& b);
} // namespace Verifier::math
