#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <bit>
#include <cstdint>
#include <vector>

namespace Verifier
{
/// The same for the same place, and spread evenly.
inline std::uint64_t GetNumber(const cadcam::qdTPoint3d<float>& place)
{
    constexpr std::uint64_t kSpread = 0x9E3779B97F4A7C15;
    const auto getBits = [](float value) -> std::uint64_t { return std::bit_cast<std::uint32_t>(value + 0.0f); }; // no -0
    const std::uint64_t number = (getBits(place.x) << 32 | getBits(place.y)) * kSpread;
    return (number ^ number >> 32 ^ getBits(place.z)) * kSpread;
}

/// Numbers vertices as they come. Those that are equal share a number.
template <class Vertex>
struct VertexNumbers
{
    explicit VertexNumbers(std::size_t most) : ends(std::bit_ceil(2 * most + 1)) { vertices.reserve(most); }

    std::uint32_t Find(const Vertex& vertex, const cadcam::qdTPoint3d<float>& place)
    {
        const std::size_t last = ends.size() - 1;
        std::size_t i = GetNumber(place) >> 32 & last; // these bits depend on all of the place
        for (; ends[i] > 0; i = (i + 1) & last)
            if (vertices[ends[i] - 1] == vertex)
                return ends[i] - 1;
        vertices.push_back(vertex);
        ends[i] = static_cast<std::uint32_t>(vertices.size());
        return ends[i] - 1;
    }

    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> ends; ///< the number after each one's, by where it lies
};
} // namespace Verifier
