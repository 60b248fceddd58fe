#pragma once

#include <memory>

namespace Verifier
{
class qdvGeneralLinearToolTrace;

namespace SI
{
struct ClosedSurface;
}

namespace qdvMoveIntersection
{
struct Parameters;

/// On a thread a flat cutting part takes only what its outline sweeps; its thickness hangs behind. Without a way across
/// its plane the outline would sweep nothing, so there the whole part cuts.
bool CutsWithOutline(const qdvGeneralLinearToolTrace& trace, const Parameters& parameters);

/// What the outline sweeps on the way, in the frame of the stock. It grows by the offset, but doesn't shrink.
std::shared_ptr<const SI::ClosedSurface> SweepOutline(
    const qdvGeneralLinearToolTrace& trace, const Parameters& parameters);
} // namespace qdvMoveIntersection
} // namespace Verifier
