#pragma once

#include "qdVerifierUtil/src/interface/qdReportTypes.h"

#include <vector>

class qdKinetraVerifierProgressHandler;

namespace Verifier
{
class qdvSimulationList;
class qdvWorkpiece;
} // namespace Verifier

namespace Verifier::ge
{
class DistanceFunctor;

/// Measures every point of the stock that has no deviation yet, and keeps it there. Throws when the host stops it; the
/// points measured so far may then keep theirs.
void CalculateDeviations(qdvWorkpiece& workpiece, const DistanceFunctor& distances, const qdvSimulationList& simulation,
    bool hasZGouge, qdKinetraVerifierProgressHandler* progressHandler);

struct RegionOptions
{
    std::vector<VerifierUtil::TargetData> targets; ///< with their thresholds
    float deviationOffset;
    bool isGouge; ///< or excess
};

/// The connected regions that deviate from a target beyond its threshold, each by its worst point. Its move is the
/// index in the move list; the description is empty. Regions of one target follow those of the one before.
std::vector<VerifierUtil::GougeReport> FindRegions(
    const qdvWorkpiece& workpiece, const qdvSimulationList& simulation, const RegionOptions& options);
} // namespace Verifier::ge
