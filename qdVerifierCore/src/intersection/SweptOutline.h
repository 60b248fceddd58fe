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

/// The outline alone, in the frame of the tool. It grows by the offset, but doesn't shrink.
std::shared_ptr<const SI::ClosedSurface> FlattenToOutline(const Parameters& parameters, float tolerance);
} // namespace qdvMoveIntersection
} // namespace Verifier
