#pragma once

#include "meshes/Declarations.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdverifiermath/qdvTransform3d.h"
#include "tools/Declarations.h"

#include <memory>

namespace Verifier
{
namespace SI
{
struct ClosedSurface;
}

/// One solid of a tool: a revolved profile, a mesh or another body, placed on the tool's axis. It lives until its tool
/// makes its elements anew.
class qdvToolElement
{
public:
    using Solid = cadcam::qdSolidDefinition<double>;

    /// The transform puts the solid into the tool's frame, whose origin is the tip.
    qdvToolElement(const qdvTool& tool, qdvToolElementType type, std::int32_t index, const Solid& solid,
        const qdvTransform3d& transform);

    /// The same solid in another tool that is equal. They share their meshes and sections.
    qdvToolElement(const qdvToolElement& equal, const qdvTool& tool);

    const qdvTool& GetTool() const { return *m_tool; }
    std::int32_t GetToolIndex() const { return m_id.toolIndex; }

    qdvToolElementType GetType() const { return m_type; }
    qdvToolElementId GetId() const { return m_id; }
    const Solid& GetSolid() const { return *m_solid; }
    const qdvTransform3d& GetSolidTransform() const { return m_transform; }

    /// Of the solid in its own frame.
    const cadcam::qd3dBoundingBox<float>& GetBox() const { return m_box; }

    /// In the frame of the tool. The first call creates it; several threads may call.
    const cadcam::qdTMesh<float>& GetMesh() const;

    /// The mesh as the engine sweeps it, grown by the offset, or shrunk when it is negative. The first calls with an
    /// offset wait until it is made; several threads may call. A tolerance above 0 asks for one that is closer to the
    /// solid.
    std::shared_ptr<const SI::ClosedSurface> GetClosedSurface(float offset, float tolerance = 0) const;

    /// What cuts a turning stock, made by `CreateToolSection` for the first call with this offset and tolerance.
    /// Several threads may call.
    std::shared_ptr<const qdvToolSection> GetSection(
        const qdvAdditionalToolData& toolData, double offset, double tolerance) const;

    /// How far the mesh may stray from the solid.
    float GetMeshTolerance() const;

private:
    struct LazyShapes;

    const qdvTool* m_tool;
    qdvToolElementType m_type;
    qdvToolElementId m_id;
    const Solid* m_solid; ///< owned by the tool's definition
    qdvTransform3d m_transform;
    cadcam::qd3dBoundingBox<float> m_box;
    std::shared_ptr<LazyShapes> m_shapes;
};
} // namespace Verifier
