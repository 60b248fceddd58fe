#pragma once

#include "qdVerifierCore/src/nails/GridRows.h"

#include <cmath>

namespace Verifier::SI
{
/// A linear function of X and Y.
struct Plane
{
    double constant = 0;
    double x = 0;
    double y = 0;

    double At(double placeX, double placeY) const { return constant + x * placeX + y * placeY; }
};

/// The strip of the XY plane in which a linear function lies within bounds, to find the part of each row that runs
/// through it:
///
///          /      /
///     ----/======/----   a row; `Clip` keeps the part between the lines
///        /      /
///
/// The functions have no branches, so that the compiler can vectorize loops over rows.
class Band
{
public:
    Band() = default;

    /// If the function hardly depends on X, a row lies completely inside the strip or completely outside.
    explicit Band(const Plane& plane) : m_plane(plane)
    {
        constexpr double kSame = 1e-12;
        constexpr double kCountless = 1e18;
        m_columnsPerUnit = std::abs(plane.x) > kSame ? 1 / plane.x : kCountless;
    }

    /// The value of the function at x = 0 in the row with this Y.
    double GetStart(double row) const { return m_plane.constant + row * m_plane.y; }

    /// Narrows a range of X to where the function is within the bounds. `start` is the row's `GetStart`.
    void Clip(Range<double>& columns, double start, const Range<double>& bounds) const
    {
        constexpr double kMargin = 1e-9; // for rounding errors
        Keep(columns, MakeRange((bounds.first - kMargin - start) * m_columnsPerUnit,
                          (bounds.last + kMargin - start) * m_columnsPerUnit));
    }

private:
    Plane m_plane;
    double m_columnsPerUnit = 0;
};
} // namespace Verifier::SI
