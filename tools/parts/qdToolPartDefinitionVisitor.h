#pragma once

#include "foundation/Visitor.h"

namespace cadcam
{
template <class T>
class qdToolPartDefinition;
template <class T>
class qdHolderDefinition;
template <class T>
class qdArborDefinition;
template <class T>
class qdNonCuttingPartDefinition;
template <class T>
class qdCuttingPartDefinition;

/// Tells the kinds of tool parts apart. The last one is for parts that name no kind of their own.
template <class T>
using qdToolPartDefinitionVisitor = misc::Visitor<const qdHolderDefinition<T>, const qdArborDefinition<T>,
    const qdNonCuttingPartDefinition<T>, const qdCuttingPartDefinition<T>, const qdToolPartDefinition<T>>;
} // namespace cadcam
