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
    qdTMesh(const Points& points, const Triangles& triangles, Units units);
    qdTMesh(misc::qdAutoPointer<Points> points, misc::qdAutoPointer<Triangles> triangles, Units units);
    explicit qdTMesh(const qdContainerMesh<T>& other);
    qdTMesh(const qdTMesh& other);
    qdTMesh& operator=(const qdTMesh& other);

    /// Fills the target with the source's units and content; what a `float` can't hold becomes its nearest sound value.
    static void AssignFromDouble(const qdTMesh<double>& source, qdTMesh<float>& target);

    void AcceptVisitor(qd3dObjectVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd3dObjectConstVisitor<T>& visitor) const override { visitor.Visit(*this); }

    /// The box of the triangles' corners; points without a triangle don't count. It is kept until the next change.
    qd3dBoundingBox<T> GetBoundingBox() const override;

protected:
    void OnChange() override { m_box.reset(); }

private:
    qd3dBoundingBox<T> ComputeBoundingBox() const;

    mutable std::mutex m_boxMutex; ///< guards the box while several threads read the mesh
    mutable std::optional<qd3dBoundingBox<T>> m_box;
};

extern template class qdTMesh<float>;
extern template class qdTMesh<double>;
} // namespace cadcam
