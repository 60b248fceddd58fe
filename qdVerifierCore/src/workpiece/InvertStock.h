#pragma once

#include "qdVerifierCore/src/names/Declarations.h"

namespace Verifier
{
/// Makes air of the material, and material of the air around it.
void InvertStock(qdvExtFieldWorkpiece& stock);
} // namespace Verifier
