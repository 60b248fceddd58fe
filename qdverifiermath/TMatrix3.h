/*
 * Keeps a 3x3 matrix as three row vectors and reduces its products to dot products of rows with
 * columns, which are gathered from the rows when needed.
 */
#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier::math
{
/// Three rows; acts on column vectors. The default is the identity.
template <class T>
struct TMatrix3
{
    using Vector = cadcam::qdTPoint3d<T>;

    Vector row0{1, 0, 0};
    Vector row1{0, 1, 0};
    Vector row2{0, 0, 1};

    constexpr Vector& operator[](int n) { return const_cast<Vector&>(std::as_const(*this)[n]); }
    constexpr const Vector& operator[](int n) const
    {
        // An index out of range is only reported; the call then goes on with `row0`.
        Check(n >= 0 && n < 3, "(n >= 0) && (n<3)");
        return n == 2 ? row2 : n == 1 ? row1 : row0;
    }

    constexpr Vector GetColumn(int n) const { return {row0[n], row1[n], row2[n]}; }
    constexpr TMatrix3 GetTransposed() const { return {GetColumn(0), GetColumn(1), GetColumn(2)}; }

    /// False, with `inverse` untouched, when the determinant is nearly 0.
    bool Inverse(TMatrix3& inverse) const;

    friend constexpr Vector operator*(const TMatrix3& m, const Vector& v)
    {
        return {Dot(m.row0, v), Dot(m.row1, v), Dot(m.row2, v)};
    }
    friend constexpr TMatrix3 operator*(const TMatrix3& a, const TMatrix3& b)
    {
        // Each `a * column` is a column of the result, but the initialiser takes rows, hence the
        // transposition at the end.
        return TMatrix3{a * b.GetColumn(0), a * b.GetColumn(1), a * b.GetColumn(2)}.GetTransposed();
    }
    friend constexpr bool operator==(const TMatrix3&, const TMatrix3&) = default;
};
} // namespace Verifier::math
