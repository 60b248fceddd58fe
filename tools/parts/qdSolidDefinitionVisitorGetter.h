#pragma once

#include "foundation/qdExport.h"

namespace cadcam
{
template <class T>
class qdSolidDefinition;
template <class T>
class qdWireSolidDefinition;
template <class T>
class qdContourTurningSolidDefinition;
template <class T>
class qdTurningSolidDefinition;
template <class T>
class qdMeshSolidDefinition;
template <class T>
class qdExtrudedSolidDefinition;
template <class T>
class qdRevolvedSolidDefinition;

/// Tells the kinds of solids apart.
template <class T>
class QD_API qdSolidDefinitionVisitorGetter
{
public:
    virtual ~qdSolidDefinitionVisitorGetter() = default;

    virtual void Visit(const qdWireSolidDefinition<T>&) = 0;
    virtual void Visit(const qdContourTurningSolidDefinition<T>&) {}
    virtual void Visit(const qdTurningSolidDefinition<T>&) = 0;
    virtual void Visit(const qdMeshSolidDefinition<T>&) = 0;
    virtual void Visit(const qdExtrudedSolidDefinition<T>&) = 0;
    virtual void Visit(const qdRevolvedSolidDefinition<T>&) = 0;

    /// For solids that name no kind of their own.
    virtual void Visit(const qdSolidDefinition<T>&) = 0;
};
} // namespace cadcam
