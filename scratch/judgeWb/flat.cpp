// flat OUT.png IN.png: exaggerates small differences of shade 12 times
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <vector>
#include <algorithm>
// Compares each channel with the mean of 25 samples, 5 apart, around the pixel. The difference is
// drawn around 128: 3 above the mean gives 164, and more than 10 either way ends at 0 or 255.
int main(int,char**a){int w,h,c;auto*p=stbi_load(a[2],&w,&h,&c,3);std::vector<unsigned char>o(3*w*h);const int R=10;
for(int y=0;y<h;++y)for(int x=0;x<w;++x)for(int k=0;k<3;++k){int s=0,n=0;for(int v=-R;v<=R;v+=5)for(int u=-R;u<=R;u+=5){int X=std::clamp(x+u,0,w-1),Y=std::clamp(y+v,0,h-1);s+=p[3*(Y*w+X)+k];++n;}
o[3*(y*w+x)+k]=std::clamp(128+12*(p[3*(y*w+x)+k]-s/n),0,255);}stbi_write_png(a[1],w,h,3,o.data(),3*w);}
