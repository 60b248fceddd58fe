#pragma once

#include "qdVerifierCore/src/chunks/qdvDsu.h"
#include "qdVerifierCore/src/chunks/qdvMaterialBoard.h"

namespace Verifier
{
/// Unites the intervals that belong to the same piece of material. They are numbered through all boards.
///
/// Where a nail runs along the gap between two neighbours, it tells whether they are one piece: one interval of it must
/// reach from the first to the second. Parts so thin that no such nail meets them hang on whatever lies beside them.
/// Material that meets only at an edge or a corner stays apart.
void JoinTouchingMaterial(const std::vector<qdvMaterialBoard>& boards, qdvDsu& pieces);
} // namespace Verifier
