/*
 * Follows an ellipse around 632,446 in 720 steps of half a degree and counts those with a nearly
 * black pixel up to 6 inside or outside it.
 */
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <cmath>
int main(int,char**a){int w,h,n;auto*p=stbi_load(a[1],&w,&h,&n,3);int hit=0;for(int i=0;i<720;++i){double t=i*M_PI/360;bool f=false;for(double d=-6;d<=6;d+=0.5){int x=632+(289+d)*std::cos(t),y=446+(186+d)*std::sin(t);auto*q=p+3*(y*w+x);f|=q[0]<40&&q[1]<40&&q[2]<40;}hit+=f;}std::printf("%d of 720\n",hit);}
