/*
 * Reads the form of an existing stock, whose workspace serves as both of the form's boxes.
 */
#include "qdVerifierCore/src/workpiece/StockForm.h"

#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
StockForm StockForm::Of(const qdvWorkpiece& stock)
{
    return {stock.GetRepresentation(), stock.GetRequestedPrecision(), stock.GetWorkspace(), stock.GetWorkspace()};
}
} // namespace Verifier
