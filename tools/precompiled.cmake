# Compiles tools/standard.h once for the whole machine: only so do all work trees share what any of them has compiled.
separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} -std=c++20 -fno-c++-static-destructors -fpch-instantiate-templates -D_REENTRANT")
execute_process(COMMAND dpkg-query -W libc6-dev libstdc++-*-dev libglm-dev clang-19 OUTPUT_VARIABLE versions)
file(READ tools/standard.h text)
string(SHA1 name "${text} ${flags} ${versions}")
set(standard ${store}/standard-${name})

file(LOCK ${standard}.lock GUARD FILE)
execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${flags} -include-pch ${standard}.pch -fsyntax-only -x c++ /dev/null
  RESULT_VARIABLE unfit ERROR_QUIET)  # not there yet, or another package has changed one of its headers
if(unfit)
  file(WRITE ${standard}.h "${text}")
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${flags} -Xclang -fno-pch-timestamp -x c++-header ${standard}.h
    -o ${standard}.new COMMAND_ERROR_IS_FATAL ANY)
  file(WRITE ${standard}.pch.sum ${name})  # spares the cache reading it all each time
  file(RENAME ${standard}.new ${standard}.pch)
endif()
add_compile_options("SHELL:-include-pch ${standard}.pch")
