/*
 * Raises the error with which `CheckFinite` rejects a point, outside the template that calls it.
 */
#include "meshes/MeshTolerances.h"

#include "foundation/qdException.h"

namespace cadcam
{
void ThrowInfinitePoint()
{
    constexpr std::uint32_t kInfinitePoints = 3514;
    throw misc::qdException(kInfinitePoints, L"Operation failed because meshes have infinity points");
}
} // namespace cadcam
