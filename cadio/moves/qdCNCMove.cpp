/*
 * Combines two moves by weight, for instance to get a location between them.
 */
#include "cadio/moves/qdCNCMove.h"

#include "qdverifiermath/Normalize.h"

namespace cadcam
{
// With weights of 0.5, orientations (0, 0, 1) and (1, 0, 0) add up to (0.5, 0, 0.5), which is
// shorter than 1 and has to be normalized.
qdCNCMove::qdCNCMove(double firstWeight, const qdCNCMove& first, double secondWeight, const qdCNCMove& second)
    : code(second.code),
      endPointValue(second.endPointValue),
      endPointFlag(second.endPointFlag),
      pathValue(firstWeight * first.pathValue + secondWeight * second.pathValue),
      m_position(firstWeight * first.m_position + secondWeight * second.m_position),
      m_orientation(Normalize(firstWeight * first.m_orientation + secondWeight * second.m_orientation))
{
}
} // namespace cadcam
