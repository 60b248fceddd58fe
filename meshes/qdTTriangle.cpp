/*
 * Throws the exception for a failed index check, with the last valid index first and the requested
 * one second.
 */
#include "meshes/qdTTriangle.h"

#include "foundation/qdException.h"

namespace cadcam
{
void ThrowIndexOutOfBounds(std::uint64_t index, std::uint64_t count)
{
    throw misc::qdIdxRangeException<std::uint64_t>(count - 1, index);
}
} // namespace cadcam
