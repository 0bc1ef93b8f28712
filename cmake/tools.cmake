# Programs that people and the build run; each takes the smallest library that serves it.
game_program(spin-odds tools/spin_odds.cpp spin)

# The content build runs this one, so it is built from the machines' tables alone, without the game.
file(GLOB machine_tables CONFIGURE_DEPENDS src/machines/data/themes/*.cpp)
add_library(machine_tables STATIC ${machine_tables})
target_link_libraries(machine_tables PUBLIC spin base)
add_executable(machine-keys tools/machine_keys.cpp)
target_link_libraries(machine-keys PRIVATE machine_tables)

# Authored machines and economy: the balancer for their authors, the one document for everybody else.
add_library(sheets STATIC tools/sheets/sheet_source.cpp tools/sheets/sheet_tests.cpp tools/art/files.cpp)
target_link_libraries(sheets PUBLIC machine_tables)
target_include_directories(sheets PUBLIC tools)
add_executable(balance-sheets tools/balance_sheets.cpp)
target_link_libraries(balance-sheets PRIVATE sheets)
add_executable(build-game-data tools/build_game_data.cpp)
target_link_libraries(build-game-data PRIVATE sheets)
file(GLOB_RECURSE machine_sources CONFIGURE_DEPENDS content/machines/*.json)
set(GAME_DATA ${CMAKE_BINARY_DIR}/content/game_data.json)
add_custom_command(OUTPUT content/game_data.json
                   COMMAND build-game-data ${CMAKE_SOURCE_DIR}/content ${GAME_DATA}
                   COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_SOURCE_DIR}/content/machines/calendar.json
                           ${CMAKE_BINARY_DIR}/content/calendar.json
                   COMMAND ${CMAKE_COMMAND} -E touch ${GAME_DATA}
                   DEPENDS build-game-data ${machine_sources}
                   COMMENT "Putting the game data together")
add_custom_target(game-data ALL DEPENDS content/game_data.json)  # measurements read it

# Emblems and display fonts are npm packages, pinned like any library and fetched into the build folder.
set(ART_PACKAGES ${CMAKE_BINARY_DIR}/art-packages)
add_custom_command(OUTPUT ${ART_PACKAGES}/fetched
                   COMMAND ${CMAKE_SOURCE_DIR}/tools/fetch_art_packages.sh ${CMAKE_SOURCE_DIR} ${ART_PACKAGES}
                   DEPENDS package.json package-lock.json tools/fetch_art_packages.sh
                   COMMENT "Fetching emblems and fonts")

# Draws pictures and packs what the game loads. It redraws only what changed, so it may run at every build.
if(EXISTS ${CMAKE_SOURCE_DIR}/tools/build_content.cpp)
  find_package(JPEG REQUIRED)
  find_package(PNG REQUIRED)
  file(GLOB art_sources CONFIGURE_DEPENDS tools/art/*.cpp)
  add_library(art STATIC ${art_sources} src/fx/tweenfunc.cpp)
  target_link_libraries(art PUBLIC machine_tables PkgConfig::RSVG PkgConfig::WEBP JPEG::JPEG PNG::PNG Threads::Threads)
  target_include_directories(art PUBLIC tools)
  add_executable(build-content tools/build_content.cpp)
  target_link_libraries(build-content PRIVATE art)
  file(GLOB art_test_sources CONFIGURE_DEPENDS tests/art/*.cpp)
  file(GLOB sound_sources CONFIGURE_DEPENDS tools/sounds/*.cpp)
  add_library(sounds STATIC ${sound_sources})
  target_link_libraries(sounds PUBLIC art)
  add_executable(art_tests ${art_test_sources})
  target_link_libraries(art_tests PRIVATE sheets sounds GTest::gtest GTest::gmock GTest::gtest_main)
  target_compile_definitions(art_tests PRIVATE CONTENT_FOLDER="${CMAKE_SOURCE_DIR}/content"
                             GAME_DATA="${GAME_DATA}")
  add_dependencies(art_tests game-data)
  add_test(NAME art COMMAND art_tests --gtest_brief=1)
  add_executable(build-sounds tools/build_sounds.cpp)
  target_link_libraries(build-sounds PRIVATE sounds)
  file(GLOB_RECURSE notes CONFIGURE_DEPENDS content/sounds/*.txt content/music/*.txt)
  set(ART_CACHE "$ENV{HOME}/.cache/slots-pictures" CACHE PATH "Drawn pictures and played sounds, shared by all build folders; empty: none")
  set(SOUND_FONT /usr/share/sounds/sf2/FluidR3_GM.sf2 CACHE FILEPATH "Instruments of our music")
  add_custom_command(OUTPUT content/sounds.json
                     COMMAND build-sounds --content ${CMAKE_SOURCE_DIR}/content --output ${CMAKE_BINARY_DIR}/content
                             --font ${SOUND_FONT} --cache "${ART_CACHE}"
                     COMMAND ${CMAKE_COMMAND} -E touch content/sounds.json
                     DEPENDS build-sounds ${notes}
                     COMMENT "Playing the sounds")

  file(GLOB_RECURSE authored CONFIGURE_DEPENDS content/*)
  add_custom_command(OUTPUT content/built
                     COMMAND build-content --content ${CMAKE_SOURCE_DIR}/content
                             --packages ${ART_PACKAGES}/node_modules --output ${CMAKE_BINARY_DIR}/content
                             --cache "${ART_CACHE}"
                     COMMAND machine-keys content/game_data.json content/host/content/catalog.json
                     COMMAND ${CMAKE_COMMAND} -E touch content/built
                     DEPENDS build-content machine-keys ${authored} ${ART_PACKAGES}/fetched content/game_data.json
                             content/sounds.json
                     COMMENT "Building the content")
  add_custom_target(content DEPENDS content/built)
endif()

foreach(program machine_tables machine-keys build-content sounds build-sounds sheets balance-sheets
        build-game-data)
  if(TARGET ${program})
    precompile(${program})
  endif()
endforeach()
