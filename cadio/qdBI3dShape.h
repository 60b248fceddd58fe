#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdBIBasicTypes.h"

namespace cadcam
{
template <class T>
class qd3dShape;
template <class T>
struct qdTPoint3d;

/// Reads the records of solids that are given by a few numbers. Damaged ones throw.
template <class T>
class qdBI3dShape
{
public:
    using ShapePointer = misc::qdAutoPointer<qd3dShape<T>>;

    explicit qdBI3dShape(misc::qdBinInputStream& stream) : m_reader(stream, {}) {}

    ShapePointer Read();

private:
    T ReadNumber() { return m_reader.Read<T>(); }
    std::uint32_t ReadFaces() { return m_reader.Read<std::uint32_t>(); }
    qdTPoint3d<T> ReadPoint();
    ShapePointer ReadCylinder();
    ShapePointer ReadTruncatedCone();

    misc::qdBIBasicTypes m_reader;
};

extern template class qdBI3dShape<float>;
extern template class qdBI3dShape<double>;
} // namespace cadcam
