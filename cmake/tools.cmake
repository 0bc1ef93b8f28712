# Programs that people and the build run; each takes the smallest library that serves it.
game_program(spin-odds tools/spin_odds.cpp spin)
game_program(pack-game-data tools/pack_game_data.cpp base)
