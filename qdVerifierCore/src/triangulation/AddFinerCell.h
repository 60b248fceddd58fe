#pragma once

#include "qdVerifierCore/src/triangulation/FieldLines.h"

namespace Verifier
{
/// The surface of a cell with more nails between its own. The moves tell how high these would be. Lines that tell all
/// of their edge stay as they are.
void AddFinerCell(const FieldBorders& field, GridPoint cell, const FieldLines::Around& lines,
    const std::shared_ptr<SweptPlaces>& swept, int finerCount, const FieldTriangleHandler& handle);
} // namespace Verifier
