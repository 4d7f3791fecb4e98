# The installed package. A program gets the headers and all modules with two lines:
#     find_package(marovex REQUIRED)
#     target_link_libraries(program PRIVATE marovex::marovex)
if(TARGET marovex::marovex)
    return()
endif()
get_filename_component(marovex_PREFIX "${CMAKE_CURRENT_LIST_DIR}/../../.." ABSOLUTE)
file(GLOB marovex_LIBRARIES "${marovex_PREFIX}/lib/libmarovex-*.so")

add_library(marovex::marovex INTERFACE IMPORTED)
target_include_directories(marovex::marovex INTERFACE "${marovex_PREFIX}/include/marovex")
target_link_libraries(marovex::marovex INTERFACE ${marovex_LIBRARIES})
target_compile_features(marovex::marovex INTERFACE cxx_std_20)
# The runtime reads an object's header after the record's destructor has run, which g++ must be told.
target_compile_options(marovex::marovex INTERFACE "$<$<CXX_COMPILER_ID:GNU>:-fno-lifetime-dse;-Wno-attributes=clang::>"
                                                  "$<$<CXX_COMPILER_ID:Clang>:-Wno-return-type-c-linkage>")
