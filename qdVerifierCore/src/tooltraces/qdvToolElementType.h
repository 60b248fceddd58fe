#pragma once

#include <array>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>

namespace Verifier
{
/// The part of a tool that an element belongs to.
enum class qdvToolElementType : std::uint32_t
{
    Flute = 1,
    Shaft = 2,
    Arbor = 3,
    Holder = 4
};

/// One value for each part of a tool, in the order flute, shaft, arbor, holder.
template <class T>
using PerToolPart = std::array<T, 4>;

constexpr std::size_t ToIndex(qdvToolElementType type)
{
    return static_cast<std::size_t>(type) - 1;
}

/// Throws for an index above 3.
qdvToolElementType FromIndex(std::size_t index);

/// Names an element in the whole simulation.
struct qdvToolElementId
{
    std::int32_t toolIndex = -1; ///< in the list of all tools
    std::int32_t elementIndex = 0;

    friend auto operator<=>(const qdvToolElementId&, const qdvToolElementId&) = default;
};
} // namespace Verifier

template <>
struct std::hash<Verifier::qdvToolElementId>
{
    std::size_t operator()(const Verifier::qdvToolElementId& id) const
    {
        return (static_cast<std::size_t>(id.toolIndex) << 32 | static_cast<std::uint32_t>(id.elementIndex)) *
               0x9E3779B97F4A7C15u;
    }
};
