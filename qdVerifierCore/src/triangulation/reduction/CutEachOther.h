#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"

#include <span>

namespace Verifier::Dual
{
using Corners = std::array<std::uint32_t, 3>;

/// Whether a side of one triangle goes through the inside of the other one. Triangles that only meet, in a corner or
/// along a side, don't cut each other.
bool CutEachOther(std::span<const Vector> vertices, const Corners& first, const Corners& second);

/// All pairs of triangles of a surface that cut each other.
std::vector<std::pair<Corners, Corners>> FindCuts(const Surface& surface);

/// The same for the surface of a stock, in much less time. Where it looks to one side, it passes only once. So
/// triangles that look to a common side aren't compared, unless the surface turns back at one of their corners.
std::vector<std::pair<Corners, Corners>> FindCutsOfStock(const Surface& surface);
} // namespace Verifier::Dual
