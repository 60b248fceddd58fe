#include "api/qdVerifier.h"

std::int32_t GetVerifierVersion()
{
    return 0x06400001;
}
