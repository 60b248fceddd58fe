/*
 * Lets the OFF environment variable, a list of numbers such as 3,7, answer for numbered places in
 * the code; each Off(n) reads it once.
 */
#pragma once
#include <cstdlib>
#pragma GCC diagnostic ignored "-Wall"
#pragma GCC diagnostic ignored "-Wparentheses"
#pragma GCC diagnostic ignored "-Wunused-variable"
inline bool OffList(int k) { const char* p = std::getenv("OFF"); while (p && *p) { char* end; if (std::strtol(p, &end, 10) == k) return true; p = *end ? end + 1 : end; } return false; }
#define Off(n) [] { static const bool is = OffList(n); return is; }()
