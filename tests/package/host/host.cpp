#include <qdVerifier/api/qdVerifier.h>
#include <qdVerifier/tools/mills/qdEndMill.h>

int main()
{
    return GetVerifierVersion() == 0x06400001 && cadcam::qdEndMill().GetToolDiameter() == 10 ? 0 : 1;
}
