#include "diagnostics/OverlayMenu.h"

#include "diagnostics/SettingMenus.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierUtil/src/log/SettingOverrides.h"

#include <imgui.h>

namespace Verifier
{
void OverlayMenu::Draw()
{
    DrawButton();
    DrawMessage();
    if (m_showsConsole)
        m_console.Draw(m_showsConsole);
    if (m_showsMoves)
        m_moves.Draw(m_showsMoves);
    if (m_state.showsMove)
        m_moves.DrawSelectedMove(m_state.showsMove);
    m_moves.ShowInPicture(m_showsMoves, m_state.showsMove);
    if (m_showsStockClip)
        m_stockClip.Draw(m_showsStockClip);
}

void OverlayMenu::DoWhatWasAsked()
{
    for (const auto& task : std::exchange(m_state.tasks, {}))
        try
        {
            task();
        }
        catch (const misc::qdException& exception)
        {
            m_message = exception.GetFullMessage().ToUtf8();
        }
        catch (const std::exception& exception)
        {
            m_message = exception.what();
        }
}

void OverlayMenu::DrawButton()
{
    constexpr float kSize = 32;
    constexpr ImGuiWindowFlags kFlags = ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove |
                                        ImGuiWindowFlags_NoSavedSettings | ImGuiWindowFlags_NoBackground;
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, ImVec2(0, 0));
    ImGui::SetNextWindowPos({5, 5});
    ImGui::SetNextWindowSize({kSize, kSize});
    ImGui::Begin("##mainButtonWindow", nullptr, kFlags);
    ImGui::PopStyleVar();
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    if (ImGui::Button("##mainButton", {kSize, kSize}))
        ImGui::OpenPopup("##mainMenu");
    for (const float height : {10.f, 16.f, 22.f})
        ImGui::GetWindowDrawList()->AddLine(
            {corner.x + 8, corner.y + height}, {corner.x + 23, corner.y + height}, IM_COL32(255, 255, 255, 220), 3);
    if (ImGui::BeginPopup("##mainMenu"))
    {
        DrawMainMenu();
        ImGui::EndPopup();
    }
    ImGui::End();
}

void OverlayMenu::DrawMainMenu()
{
    const qdvEngine& engine = m_state.engine;
    const bool hasHistory = !engine.GetNoCutHistory();
    DrawSettingMenus(m_state);
    ImGui::Separator();
    ImGui::MenuItem("Moves...", nullptr, &m_showsMoves, hasHistory);
    if (ImGui::MenuItem("Disable Cutting History", nullptr, !hasHistory))
        m_state.tasks.push_back([this, hasHistory] { m_state.engine.SetNoCutHistory(hasHistory); });
    ImGui::MenuItem("Display Clipping...", nullptr, &m_showsStockClip, engine.HasWorkpiece());
    ImGui::MenuItem("Console...", nullptr, &m_showsConsole);
    if (ImGui::BeginMenu("Reset Settings"))
    {
        if (ImGui::MenuItem("Forget all settings set by the debug overlay"))
            m_state.tasks.push_back(
                [this]
                {
                    SettingOverrides::GetInstance().Clear();
                    m_state.engine.ForceRedraw();
                });
        ImGui::EndMenu();
    }
}

void OverlayMenu::DrawMessage()
{
    constexpr const char* kTitle = "Error";
    if (!m_message.empty() && !ImGui::IsPopupOpen(kTitle))
        ImGui::OpenPopup(kTitle);
    if (!ImGui::BeginPopupModal(kTitle, nullptr, ImGuiWindowFlags_AlwaysAutoResize))
        return;
    ImGui::TextUnformatted(m_message.c_str());
    if (ImGui::Button("Ok", {80, 0}))
    {
        m_message.clear();
        ImGui::CloseCurrentPopup();
    }
    ImGui::EndPopup();
}
} // namespace Verifier
