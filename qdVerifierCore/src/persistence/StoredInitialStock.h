#pragma once

#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

namespace Verifier
{
using InitialStockPointer = misc::qdAutoPointer<VerifierUtil::qdvInitStockGeometry>;

/// What a stock was made from. Meshes that the host keeps itself stay out of the file.
void SaveInitialStock(qdVerifierBOArchive& archive, const InitialStockPointer& stock);
InitialStockPointer LoadInitialStock(qdVerifierBIArchive& archive);

/// The same as a plain pointer, which only older logs have.
std::unique_ptr<VerifierUtil::qdvInitStockGeometry> LoadPlainInitialStock(qdVerifierBIArchive& archive);
} // namespace Verifier
