#include "diagnostics/qdvHostEngine.h"

#include "diagnostics/Overlay.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
qdvHostEngine::qdvHostEngine() = default;
qdvHostEngine::~qdvHostEngine() = default;

bool qdvHostEngine::DrawDebugOverlay(HWND)
{
    if (qdDebugSettings::GetDebugOverlay() == 0)
        return false;
    const qdvGlobalDataScope globalData(GetGlobalData());
    if (!m_overlay)
        m_overlay = std::make_unique<Overlay>(*this);
    return m_overlay->Draw();
}

std::int64_t qdvHostEngine::IterateDebugOverlay(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam)
{
    if (qdDebugSettings::GetDebugOverlay() == 0 || !m_overlay)
        return 0;
    const qdvGlobalDataScope globalData(GetGlobalData());
    return m_overlay->HandleMessage(message, wParam, lParam);
}
} // namespace Verifier
