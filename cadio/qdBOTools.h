#pragma once

#include "cadio/qdBO2dGeometry.h"
#include "cadio/qdBOMeshes.h"
#include "tools/Declarations.h"

namespace cadcam
{
/// Writes tools of every kind as records, with all their solids.
class qdBOTools
{
public:
    explicit qdBOTools(misc::qdBinOutputStream& stream) : m_writer(stream), m_geometry(stream), m_meshes(stream) {}

    /// Throws `qdcadcamError::UnknownToolType` for a tool that names no kind.
    void WriteTool(const qdTool& tool);

private:
    class ToolWriter;

    void Put(double value) { m_writer.Write(value); }
    void Put(bool value) { m_writer.Write(value); }
    void Put(const qd2dContour<double>& contour);
    void Put(const qdSolidDefinition<double>& solid);
    template <class Enumeration>
    requires std::is_enum_v<Enumeration> || std::is_same_v<Enumeration, std::int32_t>
    void Put(Enumeration value) { m_writer.Write(static_cast<std::int32_t>(value)); }

    /// One after the other.
    template <class First, class Second, class... Others>
    void Put(const First& first, const Second& second, const Others&... others)
    {
        Put(first);
        Put(second);
        (Put(others), ...);
    }

    misc::qdBOBasicTypes m_writer;
    qdBO2dGeometry m_geometry;
    qdBOMeshes<double> m_meshes;
};
} // namespace cadcam
