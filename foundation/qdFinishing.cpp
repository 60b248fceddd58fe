#include "foundation/qdFinishing.h"

#include "foundation/qdException.h"

namespace misc
{
void FinishOrReport(const std::function<void()>& step) noexcept
try
{
    step();
}
catch (const qdException& e)
{
    WriteDebugLine(nullptr, e.GetFullMessage());
}
catch (const std::exception& e)
{
    WriteDebugLine(nullptr, e.what());
}
catch (...)
{
    WriteDebugLine(nullptr, L"Unknown exception");
}
} // namespace misc
