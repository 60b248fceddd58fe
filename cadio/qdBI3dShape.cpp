/*
 * Turns a stored solid into a shape object: a number for the kind comes first, then the values
 * that its constructor needs. Where the stream has them in the constructor's order, Make reads
 * them and passes them on; the cylinder and the truncated cone go through locals because their
 * order differs.
 */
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
    // The position is the stored number, from 0 for a box to 5 for a closed torus, so new kinds
    // can only go at the end.
    Box,
    Sphere,
    Cylinder,
    Cone,
    TruncatedCone,
    ClosedTorus
};
} // namespace

template <class T>
auto qdBI3dShape<T>::Read() -> ShapePointer
{
    using Point = qdTPoint3d<T>;
    using Faces = std::uint32_t;
    switch (Read<Kind>())
    {
    case Kind::Box:
        return Make<qdBox<T>, Point, Point, Point, T>();
    case Kind::Sphere:
        return Make<qdSphere<T>, Point, T>();
    case Kind::Cylinder:
    {
        const auto [bottom, top, radius, faces] = Read<Point, Point, T, Faces>();
        return misc::MakeAutoPointer<qdCylinder<T>>(bottom, top, faces, radius);
    }
    case Kind::Cone:
        return Make<qdCone<T>, Point, T, Point, Faces>();
    case Kind::TruncatedCone:
    {
        const auto [bottom, top, bottomRadius, topRadius, faces] = Read<Point, Point, T, T, Faces>();
        return misc::MakeAutoPointer<qdTruncatedCone<T>>(bottom, bottomRadius, top, topRadius, faces);
    }
    case Kind::ClosedTorus:
        return Make<qdClosedTorus<T>, Point, Point, T>();
    }
    // Read casts the number unchecked, so a 6 or a negative one matches no case and ends here.
    misc::ThrowException("Unknown geometric type");
}

/// Of what its constructor takes, in that order.
template <class T>
template <class Shape, class... Values>
auto qdBI3dShape<T>::Make() -> ShapePointer
{
    const auto make = [](const Values&... values) { return misc::MakeAutoPointer<Shape>(values...); };
    return std::apply(make, Read<Values...>());
}

template class qdBI3dShape<float>;
template class qdBI3dShape<double>;
} // namespace cadcam
