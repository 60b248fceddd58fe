/*
 * Counts in each picture the pixels whose channels sum to less than 12.
 */
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
int main(int n,char**w){for(int i=1;i<n;++i){int x,y,c;auto*a=stbi_load(w[i],&x,&y,&c,3);int k=0;if(a)for(int p=0;p<x*y;++p)k+=a[3*p]+a[3*p+1]+a[3*p+2]<12;std::printf("%d ",k);}std::puts("");}
