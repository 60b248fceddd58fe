/*
 * Prints, three times, the processor time of one memory query in microseconds, averaged over 1000
 * calls.
 */
#include "platform/qdMemoryStatus.h"
#include <ctime>
#include <cstdio>
int main(){ for(int k=0;k<3;++k){ timespec a,b; clock_gettime(CLOCK_PROCESS_CPUTIME_ID,&a); for(int i=0;i<1000;++i) platform::GetMemoryStatus(); clock_gettime(CLOCK_PROCESS_CPUTIME_ID,&b); printf("%f us\n", ((b.tv_sec-a.tv_sec)*1e9+b.tv_nsec-a.tv_nsec)/1e6);} }
