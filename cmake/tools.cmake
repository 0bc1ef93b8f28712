# Programs that people and the build run; each takes the smallest library that serves it.
game_program(spin-odds tools/spin_odds.cpp spin)
game_program(pack-game-data tools/pack_game_data.cpp base)

# The content build runs this one, so it is built from the machines' tables alone, without the game.
file(GLOB machine_tables CONFIGURE_DEPENDS src/machines/data/themes/*.cpp)
add_executable(machine-keys tools/machine_keys.cpp ${machine_tables})
target_link_libraries(machine-keys PRIVATE spin base)
