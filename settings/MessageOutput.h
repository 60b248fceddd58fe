#pragma once

#include "foundation/qdstring.h"

#include <string>

namespace qdDebugSettings::detail
{
/// Reports to the debugger output under the name of the file that this library was loaded from.
class MessageOutput
{
public:
    MessageOutput();

    void Write(const std::string& text) const;

    const misc::qdstring& GetPrefix() const { return m_prefix; }

private:
    misc::qdstring m_prefix;
};

/// Sends the text line by line; empty lines are left out.
void OutputDebugLines(const std::string& text);
} // namespace qdDebugSettings::detail
