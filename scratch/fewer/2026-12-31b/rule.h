/*
 * Wraps a condition so that it can be counted and switched off by number at run time.
 */
#pragma once
#include <type_traits>
namespace RuleOf
{
constexpr int kMost = 12000;
extern __attribute__((visibility("default"))) unsigned short n[kMost];
extern __attribute__((visibility("default"))) bool drop[kMost];
constexpr bool Rule(int i, bool neutral, bool x)
{
    if (std::is_constant_evaluated()) return x;
    /* Stopping at 60000 keeps the 16-bit counter from wrapping. */
    if (x != neutral && n[i] < 60000) ++n[i];
    return drop[i] ? neutral : x;
}
}
