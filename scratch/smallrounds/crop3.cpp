#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdlib>
#include <vector>
// crop3 OUT X Y SIZE FILES...
int main(int n,char**w){int X=atoi(w[2]),Y=atoi(w[3]),S=atoi(w[4]),Z=4,k=n-5;std::vector<unsigned char>o(3*k*(S*Z+8)*S*Z,255);int W=k*(S*Z+8);for(int i=0;i<k;++i){int x,y,c;auto*a=stbi_load(w[5+i],&x,&y,&c,3);if(!a)continue;for(int j=0;j<S*Z;++j)for(int l=0;l<S*Z;++l)for(int e=0;e<3;++e)o[3*(j*W+i*(S*Z+8)+l)+e]=a[3*((Y+j/Z)*x+X+l/Z)+e];}stbi_write_png(w[1],W,S*Z,3,o.data(),3*W);}
