#pragma once

#include "meshes/qdContainerMesh.h"
#include "meshes/qdMeshOrientationOptions.h"

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

namespace cadcam
{
/// Winds triangles consistently. Those that share an edge with exactly one other are connected there; each connected
/// part gets one winding.
template <class T>
class QD_API qdMeshOrientationBuilder
{
public:
    using Point = qdTPoint3d<T>;
    using Points = std::vector<Point>;
    using Triangles = typename qdContainerMesh<T>::Triangles;

    explicit qdMeshOrientationBuilder(const qdMeshOrientationOptions<T>& options) : m_options(options) {}

    void Reserve(std::size_t triangleCount) { m_triangles.reserve(triangleCount); }

    /// Leaves out a triangle that has one corner twice.
    void AddTriangle(std::uint32_t i0, std::uint32_t i1, std::uint32_t i2);

    /// The same for `GetResult`, which joins equal points.
    void AddTriangle(const Point& p0, const Point& p1, const Point& p2);

    /// The indices of the triangles refer to these points. Appends a list for each connected part, or continues the
    /// last list unless they are wanted separately. `changed` tells whether any triangle was turned.
    void Orient(const Points& points, bool separate, bool& changed,
        std::vector<misc::qdAutoPointer<Triangles>>& components) const;

    /// All triangles that were added by their points, and these points.
    std::pair<misc::qdAutoPointer<Triangles>, misc::qdAutoPointer<Points>> GetResult(bool& changed) const;

private:
    qdMeshOrientationOptions<T> m_options;
    std::vector<std::array<std::uint32_t, 3>> m_triangles;
    Points m_points;
};

extern template class qdMeshOrientationBuilder<float>;
extern template class qdMeshOrientationBuilder<double>;
} // namespace cadcam
