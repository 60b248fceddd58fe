#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>

namespace cadcam
{
[[noreturn]] QD_API void ThrowIndexOutOfBounds(std::uint64_t index, std::uint64_t count);

/// Throws `misc::qdIdxRangeException` for an index that isn't below the count.
inline void CheckIndex(std::uint64_t index, std::uint64_t count)
{
    if (index >= count)
        ThrowIndexOutOfBounds(index, count);
}

/// A triangle of a mesh: its corners as places in the mesh's lists of points and normals.
template <class T, class TPoint = qdTPoint3d<T>, class TNormal = qdTPoint3d<T>>
struct qdTTriangle
{
    static constexpr std::int32_t kNoNormal = -1;

    std::array<std::uint32_t, 3> vertexIndices{};
    std::array<std::int32_t, 3> normalIndices{kNoNormal, kNoNormal, kNoNormal};
    TNormal normal{}; ///< of the face, of any length; the corners run counter-clockwise round it

    /// These throw for a corner above 2.
    std::uint32_t GetVertexIndex(std::uint32_t corner) const
    {
        CheckIndex(corner, vertexIndices.size());
        return vertexIndices[corner];
    }
    std::int32_t GetNormalIndex(std::uint32_t corner) const
    {
        CheckIndex(corner, normalIndices.size());
        return normalIndices[corner];
    }

    friend bool operator==(const qdTTriangle&, const qdTTriangle&) = default;
};

/// The cross product of the sides; twice as long as the triangle's area is large.
template <class T>
constexpr qdTPoint3d<T> GetFaceNormal(const qdTPoint3d<T>& p0, const qdTPoint3d<T>& p1, const qdTPoint3d<T>& p2)
{
    return Cross(p2 - p1, p0 - p1);
}
} // namespace cadcam
