#pragma once

#include <optional>
#include <source_location>
#include <sstream>

namespace Verifier
{
/// A line of the log that is put together from texts and numbers, and written when the statement ends. Without the
/// setting ShowDebugMessages it costs next to nothing:
///
///     LogLine() << "Added tool, uniqueId=" << index;
class LogLine
{
public:
    explicit LogLine(const std::source_location& place = std::source_location::current());
    ~LogLine();
    LogLine& operator=(LogLine&&) = delete;

    template <class T>
    const LogLine& operator<<(const T& value) const
    {
        if (m_text)
            *m_text << value;
        return *this;
    }

private:
    std::source_location m_place;
    mutable std::optional<std::wostringstream> m_text; ///< none when nobody wants the line
};
} // namespace Verifier
