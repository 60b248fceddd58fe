// pink A.png X0 Y0 X1 Y1: how many pixels of that part are pink or green, the colours of the second tools (for shrink3.py); yellow, blue and grey ones don't count
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <cstdlib>
int main(int,char**a){int w,h,c,n=0;unsigned char*p=stbi_load(a[1],&w,&h,&c,3);if(!p){puts("0");return 0;}for(int y=atoi(a[3]);y<atoi(a[5]);++y)for(int x=atoi(a[2]);x<atoi(a[4]);++x){auto*q=p+3*(y*w+x);n+=(q[1]*10<q[0]*6&&q[1]*10<q[2]*7&&q[0]>100)||(q[0]*10<q[1]*7&&q[2]*10<q[1]*7&&q[1]>100);}printf("%d\n",n);}
