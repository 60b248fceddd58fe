#pragma once

#include "tools/qdHeldTool.h"

namespace cadcam
{
/// A tool whose cutting part is a flat shape with a thickness, such as a turning insert.
class QD_API qdExtrudedTool : public qdHeldTool
{
public:
    using qdTool::AcceptVisitor;
    void AcceptVisitor(qdToolBranchVisitor& visitor) const override;
    void AcceptVisitor(qdToolVisitor& visitor) const override;

protected:
    /// Arbor and holder may be of any shape.
    using qdHeldTool::qdHeldTool;
};
} // namespace cadcam
