#pragma once

#include "diagnostics/OverlayWindow.h"

#include <array>
#include <deque>
#include <string>

struct ImGuiInputTextCallbackData;

namespace Verifier
{
/// Shows the log and takes commands, which are listed by "help". What is being typed is searched for in the log.
class Console final : public OverlayWindow
{
public:
    explicit Console(OverlayState& state) : OverlayWindow(state, "Console", 600) {}

    /// Runs a command, or shows or sets a setting. Whatever there is to say goes to the log.
    void Execute(std::string line);

    /// What every command and setting that begins like the word goes on with; the word itself when they don't agree.
    static std::string Complete(const std::string& word);

private:
    void DrawContent() override;
    bool NeedsEngine() const override { return false; }
    void DrawLog();
    void Remember(const std::string& line);
    void Browse(ImGuiInputTextCallbackData& input);
    static int OnInput(ImGuiInputTextCallbackData* input);

    std::array<char, 1024> m_input{};
    std::deque<std::string> m_history; ///< of commands, oldest first
    std::size_t m_shownCommand = 0;    ///< of the history; its size when none is shown
    bool m_isWelcomed = false;
    bool m_scrollsToEnd = true;
};
} // namespace Verifier
