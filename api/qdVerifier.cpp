#include "api/qdVerifier.h"

#include "api/qdZorvexDecorator.h"
#include "diagnostics/MessagesWindow.h"
#include "diagnostics/qdvHostEngine.h"
#include "foundation/qdVerifierGlobalData.h"
#include "platform/qdProcess.h"
#include "qdVerifierCore/src/offsetter/qdMeshOffsetterExt.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"

#include <mutex>
#include <new>

using Verifier::qdVerifierGlobalData;

namespace
{
/// The host's handlers get the engine itself, without its decorator, but know others by theirs.
class EngineOfHandlers final : public Verifier::qdvHostEngine
{
public:
    /// Whether this process was forked from the one that has made the engine.
    bool IsOfOtherProcess() const { return m_process != platform::GetProcessId(); }

    void SplitOffClampedChunks(
        const std::vector<Point>& clampPositions, float tolerance, qdKinetraVerifier& partner) override
    {
        qdvHostEngine::SplitOffClampedChunks(clampPositions, tolerance, qdZorvexDecorator::FindEngine(partner));
    }
    void SplitOffChunksWithIds(const std::vector<int>& ids, qdKinetraVerifier& partner) override
    {
        qdvHostEngine::SplitOffChunksWithIds(ids, qdZorvexDecorator::FindEngine(partner));
    }
    void MergeChunksAfterSplit(qdKinetraVerifier& partner) override
    {
        qdvHostEngine::MergeChunksAfterSplit(qdZorvexDecorator::FindEngine(partner));
    }

private:
    const int m_process = platform::GetProcessId();
};
} // namespace

qdKinetraVerifier* CreateVerifier()
{
    return CreateVerifierDebug(nullptr);
}

qdKinetraVerifier* CreateVerifierDebug(std::wostream* debugStream)
try
{
    static std::once_flag once; // the first engine loads the settings, which may have something to tell
    std::call_once(once, Verifier::MessagesWindow::TakeMessages);

    // What the constructor has to say already goes to the host's stream.
    qdVerifierGlobalData construction{nullptr, debugStream};
    const Verifier::qdvGlobalDataScope scope(debugStream ? construction : qdVerifierGlobalData::GetCurrent());
    return new qdZorvexDecorator(misc::qdAutoPointer<qdKinetraVerifier>(new EngineOfHandlers), debugStream);
}
catch (const std::bad_alloc&)
{
    Verifier::qdvRuntime::ThrowOutOfMemory();
}

void FreeVerifier(qdKinetraVerifier* verifier)
{
    if (!verifier)
        return;
    auto& decorator = dynamic_cast<qdZorvexDecorator&>(*verifier);
    auto& engine = dynamic_cast<EngineOfHandlers&>(decorator.GetEngineRef());
    if (engine.IsOfOtherProcess())
        return; // its threads aren't here, and its logs belong to the other one
    engine.TakeLeave();
    qdVerifierGlobalData destruction{nullptr, engine.GetGlobalData().debugOutput};
    const Verifier::qdvGlobalDataScope scope(destruction);
    delete verifier;
}

std::int32_t GetVerifierVersion()
{
    return 0x06400001;
}

qdMeshOffsetterExtInf<float>* CreateMeshOffsetter()
{
    return new Verifier::qdMeshOffsetterExt;
}

void FreeMeshOffsetter(qdMeshOffsetterExtInf<float>* offsetter)
{
    delete offsetter;
}
