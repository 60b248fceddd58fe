#pragma once

#include "tools/qdTool.h"
#include "tools/qdToolBranchVisitor.h"
#include "tools/qdToolVisitor.h"

namespace cadcam
{
/// Makes a class a family of its own to visitors of families: `class qdSawingTool : public qdToolFamily<qdSawingTool,
/// Base>`. Its kinds are `qdToolKind`s.
template <class Family, class Base>
class QD_API qdToolFamily : public Base
{
public:
    void AcceptVisitor(qdToolBranchVisitor& visitor) const override
    {
        visitor.Visit(static_cast<const Family&>(*this));
    }
    void AcceptVisitor(qdToolVisitor& visitor) const override { visitor.Visit(static_cast<const qdTool&>(*this)); }

protected:
    using Base::Base;
};
} // namespace cadcam
