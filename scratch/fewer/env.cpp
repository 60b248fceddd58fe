/*
 * Sets switches at start-up from OFF: 3+17 turns on entries 3 and 17, which must be below 200.
 */
#include <cstdlib>
#include <string>
namespace Trial { extern bool off[200]; }
static const bool isSet = [] { const char* s = std::getenv("OFF"); std::string w = s ? std::string(s) + "+" : ""; for (std::size_t p; (p = w.find('+')) != w.npos; w = w.substr(p + 1)) Trial::off[std::atoi(w.c_str())] = true; return true; }();
