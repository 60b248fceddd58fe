/*
 * Draws the memory use of a replayed log as a scrollable histogram. In each frame DrawContent
 * fetches the engine's current profile, starts over if it is another one, and shows a hint if
 * there is none. Otherwise TakeNewSteps extends the list of bars by the steps added since the last
 * frame, and DrawBars paints those that fit, from m_firstBar on, which the slider below moves. The
 * bars hold indices into the steps of m_profile, so the two have to change together.
 */
#include "diagnostics/OverlayWindow.h"
#include "diagnostics/SettingItems.h"
#include "diagnostics/Widgets.h"
#include "foundation/qdstring.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/recording/qdvReplayProfile.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

namespace Verifier
{
namespace
{
constexpr double kMegabyte = 1 << 20;

std::string Format(double value)
{
    return misc::FormatNumber(value, 1, true).ToUtf8();
}

std::string FormatChange(std::int64_t bytes)
{
    // A fifth of a megabyte is 209715.2 bytes, so a change of 209714 still shows in KB and one of
    // 209715 in MB, whatever its sign.
    constexpr std::int64_t kMostInKilobytes = 209714;
    const auto size = static_cast<double>(bytes);
    return std::string(bytes > 0 ? "+" : "") +
           (std::abs(bytes) <= kMostInKilobytes ? Format(size / 1024) + " KB" : Format(size / kMegabyte) + " MB");
}

/// Shows how much memory the steps of a replayed log needed: a bar for each step that needed more or less than the one
/// before it.
class ReplayMemoryWindow final : public OverlayWindow
{
public:
    explicit ReplayMemoryWindow(OverlayState& state) : OverlayWindow(state, "ZRB Memory Usage", 400) {}

private:
    void DrawContent() override
    {
        // m_profile owns the old profile, so a new one can't have the same address and comparing
        // the pointers is enough.
        if (m_state.engine.GetReplayProfile() != m_profile)
        {
            m_profile = m_state.engine.GetReplayProfile();
            m_stepCount = 0;
            m_bars.clear();
            m_firstBar = 0;
        }
        if (!m_profile)
            return DrawHint();
        TakeNewSteps();
        // Leaves room for the slider below the bars.
        const float height = ImGui::GetContentRegionAvail().y - 1.5f * ImGui::GetFrameHeightWithSpacing();
        const std::size_t count = DrawBars(std::max(height, 1.f));
        if (count == 0)
            return;

        // A bar stands for its step and those up to the next bar. With bars at the indices 0, 4
        // and 9, of which the first two are shown, the label is "Steps: 1 - 9", as index 9 is also
        // the number of the step before it.
        const std::size_t next = m_firstBar + count;
        const std::size_t lastStep = next < m_bars.size() ? m_bars[next] : m_stepCount;
        const std::string label = "Steps: " + std::to_string(m_bars[m_firstBar] + 1) + " - " + std::to_string(lastStep);
        ImGui::SetNextItemWidth(-1);
        ImGui::SliderInt("##position", &m_firstBar, 0, static_cast<int>(m_bars.size() - count), label.c_str(),
            ImGuiSliderFlags_AlwaysClamp | ImGuiSliderFlags_NoInput);
    }

    void DrawHint() const
    {
        constexpr const char* kSetting = "ZrbProfiling";
        if (qdDebugSettings::GetZrbProfiling())
            return ImGui::TextUnformatted(m_state.engine.IsPlaying() ? "Please restart current ZRB playback."
                                                                     : "Waiting for ZRB playback starts...");
        ImGui::TextUnformatted("You need to enable Profiling and restart ZRB playback.");
        ImGui::Spacing();
        if (ImGui::Button("Enable", {80, 0}))
            SettingItems::Set(kSetting, 1);
        else
            SettingItems::ShowTooltip(kSetting, 1);
    }

    void TakeNewSteps()
    {
        const auto& steps = m_profile->GetSteps();
        // Steps behind the last bar have its memory, so comparing with that bar finds each change.
        // Memories of 10, 10, 12, 12, 10 give bars for the indices 0, 2 and 4.
        for (; m_stepCount < steps.size(); ++m_stepCount)
            if (m_bars.empty() || steps[m_bars.back()].memory != steps[m_stepCount].memory)
                m_bars.push_back(m_stepCount);
    }

    /// Returns how many there are.
    std::size_t DrawBars(float height) const
    {
        constexpr float kBarWidth = 3;
        constexpr float kBarDistance = 4;
        const ImVec2 padding = ImGui::GetStyle().FramePadding;
        const ImVec2 corner = ImGui::GetCursorScreenPos();
        const ImVec2 size(ImGui::GetContentRegionAvail().x, height);
        Widgets::DrawFrame(corner, {corner.x + size.x, corner.y + size.y}, ImGui::GetStyleColorVec4(ImGuiCol_FrameBg));
        ImGui::Dummy(size);
        const float innerHeight = size.y - 2 * padding.y;
        if (innerHeight < 1 || m_bars.empty())
            return 0;

        const auto& steps = m_profile->GetSteps();
        const auto getMemory = [&](std::size_t step) { return static_cast<double>(steps[step].memory); };
        // Taken over all bars, so that the scale stays the same while the user scrolls. The lower
        // bound of 1 avoids a division by zero when there is a single bar.
        const auto [least, most] = std::ranges::minmax(m_bars, {}, getMemory);
        const double range = std::max(getMemory(most) - getMemory(least), 1.);
        // Rounded up, so a bar that just starts inside counts too: a width of 10 has room for 3,
        // at 0, 4 and 8.
        const auto room = static_cast<std::size_t>(std::max(std::ceil((size.x - 2 * padding.x) / kBarDistance), 1.f));
        const std::size_t end = std::min(m_firstBar + room, m_bars.size());
        for (std::size_t bar = m_firstBar; bar < end; ++bar)
        {
            const double share = (getMemory(m_bars[bar]) - getMemory(least)) / range;
            const ImVec2 bottom(corner.x + padding.x + kBarDistance * static_cast<float>(bar - m_firstBar),
                corner.y + size.y - padding.y);
            // The bar with the least memory has a share of 0 and still gets a pixel of height.
            const ImVec2 top(bottom.x + kBarWidth, bottom.y - std::max(static_cast<float>(share) * innerHeight, 1.f));
            const bool isPointedAt =
                ImGui::IsWindowHovered() && ImGui::IsMouseHoveringRect({bottom.x, top.y}, {top.x, bottom.y});
            if (isPointedAt)
                DescribeBar(bar);
            ImGui::GetWindowDrawList()->AddRectFilled({bottom.x, top.y}, {top.x, bottom.y},
                ImGui::GetColorU32(isPointedAt ? ImGuiCol_PlotHistogramHovered : ImGuiCol_PlotHistogram));
        }
        return end - m_firstBar;
    }

    /// Where a step needs less than the one before it, that one has let the memory go at its end.
    void DescribeBar(std::size_t bar) const
    {
        const auto& steps = m_profile->GetSteps();
        std::size_t step = m_bars[bar];
        const std::uint64_t memory = steps[step].memory;
        std::string change;
        if (bar > 0)
        {
            const std::size_t previous = m_bars[bar - 1];
            // The unsigned difference wraps when the memory shrinks, and the cast brings the sign
            // back: 5 - 8 becomes -3.
            change = " (" + FormatChange(static_cast<std::int64_t>(memory - steps[previous].memory)) + ")";
            // With bars at the indices 3 and 7 and less memory at 7, index 6 is named, as it has
            // no bar of its own. With the previous bar at 6 the step stays, for that bar describes
            // 6 already.
            if (memory < steps[previous].memory && previous + 1 < step)
                --step;
        }
        ImGui::SetTooltip("Step: %zu\n%s\n%s MB%s", step + 1, steps[step].text.c_str(),
            Format(static_cast<double>(memory) / kMegabyte).c_str(), change.c_str());
    }

    std::shared_ptr<const qdvReplayProfile> m_profile; ///< that the bars show
    std::size_t m_stepCount = 0;                       ///< that were looked at
    std::vector<std::size_t> m_bars;                   ///< their steps
    int m_firstBar = 0;                                ///< that is shown
};
} // namespace

std::unique_ptr<OverlayWindow> MakeReplayMemoryWindow(OverlayState& state)
{
    return std::make_unique<ReplayMemoryWindow>(state);
}
} // namespace Verifier
