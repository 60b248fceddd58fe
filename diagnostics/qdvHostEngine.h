#pragma once

#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"

#include <memory>
#include <mutex>

namespace Verifier
{
class Overlay;

/// The engine that hosts get. With the setting DebugOverlay it can show windows in the host's picture that tell what it
/// does.
class qdvHostEngine : public qdvRecordedEngine
{
public:
    qdvHostEngine();
    ~qdvHostEngine() override;

    bool DrawDebugOverlay(HWND window) override;
    std::int64_t IterateDebugOverlay(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam) override;

private:
    void DrawShapesOfOverlay() override;
    Overlay* FindOverlay() const;
    Overlay& GetOverlay();

    mutable std::mutex m_overlayMutex;  ///< messages of the window may come from another thread than the one that draws
    std::unique_ptr<Overlay> m_overlay; ///< since something of it was drawn first
};
} // namespace Verifier
