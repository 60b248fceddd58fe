#pragma once

#include "foundation/qdExport.h"
#include "qdVerifierUtil/src/moves/qdMoveVisitor.h"
#include "qdverifiermath/Frame.h"

namespace VerifierUtil
{
/// One move of the tool, as the host describes it: a value that the host keeps. What is wrong with a move shows when it
/// is simulated.
class QD_API qdMove
{
public:
    using Frame = MATH::Frame<float>;
    using Point = cadcam::qdTPoint3d<float>;

    virtual ~qdMove() = default;

    virtual void Accept(const qdMoveVisitor& visitor) const { visitor.Visit(*this); }
};
} // namespace VerifierUtil
