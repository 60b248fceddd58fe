export SRC=/work/train
printf '%s\n' judge{T,U,V,W,X}{f,b} | xargs -P 5 -I{} bash -c 'L=/tmp/lead/m0 ; LIB=/tmp/lead/m0 bash /tmp/n4/{}/build /tmp/n4/{}.prog'
