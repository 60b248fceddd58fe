#include "cadio/qdBI3dShape.h"

#include "foundation/qdException.h"
#include "meshes/shapes/qdBox.h"
#include "meshes/shapes/qdClosedTorus.h"
#include "meshes/shapes/qdCone.h"
#include "meshes/shapes/qdCylinder.h"
#include "meshes/shapes/qdSphere.h"

namespace cadcam
{
namespace
{
/// What a record begins with.
enum class Kind : std::int32_t
{
    Box,
    Sphere,
    Cylinder,
    Cone,
    TruncatedCone,
    ClosedTorus
};

template <class Shape>
auto Share(const Shape& shape)
{
    return misc::MakeAutoPointer<Shape>(shape);
}
} // namespace

template <class T>
auto qdBI3dShape<T>::Read() -> ShapePointer
{
    switch (static_cast<Kind>(m_reader.Read<std::int32_t>())) // braces read their values in order
    {
    case Kind::Box:
        return Share(qdBox<T>{ReadPoint(), ReadPoint(), ReadPoint(), ReadNumber()});
    case Kind::Sphere:
        return Share(qdSphere<T>{ReadPoint(), ReadNumber()});
    case Kind::Cylinder:
        return ReadCylinder();
    case Kind::Cone:
        return Share(qdCone<T>{ReadPoint(), ReadNumber(), ReadPoint(), ReadFaces()});
    case Kind::TruncatedCone:
        return ReadTruncatedCone();
    case Kind::ClosedTorus:
        return Share(qdClosedTorus<T>{ReadPoint(), ReadPoint(), ReadNumber()});
    }
    misc::ThrowException("Unknown geometric type");
}

template <class T>
qdTPoint3d<T> qdBI3dShape<T>::ReadPoint()
{
    return {ReadNumber(), ReadNumber(), ReadNumber()};
}

template <class T>
auto qdBI3dShape<T>::ReadCylinder() -> ShapePointer
{
    const qdTPoint3d<T> bottom = ReadPoint();
    const qdTPoint3d<T> top = ReadPoint();
    const T radius = ReadNumber();
    return Share(qdCylinder<T>(bottom, top, ReadFaces(), radius));
}

template <class T>
auto qdBI3dShape<T>::ReadTruncatedCone() -> ShapePointer
{
    const qdTPoint3d<T> bottom = ReadPoint();
    const qdTPoint3d<T> top = ReadPoint();
    const T bottomRadius = ReadNumber();
    const T topRadius = ReadNumber();
    return Share(qdTruncatedCone<T>(bottom, bottomRadius, top, topRadius, ReadFaces()));
}

template class qdBI3dShape<float>;
template class qdBI3dShape<double>;
} // namespace cadcam
