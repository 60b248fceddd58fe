#include "diagnostics/StockClipWindow.h"

#include "diagnostics/OverlayState.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/SettingOverrides.h"
#include "settings/qdDebugSettings.h"

#include <imgui.h>

namespace Verifier
{
void StockClipWindow::Draw(bool& isOpen)
{
    if (!m_state.engine.HasWorkpiece())
        return;
    const qdvWorkpiece& stock = m_state.engine.GetActiveWorkpiece();
    if (!(m_stockBox.GetMinimum() == stock.GetStockBox().GetMinimum() &&
            m_stockBox.GetMaximum() == stock.GetStockBox().GetMaximum()))
    {
        m_stockBox = stock.GetStockBox();
        m_minimum = m_stockBox.GetMinimum();
        m_maximum = m_stockBox.GetMaximum();
    }
    ImGui::SetNextWindowSize({500, 0}, ImGuiCond_FirstUseEver);
    if (ImGui::Begin("Stock Display Clipping", &isOpen, ImGuiWindowFlags_NoCollapse))
    {
        const float step = stock.GetRequestedPrecision();
        const auto drawRange = [&](const char* label, float Point::*axis)
        {
            ImGui::DragFloatRange2(label, &(m_minimum.*axis), &(m_maximum.*axis), step, m_stockBox.GetMinimum().*axis,
                m_stockBox.GetMaximum().*axis, "%.8g");
        };
        drawRange("X Range", &Point::x);
        drawRange("Y Range", &Point::y);
        drawRange("Z Range", &Point::z);
        if (ImGui::Button("Apply"))
            Apply(true);
        ImGui::SameLine();
        ImGui::BeginDisabled(!qdDebugSettings::GetClipDisplay());
        if (ImGui::Button("Restore"))
            Apply(false);
        ImGui::EndDisabled();
        ImGui::SameLine();
        if (ImGui::Button("Reset"))
        {
            m_stockBox = {}; // the next frame takes that of the stock
            Apply(false);
        }
    }
    ImGui::End();
}

void StockClipWindow::Apply(bool isClipped)
{
    m_state.tasks.push_back(
        [this, isClipped]
        {
            SettingOverrides& settings = SettingOverrides::GetInstance();
            settings.Set("ClipDisplay", isClipped ? "1" : "0");
            if (isClipped)
                for (const auto& [name, value] :
                    {std::pair{"DisplayMinX", m_minimum.x}, {"DisplayMaxX", m_maximum.x}, {"DisplayMinY", m_minimum.y},
                        {"DisplayMaxY", m_maximum.y}, {"DisplayMinZ", m_minimum.z}, {"DisplayMaxZ", m_maximum.z}})
                    settings.Set(name, misc::ToString(value, 6));
            m_state.engine.ForceRedraw();
        });
}
} // namespace Verifier
