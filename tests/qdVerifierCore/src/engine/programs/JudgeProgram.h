#pragma once

#include "tests/qdVerifierCore/src/engine/programs/Program.h"

#include <string>

namespace Verifier::Programs
{
/// Simulates the program and tells where the nails or the reports are wrong, if they are. The nails are judged against
/// the outline of the tools and their ways. What the last move reports is judged, too: each part of the tool against
/// what stood in its way, by when it came there.
std::string FindFault(const Program& program);

/// Tells what changes more than the places of the same program do, which are off by no more than some reach: the
/// volume, the number of pieces, or which parts collide. Nothing when they may come to other nails.
std::string FindFaultInChange(const Program& program, const Program& disturbed, double reach);
} // namespace Verifier::Programs
