#include "api/qdVerifier.h"

#include <iostream>

int main()
{
    std::cout << "qdVerifier, interface version " << std::hex << std::showbase << GetVerifierVersion()
              << "\nSoon this program mills a first part.\n";
}
