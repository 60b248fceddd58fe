#pragma once

#include "meshes/shapes/qd3dShape.h"

#include <cstdint>

namespace cadcam
{
/// Bits for the faces of a shape that is revolved about a centre line.
enum CenterlineFaces : std::uint32_t
{
    LateralFace = 1,
    BottomCap = 2, ///< at the first centre
    TopCap = 4,    ///< at the second centre
    AllFaces = LateralFace | BottomCap | TopCap
};

/// A solid between two discs that stand upright on the line between their centres.
template <class T>
class QD_API qdCenterlineShape : public qd3dShape<T>
{
public:
    using Point = qdTPoint3d<T>;

    const Point& GetBottomCenter() const { return m_bottomCenter; }
    const Point& GetTopCenter() const { return m_topCenter; }
    T GetBottomRadius() const { return m_bottomRadius; }
    T GetTopRadius() const { return m_topRadius; }
    std::uint32_t GetFaces() const { return m_faces; }
    T GetHeight() const { return Length(m_topCenter - m_bottomCenter); }

    qd3dBoundingBox<T> GetBoundingBox() const override;
    T GetVolume() const override;

    /// Only of the chosen faces.
    T GetSurfaceArea() const override;

protected:
    /// Throws when the centres are the same.
    qdCenterlineShape(
        const Point& bottomCenter, T bottomRadius, const Point& topCenter, T topRadius, std::uint32_t faces);

private:
    Point m_bottomCenter;
    Point m_topCenter;
    T m_bottomRadius;
    T m_topRadius;
    std::uint32_t m_faces;
};

extern template class qdCenterlineShape<float>;
extern template class qdCenterlineShape<double>;
} // namespace cadcam
