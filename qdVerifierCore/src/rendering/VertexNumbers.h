#pragma once

#include "meshes/PointWelding.h"

namespace Verifier
{
/// Numbers vertices as they come. Those that are equal share a number.
template <class Vertex>
struct VertexNumbers
{
    explicit VertexNumbers(std::size_t most) : numbers(std::bit_ceil(2 * most + 1), cadcam::kFreePlace)
    {
        vertices.reserve(most);
    }

    std::uint32_t Find(const Vertex& vertex, const cadcam::qdTPoint3d<float>& place)
    {
        std::uint32_t& number = cadcam::FindPlace(
            numbers, GetHash(place), [&](std::uint32_t other) { return !(vertices[other] == vertex); });
        if (number == cadcam::kFreePlace)
        {
            number = static_cast<std::uint32_t>(vertices.size());
            vertices.push_back(vertex);
        }
        return number;
    }

    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> numbers; ///< a hash table of the vertices, by their positions
};
} // namespace Verifier
