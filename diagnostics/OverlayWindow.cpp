#include "diagnostics/OverlayWindow.h"

#include <imgui_internal.h>

#include <algorithm>

namespace Verifier
{
namespace
{
/// Shows what the window showed in the last frame. Returns whether it did.
bool ShowAgain(ImGuiWindow* window)
{
    if (!window || !window->WasActive)
        return false;
    window->Active = true;
    for (ImGuiWindow* const child : window->DC.ChildWindows)
        ShowAgain(child);
    return true;
}
} // namespace

void OverlayWindow::Draw()
{
    constexpr float kTop = 60;
    isOpen |= TakeNews();
    const bool canDraw = m_state.isEngineIdle || !NeedsEngine();
    if (!isOpen || (canDraw ? !IsAvailable() : ShowAgain(ImGui::FindWindowByName(m_title))))
        return;
    const float leftEnd = std::max(ImGui::GetIO().DisplaySize.x - kWidth, 0.f);
    ImGui::SetNextWindowPos({std::min(m_left, leftEnd), kTop}, ImGuiCond_FirstUseEver);
    ImGui::SetNextWindowSize({kWidth, m_height}, ImGuiCond_FirstUseEver);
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
                throw;
            }
    }
    if (ClosesOnEscape() && ImGui::IsWindowFocused(ImGuiFocusedFlags_RootAndChildWindows))
    {
        ImGui::CaptureKeyboardFromApp();
        isOpen &= !ImGui::IsKeyPressed(ImGui::GetKeyIndex(ImGuiKey_Escape));
    }
    ImGui::End();
}
} // namespace Verifier
