#pragma once

#include <functional>
#include <string_view>

namespace platform
{
enum class MessageBoxAnswer
{
    Ok,
    Cancel
};

using MessageBox = std::function<MessageBoxAnswer(std::wstring_view caption, std::wstring_view text)>;

/// Asks the user. A library has no window of its own, so the text goes to the debugger output and the answer is OK,
/// unless the host has a better way to ask.
MessageBoxAnswer ShowMessageBox(std::wstring_view caption, std::wstring_view text);

/// Sets the way to ask; an empty function brings the standard one back. Returns the function that was set before.
MessageBox SetMessageBox(MessageBox messageBox);
} // namespace platform
