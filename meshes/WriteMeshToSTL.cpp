/*
 * Writes a mesh of floats or doubles as binary or text STL through one template, `Write`. It
 * checks the indices, fetches the header of the file about to be replaced, and only then opens the
 * output and passes it to the writer for the format. Errors from opening, writing or flushing are
 * wrapped in one that names the path.
 */
#include "meshes/WriteMeshToSTL.h"

#include "foundation/files/qdFileFunctions.h"
#include "foundation/qdException.h"
#include "foundation/streams/qdBOBasicTypes.h"
#include "foundation/streams/qdOutputFile.h"
#include "foundation/streams/qdStdInputStream.h"
#include "meshes/ToFloat.h"

#include <charconv>
#include <string>

namespace cadcam
{
namespace
{
constexpr std::size_t kHeaderSize = 80;

std::string GetHeader(const misc::qdstring& path, bool keep)
{
    std::string header;
    if (keep && misc::GetFileSize(path) > 0)
    {
        header.resize(kHeaderSize);
        std::size_t size = kHeaderSize;
        misc::qdStdInputStream(path).Read(header.data(), size);
        // Drops what a shorter file couldn't fill, before spaces make up the 80 bytes.
        header.resize(size);
    }
    if (header.empty() || header.starts_with("solid")) // the beginning of text files
        header = "STL File";
    header.resize(kHeaderSize, ' ');
    return header;
}

// The two overloads let the templates treat both kinds of mesh alike: floats pass unchanged,
// doubles are brought into the range of a float.
qdTPoint3d<float> GetStored(const qdTPoint3d<float>& point)
{
    return point;
}
qdTPoint3d<float> GetStored(const qdTPoint3d<double>& point)
{
    return ToFloat(point);
}

template <class T>
void WriteBinary(misc::qdOutputFile& file, const std::string& header, const qdTMesh<T>& mesh)
{
    // The order is fixed by the format: header, 32-bit count, then 50 bytes for each triangle. Two
    // triangles make 80 + 4 + 100 = 184 bytes.
    file.Write(header.data(), header.size());
    misc::qdBOBasicTypes(file).Write(static_cast<std::uint32_t>(mesh.GetTrianglesCount()));
    for (const auto& triangle : mesh.GetTriangles())
    {
        const auto& [a, b, c] = triangle.vertexIndices;
        const auto& points = mesh.GetPoints();
        STLFacet{GetStored(triangle.normal), {GetStored(points[a]), GetStored(points[b]), GetStored(points[c])}}.Write(
            file);
    }
}

/// Six significant digits with a decimal point, whatever the host's language.
void AppendNumber(std::string& text, double number)
{
    constexpr int kDigits = 6;
    std::array<char, 32> buffer;
    // 32 characters are plenty for six digits, sign and exponent, so the conversion can't run out
    // of space. 1234567 becomes 1.23457e+06.
    const auto end =
        std::to_chars(buffer.data(), buffer.data() + buffer.size(), number, std::chars_format::general, kDigits).ptr;
    text.append(buffer.data(), end);
}

template <class T>
void WriteText(misc::qdOutputFile& file, const qdTMesh<T>& mesh, bool writeFloats)
{
    std::string text;
    const auto appendPoint = [&](const char* name, const qdTPoint3d<T>& point)
    {
        // Going through a float changes only meshes of doubles: 1e-40 is written as 0 and 1e39 as
        // 3e+38.
        const auto number =
            static_cast<qdTPoint3d<double>>(writeFloats ? static_cast<qdTPoint3d<T>>(GetStored(point)) : point);
        text += name;
        for (const double coordinate : {number.x, number.y, number.z})
        {
            text += ' ';
            AppendNumber(text, coordinate);
        }
        text += "\r\n";
    };
    // Called after every triangle, so the text in memory stays short however large the mesh is.
    const auto flush = [&]
    {
        file.Write(text.data(), text.size());
        text.clear();
    };
    text = "solid ascii\r\n";
    for (const auto& triangle : mesh.GetTriangles())
    {
        appendPoint("  facet normal", triangle.normal);
        text += "    outer loop\r\n";
        for (const std::uint32_t corner : triangle.vertexIndices)
            appendPoint("      vertex", mesh.GetPoints()[corner]);
        text += "    endloop\r\n  endfacet\r\n";
        flush();
    }
    text += "endsolid\r\n";
    flush();
}

template <class T>
void Write(const misc::qdFileName& name, const qdTMesh<T>& mesh, bool binary, bool keepHeader, bool writeFloats)
{
    mesh.ValidateIndices();
    const misc::qdstring path = name.GetFullPath();
    // Has to be read before the output is opened, since both use the same path.
    const std::string header = GetHeader(path, binary && keepHeader);
    try
    {
        misc::qdOutputFile file(path);
        if (binary)
            WriteBinary(file, header, mesh);
        else
            WriteText(file, mesh, writeFloats);
        // Inside the `try`, so that an error in the last bytes is reported like the others.
        file.Flush();
    }
    catch (const misc::qdException& reason)
    {
        throw misc::qdException(0, L"Can not use " + path + L" to write an STL file.", &reason);
    }
}
} // namespace

void STLFacet::Write(misc::qdBinOutputStream& stream) const
{
    const auto& [a, b, c] = corners;
    // Copied out so that 48 bytes of numbers and 2 of attribute follow each other without the
    // padding that the struct itself may have.
    const float numbers[] = {normal.x, normal.y, normal.z, a.x, a.y, a.z, b.x, b.y, b.z, c.x, c.y, c.z};
    stream.Write(numbers, sizeof numbers); // little-endian, as every number in memory
    stream.Write(&attribute, sizeof attribute);
}

void WriteMeshToSTL(
    const misc::qdFileName& file, const qdTMesh<float>& mesh, bool binary, bool keepHeader, bool writeFloats)
{
    Write(file, mesh, binary, keepHeader, writeFloats);
}

void WriteMeshToSTL(
    const misc::qdFileName& file, const qdTMesh<double>& mesh, bool binary, bool keepHeader, bool writeFloats)
{
    Write(file, mesh, binary, keepHeader, writeFloats);
}
} // namespace cadcam
