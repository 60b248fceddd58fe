/*
 * Puts an empty polyline fit behind a helix, or into an empty section, before a move is inserted.
 */
#include "cadio/toolpath/qdTPSection.h"

#include "cadio/toolpath/qdTPHelixFit.h"

namespace cadcam
{
void qdTPSection::PrepareInsertion()
{
    const Children& fits = GetChildren();
    if (fits.empty() || dynamic_cast<const qdTPHelixFit*>(&*fits.back()))
        AddChild(misc::MakeAutoPointer<qdTPPolyLineFit>());
}
} // namespace cadcam
