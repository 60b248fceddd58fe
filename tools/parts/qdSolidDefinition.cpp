#include "tools/parts/qdSolidDefinition.h"

namespace cadcam
{
template <class T>
T qdSolidDefinition<T>::GetHeight() const
{
    const qd3dBoundingBox<T> box = GetBoundingBox();
    return box.IsInitialized() ? box.GetMaximum().z - box.GetMinimum().z : T(0);
}

template <class T>
qd2dBoundingBox<T> qdSolidDefinition<T>::GetProfileBoundingBox() const
{
    const qd3dBoundingBox<T> box = GetBoundingBox();
    return {{box.GetMinimum().x, box.GetMinimum().z}, {box.GetMaximum().x, box.GetMaximum().z}};
}

template class qdSolidDefinition<double>;
} // namespace cadcam
