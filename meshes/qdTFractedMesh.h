#pragma once

#include "foundation/qdMeasurable.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"

#include <array>
#include <cstdint>
#include <vector>

namespace cadcam
{
/// A solid made of triangles that are each grown by an offset of their own: all that lies no further from one of them
/// than its offset.
template <class T>
class qdTFractedMesh
{
public:
    using Units = measures::qdMeasurable::Units;

    struct m_trianglesStruct
    {
        std::array<qdTPoint3d<T>, 3> corners;
        T offset = 0;
        std::int32_t tag = 0; ///< the colour of its surface, never negative
    };

    qdTFractedMesh(T nailDistance, Units units) : m_nailDistance(nailDistance), m_units(units) {}

    void AddTriangle(const m_trianglesStruct& triangle);

    const std::vector<m_trianglesStruct>& GetTriangles() const { return m_triangles; }
    T GetNailDistance() const { return m_nailDistance; } ///< of the stock to build
    Units GetUnits() const { return m_units; }

    /// The box of the solid; throws when there are no triangles.
    const qd3dBoundingBox<T>& GetBoundingBox() const;

private:
    std::vector<m_trianglesStruct> m_triangles;
    qd3dBoundingBox<T> m_box;
    T m_nailDistance;
    Units m_units;
};
} // namespace cadcam
