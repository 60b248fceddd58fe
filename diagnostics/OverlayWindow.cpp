#include "diagnostics/OverlayWindow.h"

#include <imgui.h>

namespace Verifier
{
void OverlayWindow::Draw(bool& isOpen)
{
    constexpr float kWidth = 500;
    const bool canDraw = m_state.isEngineIdle || !NeedsEngine();
    if (!isOpen || (canDraw && !IsAvailable()))
        return;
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
    if (ClosesOnEscape() && ImGui::IsWindowFocused() && ImGui::IsKeyPressed(ImGui::GetKeyIndex(ImGuiKey_Escape)))
        isOpen = false;
    ImGui::End();
}
} // namespace Verifier
