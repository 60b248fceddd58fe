#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"
#include "qdVerifierUtil/src/moves/qdvLinearCutInterpolator.h"

namespace Verifier
{
/// The tip goes straight and the tool axis along the shortest great circle.
class qdvLinearToolTrace : public qdvToolTrace
{
public:
    Frame GetPositionAt(float t) const override
    {
        return VerifierUtil::qdvLinearCutInterpolator(GetStartPosition(), GetEndPosition()).GetFrame(t);
    }
};
} // namespace Verifier
