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
    const auto hold = TryToHold();
    const qdvGlobalDataScope globalData(GetGlobalData());
    if (!m_overlay)
        m_overlay = std::make_unique<Overlay>(*this);
    return m_overlay->Draw(hold.owns_lock());
}

std::int64_t qdvHostEngine::IterateDebugOverlay(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam)
{
    if (qdDebugSettings::GetDebugOverlay() == 0 || !m_overlay)
        return 0;
    return m_overlay->HandleMessage(message, wParam, lParam);
}

void qdvHostEngine::DrawShapesOfOverlay()
{
    if (m_overlay)
        m_overlay->DrawShapes();
}
} // namespace Verifier
