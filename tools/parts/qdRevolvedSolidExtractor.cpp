/*
 * Refuses solids that are not revolved, with a `qdcadcamException` whose number tells which kind
 * was met. The numbers match those that `HolderSolidExtractor` uses for the same kinds, so a
 * change to one belongs in both.
 */
#include "tools/parts/qdRevolvedSolidExtractor.h"

#include "foundation/qdcadcamException.h"

namespace cadcam
{
template <class T>
void qdRevolvedSolidExtractor<T>::Visit(const qdWireSolidDefinition<T>&)
{
    throw qdcadcamException(2173);
}

template <class T>
void qdRevolvedSolidExtractor<T>::Visit(const qdContourTurningSolidDefinition<T>&)
{
    throw qdcadcamException(3414);
}

template <class T>
void qdRevolvedSolidExtractor<T>::Visit(const qdTurningSolidDefinition<T>&)
{
    throw qdcadcamException(2030);
}

template <class T>
void qdRevolvedSolidExtractor<T>::Visit(const qdMeshSolidDefinition<T>&)
{
    throw qdcadcamException(2172);
}

template <class T>
void qdRevolvedSolidExtractor<T>::Visit(const qdExtrudedSolidDefinition<T>&)
{
    throw qdcadcamException(2171);
}

template <class T>
void qdRevolvedSolidExtractor<T>::Visit(const qdSolidDefinition<T>&)
{
    // Reached by a solid that presents itself only as the base class, so the number can't name its
    // kind.
    throw qdcadcamException(2177);
}

template class qdRevolvedSolidExtractor<double>;
} // namespace cadcam
