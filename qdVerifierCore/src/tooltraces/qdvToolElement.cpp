/*
 * Makes the meshes, closed surfaces and sections of a tool's solid on demand and keeps them for
 * later calls. They lie in a block that elements of equal tools share, so what one has made serves
 * the others. The mesh is made once, while surfaces and sections are looked up by offset and
 * tolerance. Each of these two maps has a mutex that is also held while an entry is made, so
 * threads that want the same one wait instead of repeating the work.
 */
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/bodies/SewSeams.h"
#include "qdVerifierCore/src/tooltraces/FindToolJoints.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMeshUtility.h"
#include "qdVerifierCore/src/tooltraces/qdvToolSection.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"
#include "tools/parts/qdSolidDefinition.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <utility>

namespace Verifier
{
struct qdvToolElement::LazyShapes
{
    std::once_flag isCreated;
    misc::qdAutoPointer<cadcam::qdTMesh<float>> mesh;

    // By offset and tolerance.
    std::mutex surfacesMutex;
    std::map<std::pair<float, float>, std::shared_ptr<const SI::ClosedSurface>> surfaces;
    std::mutex sectionsMutex;
    std::map<std::pair<double, double>, std::shared_ptr<const qdvToolSection>> sections;
};

namespace
{
/// CAD systems give each face points of its own, which needn't meet those of its neighbours to the last bit.
misc::qdAutoPointer<cadcam::qdTMesh<float>> CreateSewnMesh(const qdvToolElement& element, float tolerance)
{
    // The offset is 0 because GetClosedSurface applies its own to the sewn mesh.
    auto mesh = qdvToolMeshUtility::CreateToolElementMesh(element, tolerance, 0);
    SewSeams(*mesh, 0);
    return mesh;
}
} // namespace

qdvToolElement::qdvToolElement(const qdvTool& tool, qdvToolElementType type, std::int32_t index, const Solid& solid,
    const qdvTransform3d& transform)
    : m_tool(&tool),
      m_type(type),
      m_id{tool.GetIndex(), index},
      m_solid(&solid),
      m_transform(transform),
      m_shapes(std::make_shared<LazyShapes>())
{
    // For a solid without extent the box stays uninitialized, and GetMeshTolerance then falls back
    // to a fixed value.
    if (const auto box = solid.GetBoundingBox(); box.IsInitialized())
        m_box = {static_cast<cadcam::qdTPoint3d<float>>(box.GetMinimum()),
            static_cast<cadcam::qdTPoint3d<float>>(box.GetMaximum())};
}

// The copy shares the shapes and the solid, so only the way back to the tool and its index change.
// The definition that owns the solid must outlive both elements.
qdvToolElement::qdvToolElement(const qdvToolElement& equal, const qdvTool& tool) : qdvToolElement(equal)
{
    m_tool = &tool;
    m_id.toolIndex = tool.GetIndex();
}

const cadcam::qdTMesh<float>& qdvToolElement::GetMesh() const
{
    // If the creation throws, the flag stays unset and the next call tries again.
    std::call_once(m_shapes->isCreated, [this] { m_shapes->mesh = CreateSewnMesh(*this, GetMeshTolerance()); });
    return *m_shapes->mesh;
}

std::shared_ptr<const SI::ClosedSurface> qdvToolElement::GetClosedSurface(float offset, float tolerance) const
{
    constexpr std::size_t kMostSurfaces = 8; // hosts seldom change their tolerances
    constexpr float kFinest = 0.05f;         // of the usual one: large tools would get too many triangles
    const float usualTolerance = GetMeshTolerance();
    // Zero, negative, NaN and coarser tolerances all mean the usual one.
    const float wanted = tolerance > 0 && tolerance < usualTolerance ? tolerance : usualTolerance;
    // The order of the arguments matters, since std::max returns the first when the second is NaN.
    // With a usual tolerance of 0.01, a wanted 0.0001 and a multiplier of 1, the result is 0.0005.
    tolerance =
        std::max(kFinest * usualTolerance, wanted * qdDebugSettings::GetMeshCuttingToleranceMultiplier()); // not NaN
    const cadcam::qdTMesh<float>& usual = GetMesh();
    const std::scoped_lock lock(m_shapes->surfacesMutex);
    auto& surfaces = m_shapes->surfaces;
    // The key holds the tolerance after these adjustments, so requests that end up at the same
    // value share a surface.
    const std::pair key(offset, tolerance);
    if (const auto known = surfaces.find(key); known != surfaces.end())
        return known->second;
    // Dropping everything is harmless to callers, whose shared pointers keep their surfaces alive.
    if (surfaces.size() == kMostSurfaces)
        surfaces.clear();

    const auto other = tolerance == usualTolerance ? nullptr : CreateSewnMesh(*this, tolerance);
    const cadcam::qdTMesh<float>& mesh = other ? *other : usual;
    SI::ClosedSurface surface = SI::MakeClosedSurface(mesh, offset);
    if (surface.hadHoles)
        LogLine() << "WARNING: unclosed mesh used for mesh tool simulation!";
    if (offset > 0 && !surface.triangles.empty())
        if (const qdvToolElementJoints joints = FindToolJoints(*m_tool).at(m_id.elementIndex); joints.m_ledge > 0)
            SI::CutBottom(surface, joints.GetLowestGrowth(offset));
    // The radius of a grown surface is measured from the points before growing, so it doesn't
    // include the offset.
    if (offset > 0)
    {
        surface.radius = 0;
        for (const auto& point : mesh.GetPoints())
            surface.radius = std::max(surface.radius, Length(SI::ClosedSurface::Vector(point) - surface.middle));
    }
    return surfaces[key] = std::make_shared<const SI::ClosedSurface>(std::move(surface));
}

std::shared_ptr<const qdvToolSection> qdvToolElement::GetSection(
    const qdvAdditionalToolData& toolData, double offset, double tolerance) const
{
    constexpr std::size_t kMostSections = 64; // rapid moves and safety distances bring many offsets
    const std::scoped_lock lock(m_shapes->sectionsMutex);
    auto& sections = m_shapes->sections;
    // The tool data isn't part of the key: it counts only when the section is made, and later
    // calls with the same offset and tolerance get that section.
    const std::pair key(offset, tolerance);
    if (const auto known = sections.find(key); known != sections.end())
        return known->second;
    if (sections.size() == kMostSections)
        sections.clear();
    // The right side is evaluated first, so a throw while making the section leaves no empty entry
    // in the map.
    return sections[key] =
               std::make_shared<const qdvToolSection>(CreateToolSection(*this, toolData, offset, tolerance));
}

/// A share of the solid's size. Sides without end don't count, but then the rest decides more coarsely.
float qdvToolElement::GetMeshTolerance() const
{
    constexpr float kEndless = 1e30f;
    constexpr double kNothing = 1e-6;
    constexpr float kForNothing = 2e-6f;
    if (!m_box.IsInitialized())
        return kForNothing;

    const auto size = m_box.GetSize();
    const bool isEndless = std::max({size.x, size.y, size.z}) >= kEndless;
    double squares = 0;
    for (const double side : {size.x, size.y, size.z})
        if (side < kEndless)
            squares += side * side;
    // A solid of 10 by 10 by 100 has a diagonal of about 101 and gets 0.0101. If the long side is
    // endless, the diagonal of the rest, 14.1, gives 0.141.
    const double tolerance = std::sqrt(squares) * (isEndless ? 1e-2 : 1e-4);
    // This also catches a box shrunk to a point and one whose sides are all endless, where the sum
    // is 0.
    return tolerance > kNothing ? static_cast<float>(tolerance) : kForNothing;
}
} // namespace Verifier
