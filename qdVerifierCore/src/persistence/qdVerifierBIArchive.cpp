/*
 * Throws the exception that tells the host of damaged data.
 */
#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"

#include "foundation/qdException.h"

namespace Verifier
{
void ThrowUnknownFormat()
{
    throw qdmiscException(10008);
}
} // namespace Verifier
