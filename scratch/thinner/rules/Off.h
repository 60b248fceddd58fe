#pragma once
#include <atomic>
namespace Trial
{
constexpr int kMost = 256;
__attribute__((visibility("default"))) extern int off;
__attribute__((visibility("default"))) extern unsigned used[kMost];
/// The value of a rule, or the neutral one where it is switched off.
inline bool Is(int rule, bool value, bool neutral = false)
{
    if (value == neutral)
        return value;
    ++used[rule];
    return off == rule ? neutral : value;
}
inline bool Off(int rule)
{
    ++used[rule];
    return off == rule;
}
}
