/*
 * Prints the sizes in bytes of a Picture element and a Stroke.
 */
#include "qdVerifierCore/src/rendering/StockPicture.h"
#include <cstdio>
int main(){ printf("%zu %zu\n", sizeof(Verifier::Picture::value_type), sizeof(Verifier::PictureEdges::Stroke)); }
