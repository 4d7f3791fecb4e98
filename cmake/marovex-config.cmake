# The installed package. A program gets the headers and all modules with two lines:
#     find_package(marovex REQUIRED)
#     target_link_libraries(program PRIVATE marovex::marovex)
if(TARGET marovex::marovex)
    return()
endif()
get_filename_component(marovex_HERE "${CMAKE_CURRENT_LIST_DIR}" REALPATH)  # CMake may have come through a link
file(GLOB marovex_LIBRARIES "${marovex_HERE}/../../libmarovex-*.so")

add_library(marovex::marovex INTERFACE IMPORTED)
target_include_directories(marovex::marovex INTERFACE "${marovex_HERE}/@HEADERS@")
target_link_libraries(marovex::marovex INTERFACE ${marovex_LIBRARIES})
target_compile_features(marovex::marovex INTERFACE cxx_std_20)
# A program's own modules run on this build only.
target_compile_definitions(marovex::marovex INTERFACE "PB_BUILD_TIME=\"@BUILD_TIME@\"")
# The runtime reads an object's header after the record's destructor has run, which g++ must be told.
target_compile_options(marovex::marovex INTERFACE "$<$<CXX_COMPILER_ID:GNU>:-fno-lifetime-dse>"
                                                  "$<$<CXX_COMPILER_ID:Clang>:-Wno-return-type-c-linkage>")
