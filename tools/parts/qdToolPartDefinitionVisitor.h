#pragma once

#include "foundation/qdExport.h"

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

/// Tells the kinds of tool parts apart.
template <class T>
class QD_API qdToolPartDefinitionVisitor
{
public:
    virtual ~qdToolPartDefinitionVisitor() = default;

    virtual void Visit(const qdHolderDefinition<T>&) = 0;
    virtual void Visit(const qdArborDefinition<T>&) = 0;
    virtual void Visit(const qdNonCuttingPartDefinition<T>&) = 0;
    virtual void Visit(const qdCuttingPartDefinition<T>&) = 0;

    /// For parts that name no kind of their own.
    virtual void Visit(const qdToolPartDefinition<T>&) = 0;
};
} // namespace cadcam
