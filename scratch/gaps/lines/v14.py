import var,shutil
var.BASE='main3.cpp'; var.make('M2',[]); shutil.copy('o_M2','o0')
var.BASE='base5.cpp'; var.make('Q',[])
