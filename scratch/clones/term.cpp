/*
 * A static object installs a terminate handler that prints the call stack to stderr and exits with
 * 9.
 */
#include <exception>
#include <execinfo.h>
#include <unistd.h>
#include <sys/resource.h>
#include <cstdlib>
static void t(){ rlimit r; getrlimit(RLIMIT_AS,&r); r.rlim_cur=RLIM_INFINITY; setrlimit(RLIMIT_AS,&r); void* b[60]; int n=backtrace(b,60); backtrace_symbols_fd(b,n,2); _exit(9);} 
struct S{S(){ void*b[2]; backtrace(b,2); std::set_terminate(t);} } s;
