/*
 * Swaps solid and empty space on the nails of each board inside one common box, then fills the
 * wire cuts over the stock's box and marks that box as changed.
 */
#include "qdVerifierCore/src/workpiece/InvertStock.h"

#include "qdVerifierCore/src/workpiece/WireCuts.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

namespace Verifier
{
void InvertStock(qdvExtFieldWorkpiece& stock)
{
    auto box = stock.GetMaterialBox(); // the outermost nails stand outside the stock
    // Cut-away regions can lie beyond the remaining material, and only what the box covers is
    // inverted.
    if (stock.HasInitialGeometry())
        box.Extend(stock.GetInitialGeometry().GetBoundingBox());
    for (qdvListSurface& board : stock.GetSurfaces())
        board.Invert(board.ToBoard(box));
    stock.GetWireCuts().Fill(stock.GetStockBox());
    stock.MarkChangedInBox(stock.GetStockBox());
}
} // namespace Verifier
