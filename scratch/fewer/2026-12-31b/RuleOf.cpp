/*
 * Holds the counters and switches behind Rule. DROP fills the switches when the library is loaded,
 * and the counts are written when it is unloaded.
 */
#include "/tmp/fw/rule.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
namespace RuleOf {
unsigned short n[kMost]; bool drop[kMost];
}
extern "C" __attribute__((visibility("default"))) void RuleOfSet(const char* s)
{
    std::memset(RuleOf::drop, 0, sizeof RuleOf::drop);
    // Numbers are parted by one character, as in 3,17, and must be below kMost. Anything that
    // isn't a number ends the list.
    while (*s) { char* e; const long i = strtol(s, &e, 10); if (e == s) break; RuleOf::drop[i] = true; s = *e ? e + 1 : e; }
}
extern "C" __attribute__((visibility("default"))) void RuleOfWrite(const char* job)
{
    if (const char* f = getenv("RULEFILE")) { FILE* o = fopen(f, "a"); fprintf(o, "%s", job); for (int i = 0; i < RuleOf::kMost; ++i) if (RuleOf::n[i]) fprintf(o, " %d:%d", i, RuleOf::n[i]); fprintf(o, "\n"); fclose(o); }
}
namespace { struct All { All() { if (const char* d = getenv("DROP")) RuleOfSet(d); } ~All() { RuleOfWrite(getenv("RULEJOB") ? getenv("RULEJOB") : "-"); } } all; }
