#pragma once

#include <utility>

namespace misc
{
/// Does something at the end of its scope, however that is left. The work must not throw.
template <class Work>
class [[nodiscard]] AtEnd
{
public:
    explicit AtEnd(Work work) : m_work(std::move(work)) {}
    ~AtEnd() { m_work(); }
    AtEnd& operator=(AtEnd&&) = delete;

private:
    Work m_work;
};
} // namespace misc
