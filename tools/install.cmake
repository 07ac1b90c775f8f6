# `cmake --install`: the library, the platform that it stands on, their headers, and a package for
#   find_package(qdutilsint 0.1 REQUIRED)
#   target_link_libraries(program PRIVATE Orvane::qdutilsint)
# The dialogs that the constructors open are the application's. A program that wants them, or is an add-on, links
# Orvane::application in its place, and starts a session (application/start.h).
include(GNUInstallDirs)
include(CMakePackageConfigHelpers)

# Before 1.0, each minor version may change the interface.
set_target_properties(qdutilsint platform PROPERTIES VERSION ${PROJECT_VERSION}
                      SOVERSION ${PROJECT_VERSION_MAJOR}.${PROJECT_VERSION_MINOR} INSTALL_RPATH $ORIGIN)
target_compile_features(platform INTERFACE cxx_std_20)

set(platform_headers ${CMAKE_INSTALL_INCLUDEDIR}/orvane-platform)
install(TARGETS platform EXPORT package INCLUDES DESTINATION ${platform_headers})
set_target_properties(orvane-batch PROPERTIES INSTALL_RPATH $ORIGIN)
install(TARGETS orvane-translator orvane-batch DESTINATION ${CMAKE_INSTALL_LIBDIR})

# The translators and the help pages, where the platform looks for them (SYS_ask_kit_directory). The translators read
# part files with the application's classes.
set(kit ${CMAKE_INSTALL_LIBDIR}/orvane)
set_target_properties(orvane-exchange application PROPERTIES INSTALL_RPATH "$ORIGIN;$ORIGIN/..")
install(TARGETS orvane-exchange DESTINATION ${kit})
install(TARGETS application EXPORT package DESTINATION ${kit})
# What add-ons use.
foreach(header start.h command.h options.h console/object_names.h nav/panel.h units/typed_lengths.h)
    get_filename_component(folder application/${header} DIRECTORY)
    install(FILES application/${header} DESTINATION ${CMAKE_INSTALL_INCLUDEDIR}/${folder})
endforeach()
foreach(translator ${translators})
    install(DIRECTORY ${PROJECT_BINARY_DIR}/application/${translator} DESTINATION ${kit})
endforeach()
install(DIRECTORY application/help/pages/ DESTINATION ${kit}/help)

install(TARGETS qdutilsint EXPORT package INCLUDES DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})
# Without those over the geometry kernel, which need its own.
file(GLOB_RECURSE headers RELATIVE ${PROJECT_SOURCE_DIR}/platform platform/zelt/*.h)
foreach(header ${headers})
    file(STRINGS platform/${header} kernel REGEX "[.]hxx>")
    if(kernel)
        list(APPEND private PATTERN ${header} EXCLUDE)
    endif()
endforeach()
install(DIRECTORY platform/ DESTINATION ${platform_headers} FILES_MATCHING PATTERN *.h ${private})
install(DIRECTORY include/ TYPE INCLUDE)

set(package_folder ${CMAKE_INSTALL_LIBDIR}/cmake/qdutilsint)
install(EXPORT package NAMESPACE Orvane:: FILE qdutilsint-config.cmake DESTINATION ${package_folder})
write_basic_package_version_file(qdutilsint-config-version.cmake COMPATIBILITY SameMinorVersion)
install(FILES ${PROJECT_BINARY_DIR}/qdutilsint-config-version.cmake DESTINATION ${package_folder})
