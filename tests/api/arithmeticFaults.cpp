/*
 * Lets a cut end in an orientation with a component of 1e15 and checks that the overflow is thrown
 * while floating point exceptions are enabled, and that the same cut passes once they are
 * disabled.
 */
#include "foundation/float_exception.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"

#include <gtest/gtest.h>

namespace
{
/// All other tests show that sound work has none.
TEST(ArithmeticFaults, AreExceptionsIfTheHostWantsThat)
{
    const MillingHost host;
    host.engine->SetTool(host.MakeEndMill(10, 15), 1);
    const Switched byHost(*host.engine, "EnableFPE", "-1");
    const auto cut = [&] { host.engine->Cut(host.At(0, 0, 5), {{10, 10, 5}, {1, 1e15f, 0, 0}}); };
    host.engine->SetFloatingPointExceptionsEnabled(true);
    EXPECT_THROW(cut(), misc::fe_overflow);
    host.engine->SetFloatingPointExceptionsEnabled(false);
    EXPECT_NO_THROW(cut());
}
} // namespace
