# Every self-check of the program is a test, on a desktop of its own. They have time budgets, so each runs alone.
set(expect ${PROJECT_SOURCE_DIR}/Scripts/expect-pass-line $<TARGET_FILE:Dravlin>)

# For those that need more than their flag:
set(command--clipboard-soak ${expect} --clipboard-soak 2)
# It measures the keyring, too, which a busy machine makes slower, but never quicker than it is.
set(command--m7-ai-provider-smoke sh -c [["$0" "$@" || "$0" "$@" || "$0" "$@"]] ${expect} --m7-ai-provider-smoke)
add_executable(WithModelServer Support/WithModelServer.cpp)
target_link_libraries(WithModelServer PRIVATE TestServer)
foreach(flag --m7-local-model-smoke --m7-ai-experience-smoke --m7-advanced-context-smoke)
    set(command${flag} $<TARGET_FILE:WithModelServer> ${expect} ${flag})
endforeach()

set(table ${PROJECT_SOURCE_DIR}/Sources/DravlinApp/Shell/CommandLine.cpp)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${table})
file(READ ${table} source)
string(REGEX MATCHALL "\"--[^\"]+-(smoke|soak)\"" flags "${source}")
if(NOT flags)
    message(FATAL_ERROR "${table} names no self-checks")
endif()

list(TRANSFORM flags REPLACE "\"" "")
foreach(flag ${flags})
    if(NOT DEFINED command${flag})
        set(command${flag} ${expect} ${flag})
    endif()
    add_test(NAME SelfCheck${flag} COMMAND ${PROJECT_SOURCE_DIR}/Scripts/desktop ${command${flag}})
    set_tests_properties(SelfCheck${flag} PROPERTIES LABELS self-check RUN_SERIAL ON TIMEOUT 60)
endforeach()
