#pragma once

#include <cstdint>

namespace Verifier::qdvMoveIntersection
{
/// How often tools that are meshes went in how many steps, in this process, for the log. Counted while the setting
/// DebugMeshToolsError is on; from 2 on, each time has a line of its own, too.
namespace SamplingHistogram
{
void Add(std::int32_t steps, double tolerance);

/// Then it begins anew.
void Print();
} // namespace SamplingHistogram
} // namespace Verifier::qdvMoveIntersection
