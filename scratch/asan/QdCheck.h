/*
 * QD_CHECK reports a failed condition with two numbers and the stack, then lets the program go on.
 * The numbers are evaluated only on failure.
 */
#pragma once
#ifdef __cplusplus
extern "C" void __sanitizer_print_stack_trace();
extern "C" int printf(const char*, ...);
extern "C" int dprintf(int, const char*, ...);
__attribute__((noinline, weak, visibility("default"))) void QdComplain(const char* what, long a, long b)
{
    static void* seen[4096];
    void* at = __builtin_return_address(0);
    unsigned long h = (reinterpret_cast<unsigned long>(at) >> 2) % 4096;
    /* Slots are keyed by the caller's address, so a repeated complaint stays silent until another
       place with the same slot displaces it. */
    if (__atomic_exchange_n(&seen[h], at, __ATOMIC_RELAXED) == at) return;
    dprintf(2, "QDCHECK: %s (%ld, %ld)\n", what, a, b);
    __sanitizer_print_stack_trace();
}
#define QD_CHECK(ok, a, b) do { if (__builtin_expect(!(ok), 0)) QdComplain(#ok, a, b); } while (0)
#endif
