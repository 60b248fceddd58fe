// dark PNG X0 Y0 X1 Y1: counts the black pixels of a part of a picture (for shrink.py)
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <cstdlib>
int main(int n,char**a){int w,h,c;auto*p=stbi_load(a[1],&w,&h,&c,3);int k=0;for(int y=atoi(a[3]);y<atoi(a[5]);++y)for(int x=atoi(a[2]);x<atoi(a[4]);++x){auto*q=p+3*(y*w+x);k+=q[0]+q[1]+q[2]<45;}printf("%d\n",k);}
