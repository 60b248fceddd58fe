#pragma once

#include "cadio/qdBICadcamTypes.h"
#include "foundation/qdAutoPointer.h"

namespace cadcam
{
template <class T>
class qd3dShape;

/// Reads the records of solids that are given by a few numbers. Damaged ones throw.
template <class T>
class qdBI3dShape : public qdBICadcamTypes
{
public:
    using ShapePointer = misc::qdAutoPointer<qd3dShape<T>>;

    /// The records are the same in all versions.
    explicit qdBI3dShape(misc::qdBinInputStream& stream) : qdBICadcamTypes(stream, kLastVersion, {}) {}

    using qdBICadcamTypes::Read;
    ShapePointer Read();

private:
    template <class Shape, class... Values>
    ShapePointer Make();
};
} // namespace cadcam
