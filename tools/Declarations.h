#pragma once

#include <cstdint>

/// For headers that only name them.
namespace cadcam
{
template <class T>
class qdExtrudedSolidDefinition;
class qdGenericTool;
template <class T>
class qdSolidDefinition;
class qdTool;
enum class qdToolClass : std::uint32_t;
template <class T>
class qdWireSolidDefinition;
} // namespace cadcam
