#pragma once

#include <cstdint>

namespace Verifier::qdvMoveIntersection
{
/// Statistics for the log: into how many steps the movements of mesh tools were divided. They are collected while the
/// setting `DebugMeshToolsError` is on; from 2 on, each movement is also logged by itself.
namespace SamplingHistogram
{
void Add(std::int32_t steps, double tolerance);

/// Writes the statistics to the log and clears them.
void Print();
} // namespace SamplingHistogram
} // namespace Verifier::qdvMoveIntersection
