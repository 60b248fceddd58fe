#pragma once

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"

#include <deque>
#include <optional>
#include <string>
#include <utility>

namespace Verifier
{
/// One record of type `T` for a whole grid of nails, and one for each slice of it. The last argument of `T`'s
/// constructor is the slice.
template <class T>
class qdvSlices
{
public:
    /// `owner` is named in error messages.
    explicit qdvSlices(std::string owner) : m_owner(std::move(owner)) {}

    template <class... Args>
    void Rebuild(const Args&... args)
    {
        m_wholeGrid.emplace(args..., qdvFieldInterleaving());
        Divide(static_cast<std::int32_t>(m_slices.size()), args...);
    }

    /// Creates the records for `count` slices. With 1, the records of the last division stay.
    template <class... Args>
    void PrepareForDivisionCount(std::int32_t count, const Args&... args)
    {
        if (count != 1 && count != static_cast<std::int32_t>(m_slices.size()))
            Divide(count, args...);
    }

    /// Throws if the grid isn't divided into slices like this one. `operation` is named in the error message.
    T& Get(const qdvFieldInterleaving& slice, const char* operation)
    {
        if (slice.GetDivisionCount() == 1)
            return *m_wholeGrid;
        if (slice.GetDivisionCount() != static_cast<std::int32_t>(m_slices.size()))
            misc::ThrowException((m_owner + "::" + operation + ": Interleaving division-count mismatch.").c_str());
        return m_slices[slice.GetDivisionNumber()];
    }

    template <class Use>
    void ForEach(const Use& use)
    {
        if (m_wholeGrid)
            use(*m_wholeGrid);
        for (T& record : m_slices)
            use(record);
    }

private:
    template <class... Args>
    void Divide(std::int32_t count, const Args&... args)
    {
        m_slices.clear();
        for (std::int32_t i = 0; i < count; ++i)
            m_slices.emplace_back(args..., qdvFieldInterleaving(count, i));
    }

    std::string m_owner;
    std::optional<T> m_wholeGrid;
    std::deque<T> m_slices; ///< records may hold locks, which can't be moved
};
} // namespace Verifier
