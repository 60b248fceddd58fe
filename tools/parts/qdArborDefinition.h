#pragma once

#include "tools/parts/qdToolPartDefinition.h"

namespace cadcam
{
/// The part between the tool's shaft and its holder.
template <class T>
class QD_API qdArborDefinition : public qdToolPartDefinition<T>
{
public:
    using qdToolPartDefinition<T>::qdToolPartDefinition;

    void AcceptVisitor(qdToolPartDefinitionVisitor<T>& visitor) const override { visitor.Visit(*this); }
};
} // namespace cadcam
