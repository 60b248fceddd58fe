#pragma once

#include <cstdint>

namespace Verifier
{
enum class qdvToolElementType : std::uint32_t;
}

namespace Verifier::qdvCollisionHandling
{
/// How deep a part of the tool may go into the material before that is a collision.
struct Tolerances
{
    float m_flute = 0;
    float m_shaft = 0;
    float m_arbor = 0;
    float m_holder = 0;
    float m_rapid = 0;             ///< of all parts in rapid moves
    float m_rapidAcceleration = 0; ///< length of rapid travel after a cut that still counts as cut
    float m_epsilon = 0;           ///< how near two coordinates of the stock may be to count as one

    bool operator==(const Tolerances&) const = default;
};

/// How near a part of the tool may come to the material.
struct SafetyDistances
{
    float m_flute = 0;
    float m_shaft = 0;
    float m_arbor = 0;
    float m_holder = 0;

    /// Throws for a part that doesn't exist.
    float GetForToolElement(qdvToolElementType type) const;

    bool operator==(const SafetyDistances&) const = default;
};
} // namespace Verifier::qdvCollisionHandling
