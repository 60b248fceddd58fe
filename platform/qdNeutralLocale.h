#pragma once

#include <locale.h>

namespace platform
{
/// While it lives, the functions of C write and read numbers on this thread with a point, whatever the host's language.
class NeutralLocale
{
public:
    NeutralLocale() : m_neutral(newlocale(LC_ALL_MASK, "C", nullptr)), m_previous(uselocale(m_neutral)) {}
    ~NeutralLocale()
    {
        uselocale(m_previous);
        freelocale(m_neutral);
    }
    NeutralLocale& operator=(NeutralLocale&&) = delete;

private:
    locale_t m_neutral;
    locale_t m_previous;
};
} // namespace platform
