/*
 * Draws two pictures of the engagement maps side by side, with three numbers under them: angles
 * over the height of the flute on the left, rings around the axis on the right. The maps stay with
 * the engine and are read anew for each drawing. The window itself remembers just the number of
 * the last maps it reported, which TakeNews compares to tell whether others have come.
 */
#include "diagnostics/OverlayWindow.h"
#include "diagnostics/Widgets.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"

#include <imgui.h>

#include <algorithm>
#include <cstdint>
#include <numbers>

namespace Verifier
{
namespace
{
constexpr float kWholeTurn = 2 * std::numbers::pi_v<float>;
constexpr ImU32 kGridColor = IM_COL32(0, 0, 0, 255);
constexpr ImU32 kTextColor = IM_COL32(64, 64, 64, 255);
constexpr ImU32 kBottomColor = IM_COL32(128, 128, 128, 255);
constexpr ImU32 kSideColor = IM_COL32(0, 0, 255, 255);
constexpr ImU32 kAboveFluteColor = IM_COL32(255, 0, 0, 255);

void AddNumber(const ImVec2& place, float number)
{
    ImGui::GetWindowDrawList()->AddText(place, kTextColor, Widgets::Format(number).c_str());
}

/// Shows what the host was last told of the engagement, while the setting ShowEngagementMaps is on: the angles at which
/// each slice of the tool met the material, and each ring around its tip.
class EngagementAnglesWindow final : public OverlayWindow
{
public:
    explicit EngagementAnglesWindow(OverlayState& state) : OverlayWindow(state, "Engagement", 400) {}

    bool IsAvailable() const override { return m_state.engine.GetEngagementMaps().has_value(); }

private:
    void DrawContent() override
    {
        constexpr float kMargin = 25;
        // Dereferenced without asking, so IsAvailable() has to be true whenever this runs.
        const EngagementMaps& maps = *m_state.engine.GetEngagementMaps();
        const ImVec2 corner = ImGui::GetCursorScreenPos();
        const ImVec2 available = ImGui::GetContentRegionAvail();
        const ImVec2 size(
            std::max(available.x, 1.0f), std::max(available.y - 4 * ImGui::GetTextLineHeightWithSpacing(), 1.0f));
        Widgets::DrawFrame(corner, {corner.x + size.x, corner.y + size.y}, OverlayStyle::Get().engagementMapBackground);
        // Each map gets half the width, less a margin on both sides for its numbers: 500 pixels
        // leave 200. With 100 pixels or less nothing remains, and the maps are left out.
        const ImVec2 mapSize(size.x / 2 - 2 * kMargin, size.y - 2 * kMargin);
        if (std::min(mapSize.x, mapSize.y) > 0)
        {
            DrawAngleMap(maps, {corner.x + kMargin, corner.y + kMargin}, mapSize);
            DrawRadialMap(maps, {corner.x + size.x * 3 / 4, corner.y + size.y / 2}, std::min(mapSize.x, mapSize.y) / 2);
        }
        // The draw list doesn't move the cursor, so this takes up the room and puts the text
        // below.
        ImGui::Dummy(size);
        ImGui::Text("Precision: %f", maps.precision);
        ImGui::Text("Removed volume: %f", maps.volume);
        ImGui::Text("Move length: %f", maps.moveLength);
    }

    bool TakeNews() override
    {
        // While the engine is busy the last number stays as it was, so maps that come meanwhile
        // are still news later.
        if (!m_state.isEngineIdle || !IsAvailable())
            return false;
        const std::uint64_t number = m_state.engine.GetEngagementMaps()->number;
        return std::exchange(m_lastNumber, number) != number;
    }

    bool ClosesOnEscape() const override { return true; }
    /// All around from left to right, and up the flute.
    static void DrawAngleMap(const EngagementMaps& maps, const ImVec2& corner, const ImVec2& size)
    {
        ImDrawList& list = *ImGui::GetWindowDrawList();
        const float bottom = corner.y + size.y;
        // Pixels for one slice: with 300 pixels, a precision of 0.5 and a flute of 10, each is 15
        // high.
        const float row = size.y * maps.precision / maps.fluteHeight;
        // One slice too many turns the whole map red, not just that slice: 21 slices of 0.5 reach
        // 10.5, over a flute of 10.
        const bool isAboveFlute = static_cast<float>(maps.byHeight.size()) * maps.precision > maps.fluteHeight;
        for (std::size_t k = 0; k < maps.byHeight.size(); ++k)
        {
            const float slice = static_cast<float>(k);
            // With a bottom height of 1.2 and a precision of 0.5 the limit is 2, so slices 0 and 1
            // are gray and slice 2 is blue.
            const ImU32 besideBottom =
                slice >= std::floor(maps.bottomHeight / maps.precision) ? kSideColor : kBottomColor;
            for (const auto& [from, to] : maps.byHeight[k])
                list.AddRectFilled({corner.x + size.x * from / kWholeTurn, bottom - (slice + 1) * row},
                    {corner.x + size.x * to / kWholeTurn, bottom - slice * row},
                    isAboveFlute ? kAboveFluteColor : besideBottom);
        }
        for (const float share : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f})
        {
            const float x = corner.x + share * size.x;
            list.AddLine({x, corner.y}, {x, bottom}, kGridColor);
            AddNumber({x, bottom}, 360 * share);
        }
        for (const float share : {0.0f, 0.5f, 1.0f})
        {
            const float y = bottom - share * size.y;
            list.AddLine({corner.x, y}, {corner.x + size.x, y}, kGridColor);
            // Zero gets no number, as it would lie right on the 180 of the angles.
            if (share > 0)
                AddNumber({corner.x + size.x / 2, y}, maps.fluteHeight * share);
        }
    }

    /// As one looks along the axis of the tool.
    static void DrawRadialMap(const EngagementMaps& maps, const ImVec2& center, float radius)
    {
        ImDrawList& list = *ImGui::GetWindowDrawList();
        list.AddLine({center.x, center.y - radius}, {center.x, center.y + radius}, kGridColor);
        list.AddLine({center.x - radius, center.y}, {center.x + radius, center.y}, kGridColor);
        // A radius of zero, one within the precision or NaN leaves just the cross.
        if (!(maps.toolRadius > maps.precision))
            return;
        const float width = radius * maps.precision / maps.toolRadius;
        for (std::size_t k = 0; k < maps.byRadius.size(); ++k)
            for (const auto& [from, to] : maps.byRadius[k])
            {
                // The arc runs along the middle of its ring and is stroked as wide as the ring:
                // with a width of 10, ring 2 is drawn at 25 and covers 20 to 30.
                list.PathArcTo(center, (static_cast<float>(k) + 0.5f) * width, from, to);
                list.PathStroke(kSideColor, 0, width);
            }
        for (const float share : {0.5f, 1.0f})
        {
            list.AddCircle(center, share * radius, kGridColor);
            AddNumber({center.x, center.y + share * radius}, maps.toolRadius * share);
        }
    }

    std::uint64_t m_lastNumber = 0;
};
} // namespace

std::unique_ptr<OverlayWindow> MakeEngagementAnglesWindow(OverlayState& state)
{
    return std::make_unique<EngagementAnglesWindow>(state);
}
} // namespace Verifier
