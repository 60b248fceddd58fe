#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdKinetraVerifier.h"

#include <cstdint>
#include <optional>

namespace Verifier
{
/// What a host was told of the engagement of the last move, and what it takes to draw that.
struct EngagementMaps
{
    std::uint64_t number; ///< of no other maps
    float precision;      ///< the thickness of the slices and rings
    float volume;         ///< that was removed
    qdKinetraVerifier::AngleIntervals byHeight;
    qdKinetraVerifier::AngleIntervals byRadius;
    float moveLength;
    float toolRadius;
    float fluteHeight;
    float bottomHeight; ///< from there on the tool has its full radius
};

/// None when the move met nothing.
std::optional<EngagementMaps> MakeEngagementMaps(const qdvSimulationList& simulation, float precision, float volume,
    const qdKinetraVerifier::AngleIntervals& byHeight, const qdKinetraVerifier::AngleIntervals& byRadius);

/// Draws arcs around the tool of the last move, where it touched the material: green those of the heights, blue those
/// of the rings around its tip.
void ShowEngagement(const qdvSimulationList& simulation, const std::optional<EngagementMaps>& maps);
} // namespace Verifier
