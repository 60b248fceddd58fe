#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace Verifier
{
/// When a list's restore points were made, and the one at which the list stands. Points later than that one exist only
/// after a step back; the next point that is made or removed ends them.
class qdvRestoreTimes
{
public:
    /// The owner's qualified name begins the texts of its errors.
    explicit qdvRestoreTimes(const char* owner) : m_owner(owner) {}

    bool IsEmpty() const { return m_times.empty(); }
    std::size_t GetCurrent() const { return m_current; } ///< valid unless empty

    /// Ends the later points. The time must be later than that of the current one.
    void Create(std::int64_t time);

    bool Contains(std::int64_t time) const;

    /// Up to the current one.
    std::span<const std::int64_t> GetPast() const { return std::span(m_times).first(IsEmpty() ? 0 : m_current + 1); }

    /// Throws when there is no point of exactly this time.
    std::size_t Find(std::int64_t time) const;
    void SetCurrent(std::size_t index) { m_current = index; }

    /// Ends the later points and removes the one of this time; returns where it was.
    std::optional<std::size_t> Remove(std::int64_t time);
    void Clear();

private:
    [[noreturn]] void Throw(const char* operation, const char* message) const;

    const char* m_owner;
    std::vector<std::int64_t> m_times; ///< ascending
    std::size_t m_current = 0;
};
} // namespace Verifier
