#pragma once

#include "foundation/Visitor.h"
#include "tools/Declarations.h"

namespace cadcam
{
template <class T>
class qdContourTurningSolidDefinition;
template <class T>
class qdTurningSolidDefinition;
template <class T>
class qdMeshSolidDefinition;
template <class T>
class qdRevolvedSolidDefinition;

/// Tells the kinds of solids apart. The last is for solids that name no kind of their own.
template <class T>
using qdSolidDefinitionVisitorGetter = misc::Visitor<const qdWireSolidDefinition<T>,
    const qdContourTurningSolidDefinition<T>, const qdTurningSolidDefinition<T>, const qdMeshSolidDefinition<T>,
    const qdExtrudedSolidDefinition<T>, const qdRevolvedSolidDefinition<T>, const qdSolidDefinition<T>>;
} // namespace cadcam
