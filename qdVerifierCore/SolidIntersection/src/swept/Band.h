#pragma once

#include "qdVerifierCore/src/nails/GridRows.h"

#include <cmath>

namespace Verifier::SI
{
/// A linear function of the place on a grid.
struct Plane
{
    double constant = 0;
    double x = 0;
    double y = 0;

    double At(double placeX, double placeY) const { return constant + x * placeX + y * placeY; }
};

/// The same, to find out where a row is within some bounds. No step of that depends on the row.
class Band
{
public:
    Band() = default;

    /// Where all nails of a row have nearly the same, they are within the bounds together.
    explicit Band(const Plane& plane) : m_plane(plane)
    {
        constexpr double kSame = 1e-12;
        constexpr double kCountless = 1e18;
        m_columnsPerUnit = std::abs(plane.x) > kSame ? 1 / plane.x : kCountless;
    }

    double GetStart(double row) const { return m_plane.constant + row * m_plane.y; } ///< at the column 0

    /// Keeps the columns within the bounds in a row with that start.
    void Clip(Range<double>& columns, double start, const Range<double>& bounds) const
    {
        constexpr double kRounding = 1e-9;
        Keep(columns, MakeRange((bounds.first - kRounding - start) * m_columnsPerUnit,
                          (bounds.last + kRounding - start) * m_columnsPerUnit));
    }

private:
    Plane m_plane;
    double m_columnsPerUnit = 0;
};
} // namespace Verifier::SI
