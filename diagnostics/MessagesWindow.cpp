/*
 * Catches the message boxes of the process and shows the latest text as lines that a click copies.
 * The handler that TakeMessages installs leaves the text in a shared LastMessage, and TakeNews
 * moves it from there into the window's own lines, which DrawContent can then read without the
 * lock.
 */
#include "diagnostics/MessagesWindow.h"

#include "diagnostics/Widgets.h"
#include "foundation/qdstring.h"
#include "platform/qdDebugOutput.h"
#include "platform/qdMessageBox.h"

#include <imgui.h>

#include <boost/algorithm/string/classification.hpp>
#include <boost/algorithm/string/split.hpp>
#include <boost/algorithm/string/trim.hpp>

#include <mutex>

namespace Verifier
{
namespace
{
struct LastMessage
{
    static LastMessage& Get()
    {
        static LastMessage& message = *new LastMessage; // settings may be loaded until the process ends
        return message;
    }

    // Guards the text and the flag, which must change together.
    std::mutex mutex;
    std::string text;
    bool isNew = false;
};
} // namespace

void MessagesWindow::TakeMessages()
{
    platform::SetMessageBox(
        [](std::wstring_view caption, std::wstring_view text)
        {
            // The answer is given at once, without waiting for a user. A message that comes before
            // the last one was taken replaces it.
            const std::wstring all = std::wstring(caption) + L"\n\n" + std::wstring(text) + L"\n";
            platform::WriteDebugOutput(all);
            LastMessage& message = LastMessage::Get();
            const std::lock_guard lock(message.mutex);
            message.text = misc::qdstring(all).ToUtf8();
            message.isNew = true;
            return platform::MessageBoxAnswer::Ok;
        });
}

bool MessagesWindow::TakeNews()
{
    LastMessage& message = LastMessage::Get();
    const std::lock_guard lock(message.mutex);
    // Clears the flag, so each message is news to just one caller.
    if (!std::exchange(message.isNew, false))
        return false;
    boost::split(m_lines, message.text, boost::is_any_of("\n"));
    // The index belonged to the old lines.
    m_selectedLine = -1;
    return true;
}

void MessagesWindow::DrawContent()
{
    const ImVec4 kRemark(0.5f, 0.9f, 0.5f, 1);
    ImGui::BeginChild("##text", {0, 0}, false, ImGuiWindowFlags_HorizontalScrollbar);
    const float width = ImGui::GetContentRegionAvail().x;
    ImGuiListClipper clipper;
    clipper.Begin(static_cast<int>(m_lines.size()));
    while (clipper.Step())
        for (int i = clipper.DisplayStart; i < clipper.DisplayEnd; ++i)
        {
            const std::string& line = m_lines[i];
            // Without a remark this is the length of the line, and the colored part below is
            // empty.
            const std::size_t remark = std::min(line.find('#'), line.size());
            ImGui::PushID(i);
            if (ImGui::Selectable(
                    "##line", i == m_selectedLine, 0, {std::max(width, ImGui::CalcTextSize(line.c_str()).x), 0}))
            {
                m_selectedLine = i;
                ImGui::SetClipboardText((boost::trim_copy(line) + "\n").c_str());
            }
            if (i == m_selectedLine)
                Widgets::ShowTooltip("Copied to clipboard!");
            ImGui::PopID();
            // Goes back to put the text over the selectable; an offset of 0 would mean behind it.
            ImGui::SameLine(1);
            ImGui::TextUnformatted(line.data(), line.data() + remark);
            ImGui::SameLine(0, 0);
            ImGui::TextColored(kRemark, "%s", line.c_str() + remark);
        }
    ImGui::EndChild();
}
} // namespace Verifier
