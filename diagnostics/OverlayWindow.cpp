/*
 * Places a window of the overlay, draws its frame around DrawContent and decides what shows while
 * the engine is busy. A window that needs the engine is then repeated as it was in the last frame.
 * PlaceNext has to run before Begin, because it sets what the library applies to the next window.
 */
#include "diagnostics/OverlayWindow.h"

#include <imgui_internal.h>

#include <algorithm>
#include <vector>

namespace Verifier
{
namespace
{
/// The left top corner of a new window: beside or below the others where there is room, or else with their titles in
/// sight.
ImVec2 FindRoom(const ImVec2& size)
{
    const ImVec2 kFirst(60, 60);
    constexpr float kGap = 10;
    std::vector<ImRect> others;
    std::vector<ImVec2> places{kFirst};
    for (const ImGuiWindow* const window : ImGui::GetCurrentContext()->Windows)
    {
        // Windows that can't be moved, such as that of the main button, don't take up room either.
        constexpr ImGuiWindowFlags kNoOther =
            ImGuiWindowFlags_ChildWindow | ImGuiWindowFlags_Popup | ImGuiWindowFlags_Tooltip | ImGuiWindowFlags_NoMove;
        // Those already drawn in this frame are active; those whose turn is still to come were
        // active in the last one.
        const bool isShown = (window->Active || window->WasActive) && !window->IsFallbackWindow;
        if (!isShown || window->Flags & kNoOther)
            continue;
        const ImRect& other = others.emplace_back(window->Rect());
        // A window from (60, 60) to (560, 460) offers (570, 60) to its right and (60, 470) below
        // it.
        places.insert(places.end(), {{other.Max.x + kGap, kFirst.y}, {other.Min.x, other.Max.y + kGap}});
    }
    const ImRect screen({}, ImGui::GetIO().DisplaySize);
    const auto isFree = [&](const ImVec2& place)
    {
        const ImRect own(place, {place.x + size.x, place.y + size.y});
        return screen.Contains(own) && std::ranges::none_of(others, [&](const ImRect& o) { return o.Overlaps(own); });
    };
    if (const auto place = std::ranges::find_if(places, isFree); place != places.end())
        return *place;
    // Nothing is free, so the windows form a staircase: with two others and a frame height of 19
    // the shift is 57, which gives (117, 117).
    const float shift = 1.5f * ImGui::GetFrameHeight() * static_cast<float>(others.size());
    return {kFirst.x + shift, kFirst.y + shift};
}

/// Shows what the window showed in the last frame. Returns whether it did.
bool ShowAgain(ImGuiWindow* window)
{
    if (!window || !window->WasActive)
        return false;
    // Begin isn't called, so the draw list of the last frame is still there, and an active window
    // is rendered from it. Child windows have lists of their own and must be marked too.
    window->Active = true;
    for (ImGuiWindow* const child : window->DC.ChildWindows)
        ShowAgain(child);
    return true;
}
} // namespace

/// The user may move and widen it then.
void OverlayWindow::PlaceNext() const
{
    constexpr float kWidth = 500;
    constexpr float kUsualHeight = 400;
    const ImGuiWindow* const window = ImGui::FindWindowByName(m_title);
    if (!window)
        ImGui::SetNextWindowPos(FindRoom({kWidth, m_height > 0 ? m_height : kUsualHeight}), ImGuiCond_FirstUseEver);
    // Applies only until the library knows a size for the window, so the user's own isn't
    // overruled. A height of 0 fits the content.
    if (!window || m_height > 0)
        return ImGui::SetNextWindowSize({kWidth, m_height}, ImGuiCond_FirstUseEver);
    // Without a fixed height the window follows its content in every frame, down to the lower edge
    // of the screen but with a limit of at least 400. At 300 of 1080 it may grow to 780, at 900
    // still to 400. Its width stays as the user left it.
    const float room = ImGui::GetIO().DisplaySize.y - window->Pos.y;
    ImGui::SetNextWindowSizeConstraints({0, 0}, {FLT_MAX, std::max(room, kUsualHeight)});
    ImGui::SetNextWindowSize({window->SizeFull.x, 0});
}

void OverlayWindow::Draw()
{
    // Asked even when the window is closed, since news can open it.
    isOpen |= TakeNews();
    const bool canDraw = m_state.isEngineIdle || !NeedsEngine();
    // An unavailable window keeps isOpen and returns once it is available. When the engine is
    // busy, drawing goes on only if there is no last frame to repeat; the notice below then stands
    // in for the content.
    if (!isOpen || (canDraw ? !IsAvailable() : ShowAgain(ImGui::FindWindowByName(m_title))))
        return;
    PlaceNext();
    if (ImGui::Begin(m_title, &isOpen, ImGuiWindowFlags_NoCollapse))
    {
        if (!canDraw)
            ImGui::TextUnformatted("The engine is at work.");
        else
            try
            {
                DrawContent();
            }
            catch (...)
            {
                isOpen = false; // or every frame would fail
                // End is skipped on this way out; OverlayMenu::TryToDraw lets the library catch up
                // on it.
                throw;
            }
    }
    if (ClosesOnEscape() && ImGui::IsWindowFocused(ImGuiFocusedFlags_RootAndChildWindows))
    {
        // Asks for the keyboard, so that Overlay::HandleMessage claims the keys for the overlay
        // and Escape closes only this window.
        ImGui::CaptureKeyboardFromApp();
        isOpen &= !ImGui::IsKeyPressed(ImGui::GetKeyIndex(ImGuiKey_Escape));
    }
    // Due even when Begin returned false, as for a window that is clipped away.
    ImGui::End();
}
} // namespace Verifier
