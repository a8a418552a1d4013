# "cpack --preset release" makes a Debian package of what ./run has built.
file(READ ${PROJECT_SOURCE_DIR}/packages.txt packages)
string(REGEX MATCH "# to use it\n([^#]+)\n\n" packages "${packages}")
string(REPLACE "\n" ", " CPACK_DEBIAN_PACKAGE_DEPENDS "${CMAKE_MATCH_1}")
# Desktops that have these start them at each login, and Dravlin says where it misses one.
set(CPACK_DEBIAN_PACKAGE_SUGGESTS "evolution-data-server, gnome-keyring")
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
set(CPACK_DEBIAN_FILE_NAME dravlin.deb)
set(CPACK_DEBIAN_PACKAGE_RELEASE ${DRAVLIN_BUILD_NUMBER})
set(CPACK_DEBIAN_PACKAGE_SECTION utils)
set(CPACK_PACKAGE_DESCRIPTION "A few letters find an application, a file, something you copied earlier, a
snippet, a note, a command or the answer to a calculation. Return opens it, or
pastes it into the window that you came from.")
set(CPACK_PACKAGE_CONTACT "${DRAVLIN_CREDIT} <${DRAVLIN_CONTACT}>")
set(CPACK_STRIP_FILES ON)
set(CPACK_INSTALL_DEFAULT_DIRECTORY_PERMISSIONS # whichever mask the builder has
    OWNER_READ OWNER_WRITE OWNER_EXECUTE GROUP_READ GROUP_EXECUTE WORLD_READ WORLD_EXECUTE)
include(CPack)

# "sudo cmake --install" lists there what it installed. If it made the file, only root could make a package afterwards.
if(NOT EXISTS ${CMAKE_BINARY_DIR}/install_manifest.txt)
    file(TOUCH ${CMAKE_BINARY_DIR}/install_manifest.txt)
endif()
