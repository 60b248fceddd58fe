/*
 * Provokes floating-point faults by real divisions and checks who gets to hear of them. FaultOf
 * runs an action within an enabled scope and turns the exception of ThrowIfAny into text, so an
 * empty text means no fault. Other tests cover scopes that hide faults, traps that the host has
 * set, and the state that is handed to other threads and brings their faults back.
 */
#include "foundation/float_exception_scope.h"
#include "foundation/float_mask_scope.h"

#include "foundation/ParallelFor.h"
#include "foundation/float_control_state.h"
#include "foundation/float_exception.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>
#include <string>

namespace
{
using misc::float_exception_scope;

void Divide(float a, float b)
{
    volatile float divisor = b; // else the compiler does it
    // Being volatile, the result must be stored, so the division isn't dropped as unused.
    volatile float quotient = a / divisor;
    (void)quotient;
}

std::string FaultOf(const std::function<void()>& action)
{
    try
    {
        const float_exception_scope scope(true);
        action();
        scope.ThrowIfAny();
    }
    catch (const misc::float_exception& e)
    {
        return e.what();
    }
    return {};
}

TEST(float_exception_scope, ThrowsWhatWentWrong)
{
    constexpr float kLargest = std::numeric_limits<float>::max();
    // The smallest normal number: a third of it lies below the normal range and isn't exact, hence
    // an underflow. 1 / 3 is not exact either, but that alone is no fault.
    constexpr float kSmallest = std::numeric_limits<float>::min();
    const struct
    {
        float a, b;
        const char* text;
    } cases[] = {
        {1, 0, "Division by zero"},
        {0, 0, "Invalid operation"},
        {kLargest, 0.5f, "Numeric overflow"},
        {kSmallest, 3, "Numeric underflow"},
        {1, 3, ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(FaultOf([&] { Divide(c.a, c.b); }), c.text) << c.a << " / " << c.b;
}

TEST(float_exception_scope, LeavesOutWhatWasMasked)
{
    const auto withoutFault = [](const auto& scope)
    {
        (void)scope;
        // The scope passed in is a temporary that lives until the call is over, so the division
        // falls within it.
        Divide(1, 0);
    };
    EXPECT_EQ(FaultOf([&] { withoutFault(misc::float_mask_scope()); }), "");
    EXPECT_EQ(FaultOf([&] { withoutFault(float_exception_scope(false)); }), "");
    EXPECT_EQ(FaultOf(
                  [&]
                  {
                      // A fault from before the masked part must survive it.
                      Divide(0, 0);
                      withoutFault(misc::float_mask_scope());
                  }),
        "Invalid operation");
    EXPECT_EQ(FaultOf(
                  []
                  {
                      const misc::float_mask_scope masked;
                      const misc::float_control_state state;
                      misc::RunTogether(2,
                          [&](std::int32_t)
                          {
                              // Carries the masking of the caller to the thread that does this
                              // piece.
                              const misc::float_control_state mine(state);
                              Divide(std::numeric_limits<float>::min(), 3);
                          });
                  }),
        "");

    const float_exception_scope disabled(false);
    Divide(1, 0);
    disabled.ThrowIfAny();
}

TEST(float_exception_scope, KeepsTheHostsTrapsAway)
{
    // A flag left from before would spoil the last check.
    std::feclearexcept(FE_ALL_EXCEPT);
    feenableexcept(FE_DIVBYZERO);
    for (const bool enable : {false, true})
    {
        const float_exception_scope scope(enable);
        Divide(1, 0); // would end the process
    }
    // Both scopes must give the trap back and leave no flag behind.
    EXPECT_EQ(fegetexcept(), FE_DIVBYZERO);
    fedisableexcept(FE_ALL_EXCEPT);
    EXPECT_EQ(std::fetestexcept(FE_DIVBYZERO), 0);
}

TEST(float_control_state, TakesTheCallersStateToTheWorkersAndTheirFaultsBack)
{
    int roundings[4] = {};
    int afterwards[4] = {};
    // Neither the default nor what the pieces set themselves, so a state from the wrong source
    // shows.
    std::fesetround(FE_UPWARD);
    const std::string fault = FaultOf(
        [&]
        {
            const misc::float_control_state state;
            misc::RunTogether(4,
                [&](std::int32_t i)
                {
                    std::fesetround(FE_DOWNWARD);
                    {
                        const misc::float_control_state mine(state);
                        roundings[i] = std::fegetround();
                        // Only piece 3 divides by zero, and its fault must reach the scope of the
                        // caller.
                        Divide(1, i == 3 ? 0 : 1);
                    }
                    afterwards[i] = std::fegetround();
                    // The thread may serve later work, which expects the usual rounding.
                    std::fesetround(FE_TONEAREST);
                });
        });
    std::fesetround(FE_TONEAREST);
    EXPECT_EQ(fault, "Division by zero");
    for (int i = 0; i < 4; ++i)
    {
        EXPECT_EQ(roundings[i], FE_UPWARD);
        EXPECT_EQ(afterwards[i], FE_DOWNWARD);
    }
}
} // namespace
