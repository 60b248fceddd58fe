#pragma once

#include "tests/qdVerifierCore/src/engine/programs/Program.h"

#include <string>

namespace Verifier::Programs
{
/// Simulates the program, asks for the surface of the stock in all ways that hosts have, and tells where the answers
/// are wrong or differ, if they do: whole meshes, some with a tolerance, meshes in boxes and of chunks, and sections;
/// then the same with finer parts. The number picks the places, tolerances and parts.
std::string FindFaultInSurface(const Program& program, unsigned number);
} // namespace Verifier::Programs
