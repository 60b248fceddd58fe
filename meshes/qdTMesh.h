#pragma once

#include "meshes/qd3dObject.h"
#include "meshes/qdContainerMesh.h"

#include <mutex>
#include <optional>

namespace cadcam
{
/// The triangle mesh that host and engine pass around.
template <class T>
class QD_API qdTMesh : public qdContainerMesh<T>, public qd3dObject<T>
{
public:
    using typename qdContainerMesh<T>::Points;
    using typename qdContainerMesh<T>::Triangles;
    using Units = measures::qdMeasurable::Units;

    explicit qdTMesh(Units units);

    /// The corners of a triangle run counter-clockwise seen from outside. Its normals may be left out.
    qdTMesh(const Points& points, const Triangles& triangles, Units units);
    qdTMesh(misc::qdAutoPointer<Points> points, misc::qdAutoPointer<Triangles> triangles, Units units);
    explicit qdTMesh(const qdContainerMesh<T>& other);
    qdTMesh(const qdTMesh& other);
    qdTMesh& operator=(const qdTMesh& other);

    /// Takes over the units and the content of a mesh of the other precision, but keeps its own point precision.
    template <class U>
    void Assign(const qdTMesh<U>& source);
    static void AssignFromDouble(const qdTMesh<double>& source, qdTMesh<float>& target) { target.Assign(source); }

    void AcceptVisitor(qd3dObjectVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd3dObjectConstVisitor<T>& visitor) const override { visitor.Visit(*this); }

    /// The box of the triangles' corners; points without a triangle don't count. It is kept until the next change.
    qd3dBoundingBox<T> GetBoundingBox() const override;
    qd3dBoundingBox<T> ComputeBoundingBox() const; ///< the same box, found anew

protected:
    void OnChange() override { m_box.reset(); }

private:
    mutable std::mutex m_boxMutex; ///< guards the box while several threads read the mesh
    mutable std::optional<qd3dBoundingBox<T>> m_box;
};

extern template void qdTMesh<float>::Assign(const qdTMesh<double>&);
extern template void qdTMesh<double>::Assign(const qdTMesh<float>&);
extern template class qdTMesh<float>;
extern template class qdTMesh<double>;
} // namespace cadcam
