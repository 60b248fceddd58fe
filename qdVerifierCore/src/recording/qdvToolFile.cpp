/*
 * Stores tools as one logged call: a command number, a system information text and then the tools.
 * Load has to read these in the order in which Save writes them. Update reads the whole file,
 * merges the tools in memory and writes everything anew, so nothing is kept between calls but the
 * name.
 */
#include "qdVerifierCore/src/recording/qdvToolFile.h"

#include "foundation/files/qdFileFunctions.h"
#include "foundation/streams/qdFileAccess.h"
#include "qdVerifierCore/src/recording/CallFields.h"
#include "qdVerifierCore/src/recording/LogCommand.h"
#include "qdVerifierCore/src/recording/qdvCallReader.h"
#include "qdVerifierUtil/src/log/GetSystemInformationString.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvBinOutputStream.h"

#include <algorithm>
#include <filesystem>

/// The file is a log with one call, behind which the tools follow.
namespace Verifier
{
namespace
{
void LogNumbers(const char* text, const qdvToolFile::Tools& tools)
{
    misc::qdstring numbers;
    for (const VerifierUtil::qdSetToolParameters& tool : tools)
        numbers += misc::ToString(tool.customId) + L", ";
    LogLine() << text << " [" << numbers << "]";
}
} // namespace

auto qdvToolFile::Load() const -> Tools
{
    Tools tools;
    if (misc::FileExists(m_name))
    {
        VerifierUtil::qdvBinInputStream file(m_name);
        qdvCallReader reader(file, qdvCallWriter::GetLayout());
        const std::int32_t call = reader.ReadCommand().value_or(0);
        if (call != LogCommand::LogSystemInformation)
            LogLine() << "qdVerifierToolState::DeserializeTools expected system string "
                      << LogCommand::LogSystemInformation << ", but got " << call;
        // The text isn't used, but it has to be read to get to the tools behind it.
        misc::qdstring systemInformation;
        reader.Text(systemInformation);
        CallFields::Tools(reader, tools);
    }
    LogNumbers("DeserializeTools", tools);
    return tools;
}

void qdvToolFile::Save(const Tools& tools) const
{
    qdvCallWriter writer;
    writer.Begin(LogCommand::LogSystemInformation);
    writer.Text(VerifierUtil::GetSystemInformationString());
    CallFields::Tools(writer, tools);
    const misc::qdstring whole = m_name + L".new"; // the old file stays until this one is complete
    VerifierUtil::qdvBinOutputStream file(whole, true);
    file.Write(writer.GetBytes().data(), writer.GetBytes().size());
    // The new file must be complete and closed before it takes the old one's name.
    file.Close();
    // With an error code, rename itself doesn't throw; the failure is turned into an exception
    // below, and the old file is still there then.
    std::error_code failure;
    std::filesystem::rename(misc::ToPath(whole), misc::ToPath(m_name), failure);
    if (failure)
        misc::ThrowException(failure.message().c_str());
    LogNumbers("SerializeTools", tools);
}

void qdvToolFile::Update(const Tools& tools) const
{
    Tools all = Load();
    // Tools are matched by custom id, and new ones go to the end: a file with 1, 2, 3 updated with
    // 2, 5 becomes 1, 3, 2, 5.
    std::erase_if(all,
        [&](const auto& old) {
            return std::ranges::find(tools, old.customId, &VerifierUtil::qdSetToolParameters::customId) != tools.end();
        });
    all.insert(all.end(), tools.begin(), tools.end());
    Save(all);
}
} // namespace Verifier
