/*
 * Puts the module's file name before each message and hands the result to the debugger output line
 * by line. Only the first line of a message bears the prefix.
 */
#include "settings/MessageOutput.h"

#include "platform/qdDebugOutput.h"
#include "platform/qdModulePath.h"

#include <boost/algorithm/string/classification.hpp>
#include <boost/algorithm/string/split.hpp>

#include <filesystem>
#include <vector>

namespace qdDebugSettings::detail
{
MessageOutput::MessageOutput()
{
    std::filesystem::path module = platform::GetModulePath(this);
    // Without a module path, the program's name serves as prefix.
    if (module.empty())
        module = platform::GetExecutablePath();
    m_prefix = module.filename().string();
}

void MessageOutput::Write(const std::string& text) const
{
    OutputDebugLines(m_prefix.WideToAnsi() + ": " + text);
}

void OutputDebugLines(const std::string& text)
{
    std::vector<std::string> lines;
    // Adjacent newlines count as one separator: "a\n\nb" gives two lines.
    boost::split(lines, text, boost::is_any_of("\n"), boost::token_compress_on);
    for (const std::string& line : lines)
        platform::WriteDebugOutput(misc::qdstring::AnsiToWide(line.c_str()) + L"\n");
}
} // namespace qdDebugSettings::detail
