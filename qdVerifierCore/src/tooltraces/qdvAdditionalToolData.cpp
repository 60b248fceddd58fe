#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"

#include "foundation/qdNotBuiltYet.h"

namespace Verifier
{
void qdvAdditionalToolData::PrecomputeNewTool(const qdvTool& tool)
{
    QD_NOT_BUILT_YET("precomputed data of tools");
}
} // namespace Verifier
