#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace Verifier
{
/// The times of an object's restore points, and which of them is the current one. After a step back there are later
/// points, too: they are deleted when the next point is created or removed.
class qdvRestoreTimes
{
public:
    /// `owner` is the qualified name of the class that uses this, for error texts.
    explicit qdvRestoreTimes(const char* owner) : m_owner(owner) {}

    bool IsEmpty() const { return m_times.empty(); }
    std::size_t GetCurrent() const { return m_current; } ///< index of the current point; meaningless if there is none

    /// Deletes all later points. The time must be later than that of the current point.
    void Create(std::int64_t time);

    bool Contains(std::int64_t time) const;

    /// The times up to the current point.
    std::span<const std::int64_t> GetPast() const { return std::span(m_times).first(IsEmpty() ? 0 : m_current + 1); }

    /// The index of the point with this time. Throws if there is none.
    std::size_t Find(std::int64_t time) const;
    void SetCurrent(std::size_t index) { m_current = index; }

    /// Deletes all later points, and the one with this time. Returns the index that it had.
    std::optional<std::size_t> Remove(std::int64_t time);
    void Clear();

private:
    [[noreturn]] void Throw(const char* operation, const char* message) const;

    const char* m_owner;
    std::vector<std::int64_t> m_times; ///< ascending
    std::size_t m_current = 0;
};
} // namespace Verifier
