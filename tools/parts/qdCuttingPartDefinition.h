#pragma once

#include "tools/parts/qdToolPartDefinition.h"

namespace cadcam
{
/// The part that may touch the stock.
template <class T>
class QD_API qdCuttingPartDefinition : public qdToolPartDefinition<T>
{
public:
    using qdToolPartDefinition<T>::qdToolPartDefinition;

    void AcceptVisitor(qdToolPartDefinitionVisitor<T>& visitor) const override { visitor.Visit(*this); }
};
} // namespace cadcam
