/*
 * Builds the listings of settings that a file can request, for the debugger output, a popup or
 * both. Each listing first reads its two switches and returns without building any text if both
 * are off. Entries come in the order of the registry's lower-case keys and share one layout, with
 * the descriptions in a column to the right.
 */
#include "settings/SettingListings.h"

#include "platform/qdMessageBox.h"
#include "settings/ControlSettings.h"
#include "settings/MessageOutput.h"

#include <sstream>

namespace qdDebugSettings::detail
{
namespace
{
constexpr std::size_t kDescriptionColumn = 28;
constexpr std::size_t kLineWidth = 79;

void ShowPopup(const MessageOutput& messages, const std::string& text, const misc::qdstring& fileName)
{
    const misc::qdstring title = messages.GetPrefix() + L": " + fileName;
    platform::ShowMessageBox(title.ToWString(), misc::qdstring(text).ToWString());
}
} // namespace

void ShowHelp(const Registry& registry, const misc::qdstring& fileName, const ControlSettings& controls,
    const MessageOutput& messages)
{
    const bool print = controls.printHelp.GetValue();
    const bool popup = controls.popupHelp.GetValue();
    if (!print && !popup)
        return;

    std::ostringstream text;
    // The settings file's reader drops whatever follows a '#', so this heading and the
    // descriptions would count as comments there.
    text << "#All settings and their defaults:\n";
    for (const auto& [key, setting] : registry)
        FormatSettingEntry(text, setting->GetName(), setting->GetDefaultText(), setting->GetDescription());

    if (print)
        messages.Write(text.str() + "\n");
    if (popup)
        ShowPopup(messages, text.str(), fileName);
}

void ShowChangedValues(const Registry& registry, const misc::qdstring& fileName, const ControlSettings& controls,
    const MessageOutput& messages)
{
    const bool print = controls.printValues.GetValue();
    const bool popup = controls.popupValues.GetValue();
    if (!print && !popup)
        return;

    std::ostringstream entries;
    for (const auto& [key, setting] : registry)
        if (setting->IsChanged())
            FormatSettingEntry(entries, setting->GetName(), setting->GetValueText(), setting->GetDescription());

    const std::string text = "\nAll changed settings:\n" + entries.str();
    // With nothing changed, nothing is printed, but a requested popup still appears with the bare
    // heading.
    if (print && !entries.str().empty())
        messages.Write(text);
    if (popup)
        ShowPopup(messages, text, fileName);
}

void FormatSettingEntry(
    std::ostream& stream, const std::string& name, const std::string& value, const std::string& description)
{
    const std::string indent(kDescriptionColumn, ' ');
    const std::string head = "  " + name + "=" + value;
    // "  PrintHelp=false" has 17 characters and gets 11 blanks to reach column 28. A head of 28 or
    // more has the line to itself, and the description starts on the next one.
    if (head.size() < kDescriptionColumn)
        stream << head << indent.substr(head.size());
    else
        stream << head << " \n" << indent;

    std::istringstream words(description);
    std::size_t column = 0;
    for (std::string word; words >> word;)
    {
        // The 1 is the blank before the word: at column 74, a word of four letters just fits into
        // 79.
        const bool fits = column + 1 + word.size() <= kLineWidth;
        if (column > 0 && fits)
        {
            stream << ' ' << word;
            column += 1 + word.size();
            continue;
        }
        // Reached by the first word, as `column` is still 0, and by each one that would overrun
        // the line. A word too long for a line is not split.
        stream << (column > 0 ? "\n" + indent : "") << "# " << word;
        // The 2 stands for "# ": after "# Print" the column is 28 + 2 + 5 = 35.
        column = kDescriptionColumn + 2 + word.size();
    }
    stream << '\n';
}
} // namespace qdDebugSettings::detail
