#pragma once

#include "qdVerifierCore/src/deviation/DistanceFunctor.h"
#include "qdVerifierCore/src/deviation/GrowRegions.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

#include <vector>

namespace Verifier::ge
{
using Space = geom::TAlignedBox3<float>;

/// Of a place on the surface of a stock. The tool axis is that of the move that left it, if any did.
Deviation MeasurePoint(const qdvWorkpiece& workpiece, const DistanceFunctor& distances, bool hasZGouge,
    const cadcam::qdTPoint3d<float>& place, const cadcam::qdTPoint3d<float>& normal,
    const cadcam::qdTPoint3d<float>* toolAxis = nullptr);

/// Measures every point in a part of the stock that has no deviation yet, and keeps it there. Throws when the host
/// stops it; the points measured so far may then keep theirs.
void CalculateDeviations(qdvWorkpiece& workpiece, const Space& part, const DistanceFunctor& distances,
    const qdvSimulationList& simulation, bool hasZGouge, qdKinetraVerifierProgressHandler* progressHandler);

struct RegionOptions
{
    std::vector<VerifierUtil::TargetData> targets; ///< with their thresholds
    float deviationOffset;
    bool isGouge; ///< or excess
};

/// By target.
using DeviatingPoints = std::vector<std::vector<DeviatingPoint>>;

/// Finds the places that deviate from a target beyond its threshold, on the surface or where a tool has gone right
/// through the target. Outside of the part those stay that were known.
void FindPoints(const qdvWorkpiece& workpiece, const Space& part, const DistanceFunctor& distances, bool hasZGouge,
    const qdvSimulationList& simulation, const RegionOptions& options, DeviatingPoints& points);

/// The connected regions of such points, each by its worst one. Its move is the index in the move list; the description
/// is empty. Regions of one target follow those of the one before.
std::vector<VerifierUtil::GougeReport> FindRegions(const DeviatingPoints& points, bool isField, bool isGouge);
} // namespace Verifier::ge
