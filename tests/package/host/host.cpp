#include <qdVerifier/api/qdVerifier.h>

int main()
{
    return GetVerifierVersion() == 0x06400001 ? 0 : 1;
}
