/*
 * Swaps the calling thread's locale for the life of an object.
 */
#include "platform/qdNeutralLocale.h"

namespace platform
{
NeutralLocale::NeutralLocale() : m_neutral(newlocale(LC_ALL_MASK, "C", nullptr)), m_previous(uselocale(m_neutral)) {}

NeutralLocale::~NeutralLocale()
{
    // A locale in use must not be freed, so the thread leaves it first.
    uselocale(m_previous);
    freelocale(m_neutral);
}
} // namespace platform
