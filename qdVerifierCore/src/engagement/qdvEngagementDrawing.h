#pragma once

#include "qdVerifierCore/src/engagement/qdvToolSurface.h"
#include "qdverifiermath/Frame.h"

#include <cstdint>

namespace Verifier
{
/// Shows in the picture how the last move was measured. DebugEngagementCallback shows the nail points that were looked
/// at, DebugEngagementProjection where those lie on the tool that count, and DebugEngagementSharpening joins both.
/// DebugEngagementArea and DebugEngagementResults show the contact all over the tool.
class qdvEngagementDrawing
{
public:
    using Frame = MATH::Frame<float>;

    /// Forgets the last move, and reads the settings.
    void BeginMove();

    /// The point is in the tool's frame.
    void AddNailPoint(const Frame& fromTool, const qdvToolSurface::Vector& point, std::uint32_t nailDirection,
        const std::optional<qdvToolSurface::Contact>& contact) const
    {
        if (m_showsNailPoints || m_showsContacts || m_showsWays)
            Add(fromTool, point, nailDirection, contact);
    }
    void AddSurface(const Frame& fromTool, const qdvToolSurface::Profile& profile,
        const std::vector<qdvToolSurface::TouchedAngles>& angles) const;

private:
    void Add(const Frame& fromTool, const qdvToolSurface::Vector& point, std::uint32_t nailDirection,
        const std::optional<qdvToolSurface::Contact>& contact) const;

    bool m_showsNailPoints = false;
    bool m_showsContacts = false;
    bool m_showsWays = false;
    bool m_showsSurface = false;
};
} // namespace Verifier
