#pragma once

#include "foundation/streams/qdOutputFile.h"
#include "qdVerifierCore/src/triangulation/colors/qdvColorData.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>

namespace Verifier
{
/// Writes a binary STL file triangle by triangle. The file only appears, or replaces an older one, when `Close` is
/// called. Failures throw a `misc::qdException` "Failed to open file" or "File write failed" with the system's reason.
class qdvSTLExport
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    qdvSTLExport(const misc::qdstring& file, bool hasColors);

    /// These return false for a triangle with two equal corners, which isn't written. Other triangles without an area
    /// are written, since the surface wouldn't be closed without them.
    bool AddTriangle(const Point& a, const Point& b, const Point& c) { return AddTriangleWithColor(a, b, c, {}); }
    bool AddTriangleWithColor(const Point& a, const Point& b, const Point& c, const qdvColorData& color);

    void Close();

private:
    misc::qdOutputFile m_file;
    std::uint32_t m_facetCount = 0;
    bool m_hasColors;
};
} // namespace Verifier
