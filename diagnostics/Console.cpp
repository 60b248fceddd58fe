/*
 * Runs a text console inside the overlay. DrawContent shows the log above an input line and passes
 * what was entered to Execute, which tries the commands first and then the settings. Answers
 * aren't drawn directly: they go into the shared LogHistory, from where DrawLog shows them the
 * next time. While the user types, ImGui calls OnInput, which completes a word or browses through
 * earlier commands.
 */
#include "diagnostics/Console.h"

#include "diagnostics/Widgets.h"
#include "foundation/log/LogHistory.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "settings/SettingOverrides.h"

#include <imgui.h>

#include <boost/algorithm/string.hpp>

#include <algorithm>

namespace Verifier
{
namespace
{
constexpr const char* kBlanks = "\t ";

// The leading # marks lines of the console. GetColor chooses their colour by it, and DrawLog
// leaves it out when drawing.
void Say(const std::string& text)
{
    LogHistory::GetInstance().Add("#" + text);
}

// Declared ahead because the table of commands names Help, which itself walks through the table.
void Help(const std::string&, OverlayState&);

/// Nails that nothing has cut yet share their points, and empty ones have none.
void SayNails(const qdvListSurface& board)
{
    const std::size_t total = board.GetNailCount();
    std::size_t shared = 0;
    std::size_t empty = 0;
    std::size_t points = 0;
    for (const qdvNail& nail : board.GetNails())
    {
        // Empty nails count as shared too, so the groups overlap. Of 10 nails with 6 views, 1
        // empty one and 3 with 4 points each, 7 are shared, 3 unique and 1 empty, with 12 points
        // and an average of 4.
        const bool isShared = nail.IsView() || nail.empty();
        shared += isShared;
        empty += nail.empty();
        points += isShared ? 0 : nail.size();
    }
    const std::string axis(1, "XYZ"[board.GetDirection()]);
    const auto say = [&](std::size_t count, const char* kind)
    {
        // Rounds down, so 1 of 3 is 33%. A board without nails gives 0 instead of a division by
        // zero.
        const std::size_t percentage = total > 0 ? 100 * count / total : 0;
        Say(axis + ": " + std::to_string(count) + " / " + std::to_string(total) + kind + " (" +
            std::to_string(percentage) + "%)");
    };
    say(shared, " supernails");
    say(total - shared, " unique nails ");
    say(empty, " empty nails ");
    const double average = total > shared ? static_cast<double>(points) / static_cast<double>(total - shared) : 0;
    Say(axis + ": " + std::to_string(points) + " unique points, " + Widgets::Format(average) + " average per nail");
}

void ShowMemory(const std::string&, OverlayState& state)
{
    // The numbers are gathered only while the engine rests, since its work could change them
    // during the count.
    if (!state.isEngineIdle)
        return Say("The engine is at work.");
    Say("Memory Usage:");
    if (!state.engine.HasWorkpiece())
        return;
    if (const auto* const stock = state.engine.GetActiveWorkpiece().FindExtended())
    {
        for (const qdvListSurface& board : stock->GetSurfaces())
            SayNails(board);
        // The shift divides by 1048576 and rounds down, so anything smaller shows as 0 MB.
        Say("5x-Model Memory: " + std::to_string(stock->GetMemorySize() >> 20) + " MB");
    }
    Say("moves " + std::to_string(state.engine.GetSimulationList().GetMoveList().GetCount()));
}

void ShowSettings(const std::string& which, OverlayState&)
{
    std::vector<misc::qdstring> names;
    std::vector<misc::qdstring> values;
    std::vector<misc::qdstring> descriptions;
    qdDebugSettings::GetSettings(names, values, descriptions);
    if (which.empty())
        Say("");
    Say(which.empty() ? "Current Settings:" : "Settings:");
    // Without an argument, only settings that differ from their default are shown. Execute lets no
    // other argument than "all" through, so any text here means all. The three lists share one
    // index.
    for (std::size_t i = 0; i < names.size(); ++i)
        if (!which.empty() || values[i] != qdDebugSettings::GetDefaultValue(names[i]))
            Say(names[i].ToUtf8() + " = " + values[i].ToUtf8() +
                (descriptions[i].empty() ? "" : "\t- " + descriptions[i].ToUtf8()));
}

struct Command
{
    const char* name;
    const char* argument; ///< that it may have
    const char* help;
    void (*run)(const std::string& argument, OverlayState& state);
};

constexpr Command kCommands[] = {{"help", "", "help\t- Display help.", Help},
    {"memory", "", "memory\t- Display memory usage.", ShowMemory},
    {"settings", "all", "settings [all]\t- Print [all] settings.", ShowSettings}};

void Help(const std::string&, OverlayState&)
{
    Say("Commands:");
    for (const Command& command : kCommands)
        Say(command.help);
    Say("");
    Say("Settings:");
    Say("<name> = <value>\t- Set specified value.");
    Say("<name>\t- Print current value.");
}

/// Returns false when there is no such setting.
bool SetSetting(const std::string& name, const std::string& value)
{
    try
    {
        qdDebugSettings::Override(name, value);
    }
    catch (const misc::qdException& exception)
    {
        // Only the text of the message tells an unknown name from a bad value, so it must match
        // what Override throws. False lets Execute go on to ShowSetting, while a bad value has
        // been answered here and counts as done.
        if (exception.GetMessage().ToUtf8().find("Cannot find debug setting") != std::string::npos)
            return false;
        Say("Invalid value: " + value);
        return true;
    }
    qdDebugSettings::detail::OnSettingsChanged();
    Say(name + " := " + value);
    return true;
}

void ShowSetting(const std::string& name)
try
{
    Say(name + " = " + qdDebugSettings::GetValue(name).ToUtf8());
}
catch (const misc::qdException&)
{
    Say("Unknown command or setting: " + name);
}

const ImVec4& GetColor(const std::string& line, const std::string& searched)
{
    const OverlayStyle& style = OverlayStyle::Get();
    // The order decides: a line of the console keeps its colour even if it matches, and a match
    // goes before an error. DrawLog passes the text being typed as the searched one, so matches
    // light up during typing.
    if (line.starts_with('#'))
        return style.consoleCommandLine;
    if (!searched.empty() && boost::icontains(line, searched))
        return style.consoleHighlightedLine;
    if (boost::icontains(line, "error") || boost::icontains(line, "warning"))
        return style.consoleErrorLine;
    return style.consoleLogLine;
}
} // namespace

void Console::Execute(std::string line)
{
    boost::trim_if(line, boost::is_any_of(kBlanks));
    if (line.empty())
        return;
    // Comes before "?" is replaced, so that the history shows what was typed.
    Remember(line);
    if (line == "?")
        line = "help";

    // Without a blank or bracket the search returns npos, which substr would answer with an
    // exception. The size gives an empty argument instead.
    const std::size_t nameEnd = std::min(line.find_first_of(" ("), line.size());
    const std::string name = line.substr(0, nameEnd);
    const std::string argument = boost::trim_copy_if(line.substr(nameEnd), boost::is_any_of(kBlanks));
    for (const Command& command : kCommands)
        if (boost::iequals(name, command.name))
        {
            if (argument.empty() || boost::iequals(argument, command.argument))
                command.run(argument, m_state);
            else
                Say("Invalid command arguments: " + argument);
            // A command name ends the search even when its argument is wrong. "memory = 1" is
            // therefore an invalid argument and sets nothing.
            return;
        }

    // Only the first sign divides: "a = b = c" gives the setting "a" the value "b = c". If a side
    // is empty or the setting unknown, the whole line goes to ShowSetting, which reports it.
    const std::size_t sign = line.find('=');
    if (sign != std::string::npos)
    {
        const std::string setting = boost::trim_copy(line.substr(0, sign));
        const std::string value = boost::trim_copy(line.substr(sign + 1));
        if (!setting.empty() && !value.empty() && SetSetting(setting, value))
            return;
    }
    ShowSetting(line);
}

void Console::Remember(const std::string& line)
{
    constexpr std::size_t kMostCommands = 64;
    // A repeated command moves to the end instead of standing there twice.
    std::erase(m_history, line);
    m_history.push_back(line);
    if (m_history.size() > kMostCommands)
        m_history.pop_front();
    // One behind the newest means that no old command is shown, so the next arrow up brings the
    // newest.
    m_shownCommand = m_history.size();
}

std::string Console::Complete(const std::string& word)
{
    std::vector<misc::qdstring> names;
    for (const Command& command : kCommands)
        names.emplace_back(command.name);
    qdDebugSettings::GetSettingNames(names);

    std::string common;
    std::size_t count = 0;
    for (const misc::qdstring& candidate : names)
    {
        const std::string name = candidate.ToUtf8();
        if (!boost::istarts_with(name, word))
            continue;
        if (count++ == 0)
            common = name;
        // Shortens the common beginning until the name fits, ignoring case: "settings" and a name
        // "setSpeed" leave "set". It ends at the latest with an empty text, with which every name
        // begins.
        while (!boost::istarts_with(name, common))
            common.pop_back();
    }
    // A single match replaces the word even at equal length, which corrects its case. Without a
    // match the word stays as it is.
    return count == 1 || common.size() > word.size() ? common : word;
}

void Console::Browse(ImGuiInputTextCallbackData& input)
{
    // With 3 commands, the first arrow up goes from 3 to 2, the newest. Arrow down from there
    // returns to 3, which only clears the line. At both ends the key does nothing.
    if (input.EventKey == ImGuiKey_UpArrow && m_shownCommand > 0)
        --m_shownCommand;
    else if (input.EventKey == ImGuiKey_DownArrow && m_shownCommand < m_history.size())
        ++m_shownCommand;
    else
        return;
    input.DeleteChars(0, input.BufTextLen);
    if (m_shownCommand < m_history.size())
        input.InsertChars(0, m_history[m_shownCommand].c_str());
}

int Console::OnInput(ImGuiInputTextCallbackData* input)
{
    if (input->EventFlag == ImGuiInputTextFlags_CallbackHistory)
        static_cast<Console*>(input->UserData)->Browse(*input);
    else
    {
        // Only completion is left, as DrawContent asks for no third kind of callback. Text behind
        // the cursor stays untouched.
        const std::string before(input->Buf, input->CursorPos);
        // When nothing separates words, npos + 1 wraps to 0 and the word starts with the line.
        const std::size_t start = before.find_last_of("\t ,;") + 1;
        const std::string word = before.substr(start);
        const std::string completed = Complete(word);
        input->DeleteChars(static_cast<int>(start), static_cast<int>(word.size()));
        input->InsertChars(static_cast<int>(start), completed.c_str());
    }
    return 0;
}

void Console::DrawLog()
{
    constexpr std::string_view kPrefix = "ZORVEX: ";
    const LogHistory& log = LogHistory::GetInstance();
    ImGui::PushStyleVar(ImGuiStyleVar_ItemSpacing, ImVec2(4, 1));
    // Only lines in view are fetched and drawn, which keeps a long log cheap. The clipper reckons
    // with lines of equal height, so each entry must stay one item.
    ImGuiListClipper clipper;
    clipper.Begin(static_cast<int>(log.GetCount()));
    while (clipper.Step())
        for (int i = clipper.DisplayStart; i < clipper.DisplayEnd; ++i)
        {
            std::string line = log.GetLine(i);
            if (line.starts_with(kPrefix))
                line.erase(0, kPrefix.size());
            ImGui::PushStyleColor(ImGuiCol_Text, GetColor(line, m_input.data()));
            // Adding the bool skips one character when the line begins with #. The colour had to
            // be chosen before, from the full line.
            ImGui::TextUnformatted(line.c_str() + line.starts_with('#'));
            ImGui::PopStyleColor();
        }
    // Scrolls once after a command. The request is made after the log has been drawn, so it takes
    // effect the next time, when the answers are there.
    if (std::exchange(m_scrollsToEnd, false))
        ImGui::SetScrollHereY();
    ImGui::PopStyleVar();
}

void Console::DrawContent()
{
    if (!std::exchange(m_isWelcomed, true))
        Say("Type ? or \"help\" for help.");
    // The negative height leaves room for the input line at the bottom.
    ImGui::BeginChild("##log", {0, -ImGui::GetFrameHeightWithSpacing()}, false, ImGuiWindowFlags_HorizontalScrollbar);
    DrawLog();
    ImGui::EndChild();

    constexpr ImGuiInputTextFlags kFlags = ImGuiInputTextFlags_EnterReturnsTrue |
                                           ImGuiInputTextFlags_CallbackCompletion | ImGuiInputTextFlags_CallbackHistory;
    ImGui::SetNextItemWidth(-1);
    if (ImGui::InputText("##command", m_input.data(), m_input.size(), kFlags, OnInput, this))
    {
        const std::string line = m_input.data();
        m_input[0] = 0;
        m_scrollsToEnd = true;
        Execute(line);
    }
    // Enter takes the focus from the input line, and this gives it back. A mouse click or another
    // active item prevents that, or nothing else in the window could be used.
    const bool isWaiting = ImGui::IsWindowFocused(ImGuiFocusedFlags_RootAndChildWindows) && !ImGui::IsAnyItemActive() &&
                           !ImGui::IsMouseClicked(0);
    if (isWaiting || ImGui::IsItemHovered())
        ImGui::SetKeyboardFocusHere(-1);
}
} // namespace Verifier
