#pragma once

#include <cstdint>

namespace VerifierUtil
{
struct qdvToolBehavior;
struct qdvToolElementBehavior;
} // namespace VerifierUtil

namespace Verifier
{
/// The part of a tool that an element belongs to.
enum class qdvToolElementType : std::int32_t
{
    Flute = 1, ///< what cuts
    Shaft,
    Arbor,
    Holder
};

/// From 0 for the flute to 3 for the holder; throws for any other index.
qdvToolElementType ToToolElementType(std::int32_t index);

/// Throws for a type that doesn't exist.
const VerifierUtil::qdvToolElementBehavior& GetToolElementBehavior(
    const VerifierUtil::qdvToolBehavior& behavior, qdvToolElementType type);
} // namespace Verifier
