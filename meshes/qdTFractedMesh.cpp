/*
 * Collects triangles with their offsets and keeps the box of the whole solid up to date with each
 * one added.
 */
#include "meshes/qdTFractedMesh.h"

#include "foundation/Require.h"

namespace cadcam
{
template <class T>
void qdTFractedMesh<T>::AddTriangle(const m_trianglesStruct& triangle)
{
    qd3dBoundingBox<T> box;
    for (const qdTPoint3d<T>& corner : triangle.corners)
        box.Extend(corner);
    // Grown before merging, because each triangle has its own offset.
    box.Inflate(triangle.offset, triangle.offset, triangle.offset);

    m_triangles.push_back(triangle);
    m_box.Extend(box);
}

template <class T>
const qd3dBoundingBox<T>& qdTFractedMesh<T>::GetBoundingBox() const
{
    misc::Require(m_box.IsInitialized(), "There are empty input mesh and so bbox is uninitialized");
    return m_box;
}

template class qdTFractedMesh<float>;
} // namespace cadcam
