#pragma once

#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"

namespace Verifier::Dual
{
class BoardReader;

/// An edge of the grid that crosses a narrow groove, with both sides of it.
struct Groove
{
    int axis;
    Place edge;
    Crossing exit;
    Crossing entry;
};

/// Finds grooves between neighbouring nails of a board. The depth of a groove is where its sides would meet, so nails
/// along the edges may miss it. Where two boards see it, the one counts whose nails lead more straight into it.
std::vector<Groove> FindGrooves(const BoardReader& board);
} // namespace Verifier::Dual
