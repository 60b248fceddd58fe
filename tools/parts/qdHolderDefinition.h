#pragma once

#include "tools/parts/qdToolPartDefinition.h"

namespace cadcam
{
/// What the machine's spindle holds: the topmost part of a tool.
template <class T>
class QD_API qdHolderDefinition : public qdToolPartDefinition<T>
{
public:
    using qdToolPartDefinition<T>::qdToolPartDefinition;

    void AcceptVisitor(qdToolPartDefinitionVisitor<T>& visitor) const override { visitor.Visit(*this); }
};
} // namespace cadcam
