# Inside a library a folder includes only itself and the folders that stand before it here. The build runs this script
# with ROOM set to the library's sources, and stops at an include that points the other way.
set(DravlinCore
    Text Base Json Background Processes # what everything stands on
    Ranking Commands Diagnostics
    Calculator Clipboard Productivity Windows Workspace Workflows Extensions SDK Gallery Updates)
set(DravlinStorage
    Database Documents
    ClipboardRecords ClipboardSearch ClipboardTables Clipboard
    Archives)
set(DravlinPlatform
    X11 Wayland GLib # what the services stand on
    Network System Applications Pasteboard Desktop Personal Media)
set(DravlinAI Providers Drivers Requests)
set(DravlinExtensions Catalogs Packages Hosts Fixtures)
set(DravlinApp
    Look
    Integrations Recording Search FileSearch # services without a window
    Launcher Queries # the model, and what it searches
    Editors Workflow Assistants Dictation Agenda ExtensionManager UpdateCenter Settings # windows, which know no panel
    Actions Rows Panel SelfChecks Shell)

cmake_path(GET ROOM FILENAME room)
set(order ${${room}})
file(GLOB_RECURSE sources RELATIVE ${ROOM} ${ROOM}/*.cpp ${ROOM}/*.h)
list(REMOVE_ITEM sources main.cpp)
foreach(source ${sources})
    string(REGEX MATCH "^[^/]+" folder ${source})
    list(FIND order ${folder} place)
    if(place EQUAL -1)
        message(SEND_ERROR "${source}: its folder has no place in the order of ${CMAKE_CURRENT_LIST_FILE}")
        continue()
    endif()
    file(STRINGS ${ROOM}/${source} includes REGEX "^ *# *include *[\"<][^/]+/")
    foreach(include ${includes})
        string(REGEX MATCH "[\"<](([^/]+)/[^\">]*)" header ${include})
        set(header ${CMAKE_MATCH_1})
        set(includedFolder ${CMAKE_MATCH_2})
        list(FIND order ${includedFolder} includedPlace)
        if(includedFolder STREQUAL "..")
            message(SEND_ERROR "${source} includes ${header}: name a header by its folder")
        elseif(includedPlace GREATER place AND EXISTS ${ROOM}/${header}) # other libraries have folders of the same name
            message(SEND_ERROR "${source} includes ${header}, but ${includedFolder} stands after ${folder}")
        endif()
    endforeach()
endforeach()
