#pragma once

#include "diagnostics/OverlayWindow.h"

#include <cstdint>

struct ImVec2;

namespace Verifier
{
struct EngagementMaps;

/// Shows what the host was last told of the engagement, while the setting ShowEngagementMaps is on: the angles at which
/// each slice of the tool met the material, and each ring around its tip.
class EngagementAnglesWindow final : public OverlayWindow
{
public:
    explicit EngagementAnglesWindow(OverlayState& state) : OverlayWindow(state, "Engagement", 400) {}

    bool IsAvailable() const override;

private:
    void DrawContent() override;
    bool TakeNews() override;
    bool ClosesOnEscape() const override { return true; }
    static void DrawAngleMap(const EngagementMaps& maps, const ImVec2& corner, const ImVec2& size);
    static void DrawRadialMap(const EngagementMaps& maps, const ImVec2& center, float radius);

    std::uint64_t m_lastNumber = 0;
};
} // namespace Verifier
