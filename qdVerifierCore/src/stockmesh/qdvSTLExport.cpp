/*
 * Writes the header and a facet count of zero on construction, then appends facets one by one
 * while counting them. `Close` must come last, as only it puts the real count into the file.
 */
#include "qdVerifierCore/src/stockmesh/qdvSTLExport.h"

#include "foundation/qdException.h"
#include "meshes/WriteMeshToSTL.h"

#include <string>

namespace Verifier
{
namespace
{
// Fixed by the binary STL format. The count follows directly, so this is also the offset at which
// `Close` overwrites it.
constexpr std::size_t kHeaderSize = 80;

/// Works with the file. If that fails, throws an exception with this text and the reason.
template <class Work>
auto Try(const wchar_t* error, const Work& work)
try
{
    return work();
}
catch (const misc::qdException& reason)
{
    throw misc::qdException(0, error, &reason);
}

std::string MakeHeader(bool hasColors)
{
    std::string header = "QDZorvex_actual_stock";
    if (hasColors)
    {
        constexpr std::size_t kMaterialSize = 13;
        header += " COLOR=";
        // Given as a list, because a zero byte would end a string literal.
        header += {'\xff', '\0', '\0', '\xff'}; // for facets without a colour
        header += ",MATERIAL=" + std::string(kMaterialSize, '\0');
    }
    header.resize(kHeaderSize, ' ');
    return header;
}

/// Packs a colour into 15 bits: five for each component, red in the lowest ones.
std::uint16_t Pack(const qdvColorData& color)
{
    // Dropping the lowest three bits takes each component from 0..255 to 0..31: red 255 gives 31,
    // and green 8 gives 1, which is 32 in its place.
    return static_cast<std::uint16_t>(color.red >> 3 | color.green >> 3 << 5 | color.blue >> 3 << 10);
}
} // namespace

qdvSTLExport::qdvSTLExport(const misc::qdstring& file, bool hasColors)
    : m_file(Try(L"Failed to open file", [&] { return misc::qdOutputFile(file); })), m_hasColors(hasColors)
{
    Try(L"File write failed",
        [&]
        {
            const std::string header = MakeHeader(hasColors);
            m_file.Write(header.data(), header.size());
            m_file.Write(&m_facetCount, sizeof m_facetCount);
        });
}

bool qdvSTLExport::AddTriangleWithColor(const Point& a, const Point& b, const Point& c, const qdvColorData& color)
{
    if (!m_hasColors && color != qdvColorData())
        misc::ThrowException("Verifier::qdvSTLExport::AddTriangleWithColor: you have to enable color exporting to use "
                             "AddTriangleWithColor");
    if (a == b || b == c || c == a)
        return false;
    cadcam::STLFacet facet{.corners = {a, b, c}, .attribute = Pack(color)};
    const Point normal = cadcam::GetFaceNormal(facet.corners[0], facet.corners[1], facet.corners[2]);
    // A triangle without an area has no direction to normalize; dividing by its zero length is
    // avoided.
    if (const float length = Length(normal); length > 0)
        facet.normal = normal / length;
    Try(L"File write failed", [&] { facet.Write(m_file); });
    // Counted after writing, so a facet whose writing threw isn't included.
    ++m_facetCount;
    return true;
}

void qdvSTLExport::Close()
{
    Try(L"File write failed",
        [&]
        {
            m_file.Overwrite(kHeaderSize, &m_facetCount, sizeof m_facetCount);
            m_file.Flush();
        });
}
} // namespace Verifier
