#pragma once

#include "qdVerifierUtil/src/interface/qdReportTypes.h"

#include <vector>

namespace Verifier
{
class qdvSimulationList;
}

/// What becomes of the regions before the host sees them.
namespace Verifier::ge
{
using Reports = std::vector<VerifierUtil::GougeReport>;

/// Throws for an unknown mode.
void SortReport(Reports& reports, VerifierUtil::GougeExcessReportMode mode);
void TruncateReport(Reports& reports, VerifierUtil::GougeExcessReportMode mode, std::int32_t size);

/// Counts deviations from the offset, and replaces the index of each move by what the host knows of it.
void FinishReport(Reports& reports, const qdvSimulationList& simulation, float deviationOffset);
} // namespace Verifier::ge
