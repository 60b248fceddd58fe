#pragma once

#include "qdVerifierCore/src/names/Declarations.h"

namespace Verifier
{
/// Exchanges material and air within the stock's box.
void InvertStock(qdvExtFieldWorkpiece& stock);
} // namespace Verifier
