#pragma once

#include <cstdint>

namespace Verifier::qdvMoveIntersection
{
/// How often tools that are meshes went in how many steps, in this process, for the log. Counted while the setting
/// DebugMeshToolsError is on.
namespace SamplingHistogram
{
void Add(std::int32_t steps);

/// Then it begins anew.
void Print();
} // namespace SamplingHistogram
} // namespace Verifier::qdvMoveIntersection
