#pragma once

#include <cstdint>

namespace cadcam
{
/// What the record of a tool begins with.
enum class qdToolCode : std::int32_t
{
#define QD_TOOL(kind, code) kind = code,
#include "cadio/StoredTools.inc"
};

/// What the record of a tool's solid names after its units.
enum class qdSolidCode : std::int32_t
{
    Revolved,
    Extruded,
    Mesh,
    Turning,
    Wire,
    ContourTurning
};
} // namespace cadcam
