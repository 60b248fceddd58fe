#include "foundation/qdFinishing.h"

#include "foundation/qdException.h"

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
    WriteDebugLine(nullptr, GetCurrentMessage());
}
} // namespace misc
