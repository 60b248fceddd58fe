#pragma once

#include <array>
#include <deque>
#include <string>
#include <vector>

struct ImGuiInputTextCallbackData;

namespace Verifier
{
struct OverlayState;

/// Shows the log and takes commands, which are listed by "help". What is being typed is searched for in the log.
class Console
{
public:
    explicit Console(OverlayState& state) : m_state(state) {}

    void Draw(bool& isOpen);

    /// Runs a command, or shows or sets a setting. Whatever there is to say goes to the log.
    void Execute(std::string line);

    /// The longest text that every command or setting that begins like the word goes on with.
    static std::string Complete(const std::string& word);

private:
    void DrawLog();
    void Remember(const std::string& line);
    void Browse(ImGuiInputTextCallbackData& input);
    static int OnInput(ImGuiInputTextCallbackData* input);

    OverlayState& m_state;
    std::array<char, 1024> m_input{};
    std::deque<std::string> m_history; ///< of commands, oldest first
    std::size_t m_shownCommand = 0;    ///< of the history; its size when none is shown
    bool m_isWelcomed = false;
    bool m_scrollsToEnd = true;
};
} // namespace Verifier
