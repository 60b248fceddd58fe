/*
 * Builds against the installed headers like a host program and exits with 0 if the version, a
 * default end mill's diameter and an empty revolved tool are as expected.
 */
#include <qdVerifier/api/qdVerifier.h>
#include <qdVerifier/tools/drills/qdTapRH.h> // hosts know it by this name
#include <qdVerifier/tools/mills/qdEndMill.h>
#include <qdVerifier/tools/parts/qdHolderDefinition.h>
#include <qdVerifier/tools/revolved/qdGenericRevolvedTool.h>

int main()
{
    return GetVerifierVersion() == 0x06400001 && cadcam::qdEndMill().GetToolDiameter() == 10 &&
                   cadcam::qdGenericRevolvedTool().GetParts().empty()
               ? 0
               : 1;
}
