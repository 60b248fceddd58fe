#pragma once

#include <cstdint>

class qdKinetraVerifierProgressHandler;

namespace misc::SerializationProgress
{
/// Turns the items of a long save or load, section by section, into steps of the host's progress handler.
class qdMultiSectionProgressWrapper
{
public:
    static constexpr std::uint64_t kNoLimit = static_cast<std::uint64_t>(-1);

    /// The handler may be null and stays the caller's. Never more than `limit` steps are reported in all.
    explicit qdMultiSectionProgressWrapper(qdKinetraVerifierProgressHandler* handler, std::uint64_t limit = kNoLimit);

    /// Reports what is missing to the limit, so that a load with a limit ends there.
    ~qdMultiSectionProgressWrapper();

    qdMultiSectionProgressWrapper& operator=(qdMultiSectionProgressWrapper&&) = delete;

    /// Opens a section of `count` items that are worth `weight` steps together; throws when one is open.
    void BeginSection(std::uint64_t count, std::uint64_t weight);
    void Step(std::uint64_t items); ///< throws `qdAbortedOperationException` when the host wants to stop
    void EndSection();

private:
    bool Update(); ///< returns whether it had something to report
    void Advance(std::uint64_t steps);

    qdKinetraVerifierProgressHandler* m_handler;
    std::uint64_t m_current = 0;
    std::uint64_t m_count = 0;
    std::uint64_t m_weight = 0;
    std::uint64_t m_reported = 0; ///< steps of the open section
    bool m_inSection = false;
    std::uint64_t m_totalReported = 0; ///< steps of all sections, kept only under a limit
    std::uint64_t m_limit;             ///< 0 stands for none
};
} // namespace misc::SerializationProgress
