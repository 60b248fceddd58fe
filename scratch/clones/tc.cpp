/*
 * Asks a vector for 2^60 ints per argument count, through a function cloned per CPU, and prints
 * caught when that throws.
 */
#include <vector>
#include <cstdio>
#include <new>
struct A { std::vector<int> v; __attribute__((target_clones("popcnt","default"),noinline)) void Set(unsigned long n); A(unsigned long n); };
__attribute__((noinline)) A::A(unsigned long n) { std::vector<int> h(3); Set(n); }
void A::Set(unsigned long n) { v.resize(n); }
int main(int c,char**) { try { A a(c * (1ul<<60)); printf("%zu",a.v.size()); } catch (const std::exception& e) { puts("caught"); } }
