#include "diagnostics/EngagementMapWindow.h"

#include "diagnostics/OverlayStyle.h"
#include "diagnostics/Widgets.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"

#include <algorithm>
#include <numbers>

namespace Verifier
{
namespace
{
using SurfaceContact = qdvEngagementTracking::SurfaceContact;
using Ranges = qdvAngleSet::Ranges;

constexpr float kHalfTurn = std::numbers::pi_v<float>;

/// A piece of the tool's profile: how far its ends are from the axis, and from the tip along the profile.
struct Band
{
    float startRadius;
    float endRadius;
    float start;
    float end;
};

std::vector<Band> GetBands(const SurfaceContact& contact)
{
    std::vector<Band> bands;
    float length = 0;
    const auto& points = contact.profile->GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const float start = std::exchange(length, length + static_cast<float>(Length(points[i] - points[i - 1])));
        bands.push_back({static_cast<float>(points[i - 1].x), static_cast<float>(points[i].x), start, length});
    }
    return bands;
}

/// From angles that count from straight ahead to the left, all around, to those to both sides.
Ranges GetRangesToBothSides(const Ranges& ranges)
{
    Ranges result;
    for (const auto& [from, to] : ranges)
    {
        if (from < kHalfTurn)
            result.emplace_back(from, std::min(to, kHalfTurn));
        if (to > kHalfTurn)
            result.emplace_back(std::max(from, kHalfTurn) - 2 * kHalfTurn, to - 2 * kHalfTurn);
    }
    return result;
}
} // namespace

bool EngagementMapWindow::IsAvailable() const
{
    return m_state.engine.GetCurrentMoveParameters().IsEngagementTrackingEnabled();
}

void EngagementMapWindow::DrawContent()
{
    constexpr ImGuiButtonFlags kAnyButton = ImGuiButtonFlags_MouseButtonLeft | ImGuiButtonFlags_MouseButtonRight;
    constexpr ImU32 kContactColor = IM_COL32(0, 0, 255, 255);
    constexpr ImU32 kGridColor = IM_COL32(128, 128, 128, 255);
    constexpr int kMeridians = 12;

    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const ImVec2 available = ImGui::GetContentRegionAvail();
    const ImVec2 size(std::max(available.x, 1.f), std::max(available.y, 1.f));
    const ImVec2 oppositeCorner(corner.x + size.x, corner.y + size.y);
    Widgets::DrawFrame(corner, oppositeCorner, OverlayStyle::Get().engagementMapBackground);
    ImGui::InvisibleButton("##map", size, kAnyButton);

    const SurfaceContact* const contact = m_state.engine.GetEngagementTracking().FindLastSurfaceContact();
    const std::vector<Band> bands = contact && contact->profile ? GetBands(*contact) : std::vector<Band>();
    if (bands.empty())
        return;
    const float halfWidth = kHalfTurn * std::ranges::max(bands, {}, &Band::endRadius).endRadius;
    const View view = MoveView({(corner.x + oppositeCorner.x) / 2, oppositeCorner.y},
        std::min(size.x / 2 / halfWidth, size.y / bands.back().end));

    ImDrawList& list = *ImGui::GetWindowDrawList();
    list.PushClipRect(corner, oppositeCorner, true);
    for (std::size_t i = 0; i < bands.size(); ++i)
    {
        const auto& [startRadius, endRadius, start, end] = bands[i];
        for (const auto& [from, to] : GetRangesToBothSides(contact->angles[i]))
            list.AddQuadFilled(view.ToScreen(from * startRadius, start), view.ToScreen(to * startRadius, start),
                view.ToScreen(to * endRadius, end), view.ToScreen(from * endRadius, end), kContactColor);
        for (int k = 0; k <= kMeridians; ++k)
        {
            const float angle = kHalfTurn * (2.f * k / kMeridians - 1);
            list.AddLine(view.ToScreen(angle * startRadius, start), view.ToScreen(angle * endRadius, end), kGridColor);
        }
    }
    list.PopClipRect();
}

EngagementMapWindow::View EngagementMapWindow::MoveView(const ImVec2& origin, float scale)
{
    constexpr float kZoomStep = 0.1f;
    constexpr float kLeastFactor = 0.1f;
    const ImGuiIO& io = ImGui::GetIO();
    View view{origin, m_pan, scale * m_zoom};
    if (ImGui::IsItemActive())
        view.pan = {m_pan.x - io.MouseDelta.x / view.scale, m_pan.y + io.MouseDelta.y / view.scale};
    else if (io.MouseWheel != 0 && ImGui::IsItemHovered())
    {
        const ImVec2 pointedAt = view.ToMap(io.MousePos);
        m_zoom *= std::max(1 + kZoomStep * io.MouseWheel, kLeastFactor);
        view.scale = scale * m_zoom;
        const ImVec2 moved = view.ToMap(io.MousePos);
        view.pan = {m_pan.x + pointedAt.x - moved.x, m_pan.y + pointedAt.y - moved.y};
    }
    m_pan = view.pan;
    return view;
}
} // namespace Verifier
