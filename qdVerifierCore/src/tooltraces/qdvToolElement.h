#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdverifiermath/qdvTransform3d.h"

namespace cadcam
{
template <class T>
class qdSolidDefinition;
}

namespace Verifier
{
class qdvTool;

/// One solid of a tool: a revolved profile, a mesh or another body, placed on the tool's axis. It lives as long as its
/// tool.
class qdvToolElement
{
public:
    using Solid = cadcam::qdSolidDefinition<double>;

    /// The transform puts the solid into the tool's frame, whose origin is the tip.
    qdvToolElement(const qdvTool& tool, qdvToolElementType type, std::int32_t index, const Solid& solid,
        const qdvTransform3d& transform);

    const qdvTool& GetTool() const { return *m_tool; }
    qdvToolElementType GetType() const { return m_type; }
    qdvToolElementId GetId() const { return m_id; }
    const Solid& GetSolid() const { return *m_solid; }
    const qdvTransform3d& GetSolidTransform() const { return m_transform; }

    /// Of the solid in its own frame.
    const cadcam::qd3dBoundingBox<float>& GetBox() const { return m_box; }

private:
    const qdvTool* m_tool;
    qdvToolElementType m_type;
    qdvToolElementId m_id;
    const Solid* m_solid; ///< owned by the tool's definition
    qdvTransform3d m_transform;
    cadcam::qd3dBoundingBox<float> m_box;
};
} // namespace Verifier
