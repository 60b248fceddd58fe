#pragma once

#include <cstdint>
#include <iosfwd>

namespace Verifier
{
class qdvEngine;

/// What belongs to the engine that works on a thread: messages go to its debug output. Every thread has a current
/// record; where no engine works, it is one that all such threads share.
struct qdVerifierGlobalData
{
    qdvEngine* engine = nullptr;
    std::wostream* debugOutput = nullptr; ///< the host's, or none for the debugger output
    std::int32_t number = -1;             ///< of the engine; no other one of the process has or had it

    static qdVerifierGlobalData& GetCurrent();
    static qdVerifierGlobalData& GetDefault();
};

/// Makes a record current on this thread as long as it lives.
class qdvGlobalDataScope
{
public:
    explicit qdvGlobalDataScope(qdVerifierGlobalData& data);
    ~qdvGlobalDataScope();
    qdvGlobalDataScope& operator=(qdvGlobalDataScope&&) = delete;

private:
    qdVerifierGlobalData* m_previous;
};
} // namespace Verifier
