#pragma once

#include "foundation/qdAutoPointer.h"
#include "tools/qdToolVisitor.h"

namespace cadcam
{
/// Makes a class a kind of its own to tool visitors and copies: `class qdEndMill : public qdToolKind<qdEndMill, Base>`.
template <class Kind, class Base>
class QD_API qdToolKind : public Base
{
public:
    using Base::AcceptVisitor;
    void AcceptVisitor(qdToolVisitor& visitor) const override
    {
        void (qdToolVisitor::*const visit)(const Kind&) = &qdToolVisitor::Visit; // `ToolKinds.inc` must have the kind
        (visitor.*visit)(static_cast<const Kind&>(*this));
    }
    misc::qdAutoPointer<qdTool> Clone() const override
    {
        return misc::MakeAutoPointer<Kind>(static_cast<const Kind&>(*this));
    }

protected:
    using Base::Base;
    qdToolKind() = default;
};
} // namespace cadcam
