/*
 * Sends each question through one process-wide replaceable function, which starts as a writer to
 * the debugger output that answers OK at once.
 */
#include "platform/qdMessageBox.h"

#include "platform/qdDebugOutput.h"
#include "platform/qdReplaceable.h"

#include <string>

namespace platform
{
namespace
{
MessageBoxAnswer WriteAndGoOn(std::wstring_view caption, std::wstring_view text)
{
    WriteDebugOutput(std::wstring(caption) + L"\n\n" + std::wstring(text) + L"\n");
    return MessageBoxAnswer::Ok;
}

/// Settings may be loaded until the process ends.
auto& theMessageBox = *new qdReplaceable<MessageBoxAnswer(std::wstring_view, std::wstring_view)>(WriteAndGoOn);
} // namespace

MessageBoxAnswer ShowMessageBox(std::wstring_view caption, std::wstring_view text)
{
    return theMessageBox(caption, text);
}

MessageBox SetMessageBox(MessageBox messageBox)
{
    // Waits while a question is still open, since calling and replacing take the same lock.
    return theMessageBox.Replace(std::move(messageBox));
}
} // namespace platform
