#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

namespace Verifier
{
/// Whether two stocks are the same, nail for nail. The report tells of the first nail that differs, the log of all. On
/// demand they show in the picture, in the debug drawing "StockCompare".
VerifierUtil::DebugCompareStockResult CompareStocks(const qdvWorkpiece& first, const qdvWorkpiece& second,
    const VerifierUtil::DebugCompareStockSettings& settings, bool drawsDifferences);
} // namespace Verifier
