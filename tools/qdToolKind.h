#pragma once

#include "tools/qdToolVisitor.h"

namespace cadcam
{
/// Makes a class a kind of its own to tool visitors: `class qdEndMill : public qdToolKind<qdEndMill, Base>`.
template <class Kind, class Base>
class QD_API qdToolKind : public Base
{
public:
    using Base::AcceptVisitor;
    void AcceptVisitor(qdToolVisitor& visitor) const override { visitor.Visit(static_cast<const Kind&>(*this)); }

protected:
    using Base::Base;
    qdToolKind() = default;
};
} // namespace cadcam
