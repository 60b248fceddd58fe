#include "foundation/qdNotBuiltYet.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"

/// The operations that still wait for their subject. Whoever builds one moves it to the source file of its subject.
namespace Verifier
{
bool qdvEngine::DrawDebugOverlay(HWND)
{
    QD_NOT_BUILT_YET("DrawDebugOverlay");
}

std::int64_t qdvEngine::IterateDebugOverlay(std::uint32_t, std::uint64_t, std::int64_t)
{
    QD_NOT_BUILT_YET("IterateDebugOverlay");
}
} // namespace Verifier
