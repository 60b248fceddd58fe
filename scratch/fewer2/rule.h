/*
 * Counts how often two versions of a condition disagree, and lets DROP choose the second one by
 * rule number. The counts are appended to RULEFILE at exit.
 */
#pragma once
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <string>
struct RulesOf {
    std::atomic<long> n[100]{}; bool drop[100]{};
    RulesOf() { if (const char* d = getenv("DROP")) for (std::string s(d); !s.empty();) { drop[atoi(s.c_str())] = true; auto c = s.find(','); s = c == s.npos ? "" : s.substr(c + 1); } }
    ~RulesOf() { if (const char* f = getenv("RULEFILE")) { FILE* o = fopen(f, "a"); std::string l; for (int i = 0; i < 100; ++i) if (n[i]) l += std::to_string(i) + ":" + std::to_string(n[i]) + " "; fprintf(o, "%s %s\n", getenv("RULEJOB") ? getenv("RULEJOB") : "-", l.c_str()); fclose(o); } }
};
inline RulesOf gRules;
/* Both conditions are evaluated on each use, so neither may rely on the other being skipped. */
#define RULE(i, a, b) ([&] { const bool x_ = (a), y_ = (b); if (x_ != y_) gRules.n[i].fetch_add(1, std::memory_order_relaxed); return gRules.drop[i] ? y_ : x_; }())
