#include "foundation/qdFinishing.h"

#include "foundation/qdException.h"
#include "platform/qdDebugOutput.h"

namespace misc
{
qdstring GetCurrentMessage()
try
{
    throw;
}
catch (const qdException& e)
{
    return e.GetFullMessage();
}
catch (const std::exception& e)
{
    return e.what();
}
catch (...)
{
    return L"Unknown exception";
}

void FinishOrReport(const std::function<void()>& step) noexcept
try
{
    step();
}
catch (...)
{
    try
    {
        WriteDebugLine(nullptr, GetCurrentMessage());
    }
    catch (const std::exception&) // mostly no memory for the text, either
    {
        platform::WriteDebugOutput(L"WARNING: A last step failed, and there was no memory to tell why!\n");
    }
}
} // namespace misc
