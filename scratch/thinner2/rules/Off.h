/*
 * Looks up in a shared table of 200 flags whether number n, from 0 to 199, is off.
 */
#pragma once
namespace Trial { __attribute__((visibility("default"))) extern bool off[200]; __attribute__((visibility("default"))) extern int generation; }
inline bool Off(int n) { return Trial::off[n]; }
