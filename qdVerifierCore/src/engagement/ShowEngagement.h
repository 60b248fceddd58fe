#pragma once

#include "qdVerifierUtil/src/interface/qdKinetraVerifier.h"

namespace Verifier
{
class qdvSimulationList;

/// Draws arcs around the tool of the last move, where it touched the material: green those of the heights, blue those
/// of the rings around its tip. Each stands for a slice of the tool of the given thickness.
void ShowEngagement(const qdvSimulationList& simulation, float thickness,
    const qdKinetraVerifier::AngleIntervals& byHeight, const qdKinetraVerifier::AngleIntervals& byRadius);
} // namespace Verifier
