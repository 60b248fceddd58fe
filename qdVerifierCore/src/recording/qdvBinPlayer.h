#pragma once

#include "qdVerifierCore/src/recording/qdvCallReader.h"

#include <memory>
#include <set>

namespace Verifier
{
class qdvRecordedEngine;
class qdvReplayProfile;

/// Replays a log: brings the engine into the state that the log starts with, and then makes its calls one by one.
class qdvBinPlayer
{
public:
    /// Damaged logs throw and leave the engine as it was.
    qdvBinPlayer(qdvRecordedEngine& engine, const misc::qdstring& fileName);
    qdvBinPlayer(qdvRecordedEngine& engine, misc::qdBinInputStream& stream);

    /// Makes the next call and describes it; the text is empty when there is none. What has failed for the host fails
    /// again, and the text tells why.
    misc::qdstring PlayStep();

    /// The engine begins a call, so the arguments have been read.
    void OnCall() { m_hasCalled = true; }

    /// What the steps took; none unless the setting ZrbProfiling was on when the log was opened.
    std::shared_ptr<const qdvReplayProfile> GetProfile() const { return m_profile; }

private:
    void LoadState();
    misc::qdstring TryCall(std::int32_t command);
    misc::qdstring PlayCall(std::int32_t command);
    misc::qdstring PlayOtherCall(std::int32_t command);

    qdvRecordedEngine& m_engine;
    VerifierUtil::qdvBinInputStream m_log;
    qdvCallReader m_reader;
    std::set<misc::qdstring> m_writtenFiles;
    std::uint32_t m_stepCount = 0;
    misc::qdstring m_failedCall; ///< as far as it can be described
    bool m_hasCalled = false;    ///< in this step
    std::shared_ptr<qdvReplayProfile> m_profile;
};
} // namespace Verifier
