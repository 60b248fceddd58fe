#pragma once
/// Rules that are taken out, while trying: `forks.inc` sets them, or OFF=",3,7," does.
#include <cstdio>
#include <cstdlib>
#include <cstring>
extern "C" { __attribute__((visibility("default"), weak)) bool qdOff[128]; }
inline const bool kIsOffRead = [] { if (const char* e = std::getenv("OFF")) for (int i = 0; i < 128; ++i) { char n[8]; snprintf(n, 8, ",%d,", i); qdOff[i] = std::strstr(e, n); } return true; }();
inline bool Off(int n) { return qdOff[n]; }
