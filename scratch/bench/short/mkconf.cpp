/*
 * Stores 1 for both ThreadCount and DebugThreadCount in the OpenmpParams parameters.
 */
#include "foundation/parameters/OpenParamStorage.h"
#include "foundation/parameters/qdParamStorage.h"
int main(){ auto s = misc::OpenParamStorage(L"QD", L"pelvarn", L"OpenmpParams"); s->Write(L"ThreadCount", std::uint32_t{1}); s->Write(L"DebugThreadCount", std::uint32_t{1}); }
