#pragma once

namespace Verifier
{
class qdvToolTrace;

namespace qdvToolTraceShrinking
{
/// Cuts the trace down to its part from start to end, where 0 and 1 are the ends of the trace; what lies outside is
/// clamped. Throws when start lies after end.
void Shrink(qdvToolTrace& trace, float start, float end);
} // namespace qdvToolTraceShrinking
} // namespace Verifier
