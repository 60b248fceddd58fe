#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

namespace Verifier
{
/// Compares two stocks nail by nail. The result describes the first nail that differs, and the log counts all. With
/// `drawsDifferences` they are drawn into the picture, as the debug drawing "StockCompare".
VerifierUtil::DebugCompareStockResult CompareStocks(const qdvWorkpiece& first, const qdvWorkpiece& second,
    const VerifierUtil::DebugCompareStockSettings& settings, bool drawsDifferences);
} // namespace Verifier
