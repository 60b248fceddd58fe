#pragma once

#include "tools/parts/qdToolPartDefinition.h"

namespace cadcam
{
/// The tool's shaft.
template <class T>
class QD_API qdNonCuttingPartDefinition : public qdToolPartDefinition<T>
{
public:
    using qdToolPartDefinition<T>::qdToolPartDefinition;

    void AcceptVisitor(qdToolPartDefinitionVisitor<T>& visitor) const override { visitor.Visit(*this); }
};
} // namespace cadcam
