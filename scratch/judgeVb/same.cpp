// same A.png B.png X0 Y0 X1 Y1: of the pixels of that part that are black in one of them, how many percent are black in both, or lie beside one (for shrink2.py)
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <cstdlib>
int main(int,char**a){int w,h,c;unsigned char*p[2];for(int k=0;k<2;++k)if(!(p[k]=stbi_load(a[1+k],&w,&h,&c,3))){printf("0\n");return 0;}auto dark=[&](int k,int x,int y){auto*q=p[k]+3*(y*w+x);return q[0]+q[1]+q[2]<45;};int n=0,m=0;for(int y=atoi(a[4]);y<atoi(a[6]);++y)for(int x=atoi(a[3]);x<atoi(a[5]);++x)for(int k=0;k<2;++k)if(dark(k,x,y)){++n;bool near=false;for(int v=-2;v<=2;++v)for(int u=-2;u<=2;++u)near|=dark(1-k,x+u,y+v);m+=near;}printf("%d\n",n?100*m/n:0);}
