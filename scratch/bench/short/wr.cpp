/*
 * Constructs a registry parameter storage from three names, then exits.
 */
#include "foundation/parameters/OpenParamStorage.h"
#include "foundation/parameters/qdWinRegParamStorage.h"
int main(){ misc::qdWinRegParamStorage s(L"QD", L"pelvarn", L"OpenmpParams"); (void)s; }
