/*
 * Reads OFF once at program start into flags that Off looks up.
 */
#pragma once
#include <cstdlib>
#include <cstdio>
#include <cstring>
/// OFF=",3,7," takes rules 3 and 7 out.
inline const auto kOffs = [] { struct { bool off[32]; } o{}; if (const char* e = std::getenv("OFF")) for (int i = 0; i < 32; ++i) { char n[8]; snprintf(n, 8, ",%d,", i); o.off[i] = std::strstr(e, n); } return o; }();
// n must lie within 0 to 31.
inline bool Off(int n) { return kOffs.off[n]; }
