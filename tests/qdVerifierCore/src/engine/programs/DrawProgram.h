#pragma once

#include "tests/qdVerifierCore/src/engine/programs/Program.h"

namespace Verifier::Programs
{
/// Half of the programs have round numbers, which often are equal, so their tools touch nails and walls exactly and
/// stand square to their way.
Program DrawProgram(unsigned seed);
} // namespace Verifier::Programs
